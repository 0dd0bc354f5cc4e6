/*
 * Runs customizedTabs on a small ribbon with one contextual tab and checks the order, captions,
 * key tips and groups that come out. Both tests share the same tabs, so the function must not
 * change its input.
 */
import { expect, test } from 'vitest';
import { def } from '../../ui/commands.ts';
import { customizedTabs } from './customization.ts';
import type { RibbonTab } from './ribbon-tab.ts';

const tab = (id: string, contextual?: string): RibbonTab => ({ id, label: id, kt: id, contextual, groups: [] });
const TABS = [tab('home'), tab('insert'), tab('shape', 'Shape'), tab('view')];

// Only this id enters the command table, so "gone" below stands for a command that the program
// lacks and is dropped from its group.
def('known', { run: () => undefined });
const group = (id: string, ...cmds: string[]) => ({ id, label: `Group ${id}`, cmds });

test('own groups and tabs join the ribbon, and contextual tabs stay last', () => {
  const tabs = customizedTabs(TABS, {
    groups: [
      { ...group('a', 'known', 'gone'), tab: 'home' },
      { ...group('b', 'gone'), tab: 'cu-1' },
    ],
    tabs: [{ id: '1', label: 'Mine', groups: [group('c', 'known')] }],
    renames: { insert: 'Add', 'cu-1': 'Ours' },
  });
  expect(tabs.map(({ id, label, kt }) => [id, label, kt])).toEqual([
    ['home', 'home', 'home'],
    ['insert', 'Add', 'insert'],
    ['view', 'view', 'view'],
    ['cu-1', 'Ours', 'Y1'],
    ['shape', 'shape', 'shape'],
  ]);
  const commands = (at: number) =>
    tabs[at]!.groups.map(({ id, items }) => [id, items.map(item => 'cmd' in item && item.cmd)]);
  expect(commands(0)).toEqual([['cu-a', ['known']]]);
  expect(commands(3)).toEqual([
    ['cu-c', ['known']],
    ['cu-b', []],
  ]);
  // The group joined a copy of the home tab.
  expect(TABS[0]!.groups).toEqual([]);
});

test('an order of some tabs puts them first', () => {
  const order = ['view', 'shape', 'home'];
  // The unnamed "insert" gets place 3, the length of the order, and so follows "home" at 2.
  // "shape" stays last although it is named second, since contextual tabs aren't sorted.
  expect(customizedTabs(TABS, { order }).map(({ id }) => id)).toEqual(['view', 'home', 'insert', 'shape']);
});
