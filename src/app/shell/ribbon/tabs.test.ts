/*
 * Checks the tab records of the ribbon as plain data, without drawing anything. One helper
 * flattens groups, controls and their menus into a single list, and the tests filter it down to
 * the offenders, so a failure prints the very names that are wrong. The bare import of program.ts
 * is there for its side effects: features add their tabs to TABS while their modules load, and
 * those tabs have to be checked too.
 */
import { expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { C } from '../../ui/commands.ts';
import { hasIcon } from '../../ui/icon.tsx';
import { flagValue } from '../../ui/menu-state.ts';
import { choicesOf } from './choices.ts';
import { controlsOf } from './controls.ts';
import { ribbonTabs } from './tab-list.ts';
import { TABS } from './tabs.ts';
import '../../program.ts';

interface Named {
  t?: string;
  cmd?: string;
  icon?: string;
  kt?: string;
}

/**
 * Puts each entry in front of its own descendants, at any depth. A submenu may be a list or a
 * function that builds one, which is why it goes through flagValue first.
 */
const inMenu = (items: readonly MenuItem[]): Named[] =>
  items.flatMap(item => [item, ...(item.sub ? inMenu(flagValue(item.sub)) : [])]);

/**
 * The menus are really built here, so their functions must work with whatever document and
 * selection the store holds at that moment.
 */
const allNamed = () =>
  TABS.flatMap(({ groups }) => groups).flatMap(({ launcher, icon, items }): Named[] => [
    { cmd: launcher, icon },
    ...controlsOf(items),
    ...controlsOf(items).flatMap(item => ('menu' in item ? inMenu(item.menu()) : [])),
  ]);

test('the ribbon names no command that nobody knows', () => {
  expect(allNamed().flatMap(({ cmd }) => (cmd && !Object.hasOwn(C, cmd) ? cmd : []))).toEqual([]);
});

test('a command that needs a choice finds it on the ribbon, or in the menu of its shape', () => {
  store.setDoc(drawing({}));
  // Each of these commands finds its choices only while a fitting shape is there, so the loop
  // drops the master that brings them before it asks.
  const ofShapes = { wfState: 'wfc.checkbox', dimStyle: 'dim.arch.aligned', bpDepth: 'bp.block' };
  for (const [cmd, master] of Object.entries(ofShapes)) {
    dropMaster(builtinMaster(master)!, { x: 3, y: 3 });
    expect(choicesOf(cmd), cmd).toMatchObject({ menu: expect.any(Array) });
  }
  // With nothing selected, the three commands above must be exactly the ones left without choices.
  // A new command that needs a choice fails here until some control offers it.
  store.select([]);
  const needing = Object.keys(C).filter(id => C[id]!.needs === 'choice');
  expect(needing).toContain('fillColor');
  expect(needing.filter(id => !choicesOf(id)).sort()).toEqual(Object.keys(ofShapes).sort());
  expect(choicesOf('routeDir')).toMatchObject({ menu: [{ label: 'Top to Bottom' }, {}, {}, {}] });
});

test('every icon is drawn', () => {
  expect(allNamed().flatMap(({ icon }) => (icon && !hasIcon(icon) ? icon : []))).toEqual([]);
});

/**
 * Gives the second and later uses of a name and skips undefined: ['a', 'b', 'a'] gives ['a'].
 */
const repeated = (names: readonly (string | undefined)[]) =>
  names.filter((name, i) => name && names.indexOf(name) !== i);

test('no two controls of a tab have the same icon', () => {
  for (const { id, groups } of TABS) {
    // Check boxes and controls without a command are left out. An icon set on the control wins
    // over the one of its command.
    const icons = groups
      .flatMap(({ items }) => controlsOf(items))
      .flatMap(item => ('cmd' in item && item.t !== 'check' ? (item.icon ?? C[item.cmd]?.icon) : []));
    expect(repeated(icons), id).toEqual([]);
  }
});

test('every control has a key tip; they tell all tabs apart, and all controls of a tab', () => {
  // F is put in front of the tabs' own key tips, so a tab that takes F is reported as a repeat.
  expect(repeated(['F', ...TABS.map(({ kt }) => kt)])).toEqual([]);
  for (const { id, groups } of ribbonTabs()) {
    // Separators need no key tip. Any other control without one becomes 'none', which the first
    // check below then catches.
    const tips = groups
      .flatMap(({ items }) => controlsOf(items))
      .flatMap(item => (item.t === 'sep' ? [] : [(item as Named).kt ?? 'none']));
    expect(tips, id).not.toContain('none');
    expect(repeated(tips), id).toEqual([]);
  }
});
