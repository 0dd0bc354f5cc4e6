/*
 * Builds ribbon menus from a document in the shared store and compares their labels, marks and
 * arguments with what is expected. A fresh drawing with two layers goes into the store before each
 * test, and tests that need another one replace it. Menus are read as plain items, except the
 * container styles, whose entry draws itself and is therefore rendered to HTML.
 */
import type { VNode } from 'preact';
import { renderToString } from 'preact-render-to-string';
import { beforeEach, expect, test } from 'vitest';
import { store } from '../../../core/store/store.ts';
import { box, drawing, line } from '../../../core/testing/drawing.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import '../../../library/stencils/index.ts';
import { def } from '../../../ui/commands.ts';
import { flagValue } from '../../../ui/menu-state.ts';
import { themeColorsMenu } from '../galleries/theme-menus.ts';
import { dgFieldMenu } from './data-graphics.ts';
import { effectsMenu } from './effects.ts';
import { layersMenu } from './layers.ts';
import { containerStylesMenu } from './masters.tsx';
import { pageSizeMenu } from './page-size.ts';

/**
 * A mark may be a value or a function, so flagValue settles it at the moment of the call, against
 * the selection of then.
 */
const marked = (items: MenuItem[]) => items.filter(({ checked }) => flagValue(checked)).map(({ label }) => label);

def('assignLayer', { run: () => undefined });

beforeEach(() => {
  const data = [{ key: 'cost', label: 'Cost', type: 'number' as const, value: '4' }];
  // Both boxes have Cost, which must be offered once; the second field of b has an empty label, so
  // its key has to serve as the name. The line c is on no layer.
  const doc = drawing({
    a: box(2, 2, 1, 1, { layers: ['l1', 'l2'], data }),
    b: box(4, 2, 1, 1, { layers: ['l1'], data: [...data, { ...data[0]!, key: 'Owner', label: '' }] }),
    c: line([1, 1], [2, 1]),
  });
  const layer = { print: true, active: false, lock: false, snap: true, glue: true, color: null };
  doc.pages[0]!.layers = [
    { ...layer, id: 'l1', name: 'Walls', visible: true },
    { ...layer, id: 'l2', name: 'Notes', visible: false },
  ];
  store.setDoc(doc);
});

test('a layer is marked while all selected shapes are on it', () => {
  const labels = layersMenu().map(({ label }) => label);
  expect(labels.slice(3)).toEqual(['Walls', 'Notes (hidden)']);
  // Shape a is on both layers and b on Walls alone, so adding b leaves one mark and adding c
  // leaves none. The first value of each result tells whether the second entry is disabled, as it
  // is without a selection.
  const states = [[], ['a'], ['a', 'b'], ['a', 'c']].map(ids => {
    store.select(ids);
    const menu = layersMenu();
    return [flagValue(menu[1]!.disabled), ...marked(menu)];
  });
  expect(states).toEqual([[true], [false, 'Walls', 'Notes (hidden)'], [false, 'Walls'], [false]]);
});

test('the look that a selected container has is marked', () => {
  store.setDoc(drawing({ a: box(2, 2, 1, 1, { master: 'cont.style2', cont: { kind: 'container', members: [] } }) }));
  store.select(['a']);
  const html = renderToString(containerStylesMenu()[0]!.render!() as VNode);
  // The pattern needs aria-checked to be written before data-id within the same tag.
  expect([...html.matchAll(/aria-checked="true"[^>]*data-id="(.*?)"/g)].map(([, id]) => id)).toEqual(['cont.style2']);
});

test('data graphics offer the data of the page, or say how to add some', () => {
  expect(dgFieldMenu('bar').map(({ label, arg }) => [label, arg])).toEqual([
    ['Cost', { kind: 'bar', field: 'Cost' }],
    ['Owner', { kind: 'bar', field: 'Owner' }],
  ]);
  store.setDoc(drawing({ a: box(2, 2) }));
  expect(dgFieldMenu('bar')).toMatchObject([{ disabled: true }]);
});

test('paper sizes are in millimetres on metric pages', () => {
  const size = (units: string) => {
    store.setDoc(drawing({ a: box(2, 2) }));
    store.exec('Units', (_, page) => {
      page.units = units;
    });
    return pageSizeMenu().find(({ label }) => label === 'A4')!.keys;
  };
  // Inch sizes appear as they are stored; on metric pages 8.268 x 25.4 = 210.007 is rounded to
  // 210.
  expect(['in', 'ft'].map(size)).toEqual(Array(2).fill('8.268" x 11.693"'));
  expect(['mm', 'cm', 'm'].map(size)).toEqual(Array(3).fill('210 mm x 297 mm'));
});

test('effects are given as what a shape stores', () => {
  const entry = (menu: string, label: string) =>
    flagValue(effectsMenu().find(item => item.label === menu)!.sub!).find(item => item.label === label)!.arg;
  expect(entry('Shadow', 'Offset: Center')).toMatchObject({ type: 'outer', dx: 0, dy: 0, blur: 8, transparency: 0.6 });
  expect(entry('Shadow', 'Inside: Right')).toMatchObject({ type: 'inner', dx: 3, dy: 0, blur: 4 });
  expect(entry('Reflection', 'Half Reflection, 4 pt offset')).toEqual({
    reflection: { size: 0.55, transparency: 0.5, distance: 4 },
  });
  // No rotation is an explicit null, not a missing field.
  expect(entry('3-D Rotation', 'No Rotation')).toEqual({ rot3d: null });
});

test("colours that one page has of one's own are there for the others", () => {
  const set = { name: 'Company', dk2: '#112233', lt2: '#eeeeee', accents: Array(6).fill('#0f766e'), hlink: '#0563c1' };
  const colors = `custom:${JSON.stringify(set)}`;
  const heads = () => themeColorsMenu().map(({ header, label }) => header ?? label);
  expect(heads()[0]).toBe('Theme Colors');
  // The set is put on a second page, so the menu has to look beyond the first one to find it.
  store.execDoc('Page', doc => {
    doc.pages.push({ ...structuredClone(store.doc.pages[0]!), id: 'next', theme: { id: 'wisp', colors } });
  });
  expect(heads().slice(0, 3)).toEqual(['Custom', 'Company', 'Theme Colors']);
  expect(themeColorsMenu()[1]).toMatchObject({ cmd: 'themeColors', arg: colors });
});
