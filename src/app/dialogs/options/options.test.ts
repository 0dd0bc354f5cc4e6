/*
 * Checks the parts of the options that work without a dialog: reading replacements, finding
 * changed settings, editing the ribbon, and writing and reading a customization as text. Results
 * of one edit are fed into the next, and customizedTabs then shows whether the ribbon would follow
 * them.
 */
import { expect, test } from 'vitest';
import { AUTOCORRECT_LIST } from '../../canvas/text/auto-correct-list.ts';
import { DEFAULT_SETTINGS } from '../../core/store/settings.ts';
import { customizedTabs, type RibbonCustomization, soundCustomization } from '../../shell/ribbon/customization.ts';
import { TABS } from '../../shell/ribbon/tabs.ts';
import { def } from '../../ui/commands.ts';
import { customizationText, readCustomization } from './customization-file.ts';
import { changedSettings } from './keep-options.ts';
import { readReplacements, replacementLines } from './replacements.ts';
import {
  addCommand,
  addGroup,
  addTab,
  moveTab,
  ownGroups,
  removeGroup,
  removeTab,
  renameTab,
  tabLabel,
  tabOrder,
} from './ribbon-edits.ts';

test('replacements stay as they are when their text is read again, arrows among them', () => {
  // The list has entries that hold arrows themselves, so this fails if a line is split at the
  // wrong one.
  expect(readReplacements(replacementLines(AUTOCORRECT_LIST))).toEqual(AUTOCORRECT_LIST);
});

// With blanks around it the last arrow divides the line, so "a => b => c" replaces "a => b". An
// empty replacement is an entry; an empty left side is none.
test.each([
  ['teh => the', ['teh', 'the']],
  ['teh=>the', ['teh', 'the']],
  ['a => b => c', ['a => b', 'c']],
  ['gone =>', ['gone', '']],
  ['no arrow', undefined],
  ['=> nothing typed', undefined],
  ['', undefined],
])('the line %j is read', (line, entry) => expect(readReplacements(line)).toEqual(entry ? [entry] : []));

test('only what was changed is kept, within its limits', () => {
  // The new empty hiddenTabs equals the default by content and is not reported, while 5000 is cut
  // to the most that undoLevels may be.
  const now = { ...DEFAULT_SETTINGS, undoLevels: 5000, hiddenTabs: [], ribbon: {} };
  expect(changedSettings(DEFAULT_SETTINGS, now)).toEqual({ undoLevels: 200, ribbon: {} });
});

test('tabs and groups are made, arranged, renamed and removed', () => {
  def('mine', { label: 'Mine', run: () => undefined });
  const [withTab, tab] = addTab({});
  expect(tabOrder(withTab).at(-1)).toBe(tab);
  const [group] = ownGroups(withTab, tab);
  // Adding the same command twice must leave it in the group once.
  const filled = addCommand(addCommand(withTab, group!.id, 'mine'), group!.id, 'mine');
  expect(ownGroups(filled, tab)[0]!.cmds).toEqual(['mine']);

  // The new tab was last and moves one place up, which puts it at the length less two further
  // below.
  const moved = moveTab(renameTab(filled, tab, 'Ours'), tab, -1);
  const [whole, onHome] = addGroup(renameTab(moved, 'home', 'Start'), 'home');
  expect([tabLabel(whole, tab), tabLabel(whole, 'home')]).toEqual(['Ours', 'Start']);
  const shown = customizedTabs(TABS, whole);
  expect(shown[0]).toMatchObject({ id: 'home', label: 'Start' });
  expect(shown[0]!.groups.at(-1)).toMatchObject({ label: 'New Group', items: [] });
  expect(shown.findIndex(({ id }) => id === tab)).toBe(tabOrder(whole).length - 2);

  // Home stands first and has no neighbour above; toBe asks for the very same record, not an equal
  // one.
  expect(moveTab(whole, 'home', -1)).toBe(whole);
  expect(ownGroups(removeGroup(whole, onHome), 'home')).toEqual([]);
  // The tab now has groups in both places, one in the shared list and others in its own record.
  // Removing it must clear the two of them.
  const [crowded] = addGroup({ ...whole, groups: [{ id: 'x', label: 'X', cmds: [], tab }] }, tab);
  const without = removeTab(crowded, tab);
  expect([tabOrder(without).includes(tab), without.groups, without.tabs]).toEqual([false, [], []]);
});

test('an order of tabs that are gone shows all others', () => {
  const ids = tabOrder({});
  // The unknown id and the second "view" are dropped, and the tabs that the order doesn't name
  // follow in their usual order.
  expect(tabOrder({ order: ['cu-gone', 'view', 'view'] })).toEqual(['view', ...ids.filter(id => id !== 'view')]);
});

test('a customization is the same after it was exported and imported', () => {
  const [ribbon] = addTab({});
  const mine = { ribbon, hiddenTabs: ['draw'], showDeveloper: true, qat: ['save'] };
  expect(readCustomization(customizationText(mine))).toEqual(mine);
});

test('a file that is no customization is refused, and one that is damaged breaks nothing', () => {
  for (const text of ['', '{', 'null', '[]', '{"app":"other"}']) expect(readCustomization(text)).toBeUndefined();
  // Each field is wrong in its own way: a tab that is null, one without groups, commands as text,
  // a number for a group, and a record or text where a list belongs.
  const damaged = {
    tabs: [null, { id: 'a', label: 'A' }, { id: 'b', label: 'B', groups: [{ id: 'g', label: 'G', cmds: 'save' }, 5] }],
    groups: { home: 1 },
    renames: { home: { a: 1 }, view: 'Look' },
    order: 'home',
  };
  const text = JSON.stringify({ app: 'orvandel', ribbon: damaged, hiddenTabs: 'all', showDeveloper: 1, qat: 7 });
  // Wrong types fall back to defaults, but a bad qat is left out altogether, so merging the result
  // would not touch the present toolbar.
  const found = readCustomization(text)!;
  expect(found).toMatchObject({ hiddenTabs: [], showDeveloper: false });
  expect(found).not.toHaveProperty('qat');
  const tabs = customizedTabs(TABS, found.ribbon as RibbonCustomization);
  expect(tabs.map(({ label }) => label)).toEqual(expect.arrayContaining(['Home', 'Look', 'A', 'B']));
  expect(soundCustomization('all of it')).toEqual({});
});
