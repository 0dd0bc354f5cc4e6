import { readFileSync } from 'node:fs';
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

interface Named {
  t?: string;
  cmd?: string;
  icon?: string;
  kt?: string;
}

const inMenu = (items: readonly MenuItem[]): Named[] =>
  items.flatMap(item => [item, ...(item.sub ? inMenu(flagValue(item.sub)) : [])]);

const allNamed = () =>
  TABS.flatMap(({ groups }) => groups).flatMap(({ launcher, icon, items }): Named[] => [
    { cmd: launcher, icon },
    ...controlsOf(items),
    ...controlsOf(items).flatMap(item => ('menu' in item ? inMenu(item.menu()) : [])),
  ]);

/** Loads what the editor loads, so that every feature registers its commands. */
async function loadFeatures(): Promise<void> {
  const app = `${import.meta.dirname}/../..`;
  const main = readFileSync(`${app}/main.ts`, 'utf8');
  for (const [, path] of main.matchAll(/^import '\.(.*\.tsx?)';/gm)) await import(/* @vite-ignore */ `${app}${path}`);
  const features = import.meta.glob('../../{data,dialogs,exchange,schedule,solutions}/**/index.ts');
  await Promise.all(Object.values(features).map(load => load()));
}

test('the ribbon names no command that nobody knows', async () => {
  await loadFeatures();
  expect(allNamed().flatMap(({ cmd }) => (cmd && !Object.hasOwn(C, cmd) ? cmd : []))).toEqual([]);
});

test('a command that needs a choice finds it on the ribbon, or in the menu of its shape', async () => {
  await loadFeatures();
  store.setDoc(drawing({}));
  const ofShapes = { wfState: 'wfc.checkbox', dimStyle: 'dim.arch.aligned', bpDepth: 'bp.block' };
  for (const [cmd, master] of Object.entries(ofShapes)) {
    dropMaster(builtinMaster(master)!, { x: 3, y: 3 });
    expect(choicesOf(cmd), cmd).toMatchObject({ menu: expect.any(Array) });
  }
  store.select([]);
  const needing = Object.keys(C).filter(id => C[id]!.needs === 'choice');
  expect(needing).toContain('fillColor');
  expect(needing.filter(id => !choicesOf(id)).sort()).toEqual(Object.keys(ofShapes).sort());
  expect(choicesOf('routeDir')).toMatchObject({ menu: [{ label: 'Top to Bottom' }, {}, {}, {}] });
});

test('every icon is drawn', () => {
  expect(allNamed().flatMap(({ icon }) => (icon && !hasIcon(icon) ? icon : []))).toEqual([]);
});

const repeated = (names: readonly (string | undefined)[]) =>
  names.filter((name, i) => name && names.indexOf(name) !== i);

test('no two controls of a tab have the same icon', async () => {
  await loadFeatures();
  for (const { id, groups } of TABS) {
    const icons = groups
      .flatMap(({ items }) => controlsOf(items))
      .flatMap(item => ('cmd' in item && item.t !== 'check' ? (item.icon ?? C[item.cmd]?.icon) : []));
    expect(repeated(icons), id).toEqual([]);
  }
});

test('every control has a key tip; they tell all tabs apart, and all controls of a tab', async () => {
  await loadFeatures();
  expect(repeated(['F', ...TABS.map(({ kt }) => kt)])).toEqual([]);
  for (const { id, groups } of ribbonTabs()) {
    const tips = groups
      .flatMap(({ items }) => controlsOf(items))
      .flatMap(item => (item.t === 'sep' ? [] : [(item as Named).kt ?? 'none']));
    expect(tips, id).not.toContain('none');
    expect(repeated(tips), id).toEqual([]);
  }
});
