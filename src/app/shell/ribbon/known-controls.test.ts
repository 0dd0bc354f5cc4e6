/*
 * Checks that knownTabs removes whatever has no command behind it, along with containers left
 * empty, but keeps empty groups and tabs whose id starts with "cu-".
 */
import { expect, test } from 'vitest';
import { def } from '../../ui/commands.ts';
import { knownTabs } from './known-controls.ts';
import type { RibbonItem, RibbonTab } from './ribbon-tab.ts';

const tab = (...groups: RibbonItem[][]): RibbonTab => ({
  id: 'tab',
  label: 'Tab',
  kt: 'T',
  groups: groups.map((items, i) => ({ id: `g${i}`, label: 'Group', items })),
});

test('controls without a command are not there, nor the columns, separators, groups and tabs left empty', () => {
  def('known', { run: () => {} });
  const known: RibbonItem = { t: 'btn', cmd: 'known' };
  const unknown: RibbonItem = { t: 'btn', cmd: 'nobody knows' };
  const column = (...items: RibbonItem[]): RibbonItem => ({ t: 'col', items });
  const sep: RibbonItem = { t: 'sep' };
  // Group g0 empties and goes. In g1 the first column empties, so the separator after it would
  // lead and is skipped; the last one would trail once the unknown button is gone. The second tab
  // has nothing left.
  const shown = knownTabs([
    tab([unknown], [column(unknown), sep, column(unknown, known), sep, unknown]),
    tab([column(unknown)]),
  ]);
  expect(shown.map(({ groups }) => groups.map(({ id, items }) => [id, items]))).toEqual([[['g1', [column(known)]]]]);
});

test('tabs and groups that the user made show before anything is in them', () => {
  const own = { id: 'cu-1', label: 'Mine', kt: 'Y1', groups: [{ id: 'cu-a', label: 'New Group', items: [] }] };
  // The second tab has no groups at all and still counts.
  expect(knownTabs([own, { ...own, groups: [] }])).toHaveLength(2);
  expect(knownTabs([own])[0]!.groups).toHaveLength(1);
});
