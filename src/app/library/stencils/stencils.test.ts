/*
 * Tests the catalogue as a whole, after the import of the index has registered the stencils. The
 * first tests go over all masters and check order, ids, sharing and figures; then come search and
 * its ranking. The last two try `pathGeom` and `makeMaster` directly, without the catalogue.
 */
import { describe, expect, test } from 'vitest';
import { allStencils, builtinMaster, CATEGORIES, stencilById } from '../../core/catalogue/catalogue.ts';
import { iconGeometry } from '../../core/catalogue/icon.ts';
import { makeMaster, pathGeom } from '../../core/catalogue/master.ts';
import { searchMasters } from '../../core/catalogue/search.ts';
import { BASE_GENERATORS } from '../../core/presets/generator.ts';
import { PRESET_SHAPES } from '../../core/presets/shapes.generated.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Geom } from '../../core/types/index.ts';
import './index.ts';
import { STENCIL_ORDER } from './order.ts';

/**
 * A master that several stencils show appears here once for each of them.
 */
const masters = () => allStencils().flatMap(stencil => stencil.masters);

test('stencils and masters stand in catalogue order, with distinct ids', () => {
  const order = STENCIL_ORDER.map(([id]) => id as string);
  const ids = allStencils().map(stencil => stencil.id);
  // The order may name stencils that aren't registered, but a registered one missing from it makes
  // the lists differ.
  expect(ids).toEqual(order.filter(id => ids.includes(id)));
  expect(CATEGORIES).toEqual(expect.arrayContaining(allStencils().map(stencil => stencil.category)));
  // Stencils may show the very masters of others.
  const all = [...new Set(masters())].map(master => master.id);
  // Keeps the second and later places of an id: a, b, a gives a. The Set before it has removed
  // shared objects, so what remains are different masters with the same id.
  const twice = all.filter((id, i) => all.indexOf(id) < i);
  expect(twice.sort()).toEqual(
    ['Accessibility', 'Baby', 'Bed', 'ClipboardList', 'Hospital', 'Thermometer'].map(icon => `ico.${icon}`),
  );
});

test('UML stencils share masters with the one for classes, whichever is opened first', () => {
  // Lists the masters that a stencil shows although they belong to another one.
  const own = (id: string) =>
    stencilById(id)!
      .masters.filter(master => master.stencil !== id)
      .map(master => master.id);
  // The use cases are asked for before `uml`, so building them has to bring up the stencil they
  // borrow from.
  expect([own('umlUseCase'), own('umlState'), own('uml')]).toEqual([
    ['uml.actor', 'uml.useCase', 'uml.system', 'uml.association'],
    ['uml.initial'],
    [],
  ]);
  expect([builtinMaster('uml.initial')?.stencil, builtinMaster('uml.st.fork')?.stencil]).toEqual(['uml', 'umlState']);
});

test('every master draws a figure that exists', () => {
  // An unknown icon gives a substitute and no error, so the test has to recognise that figure. It
  // compares text because two equal geometries needn't be the same object.
  const fallback = JSON.stringify(iconGeometry('No such icon'));
  const drawn = (geom: Geom) => {
    if (geom.t === 'preset') return Object.hasOwn(PRESET_SHAPES, geom.p);
    if (geom.t === 'gen') return geom.g in BASE_GENERATORS || geom.g in GENERATORS;
    if (geom.t === 'icon') return JSON.stringify(geom) !== fallback;
    return true;
  };
  // Masters made of several parts are checked part by part as well.
  const missing = masters().filter(({ geom, sub }) => ![geom, ...(sub ?? []).map(part => part.geom)].every(drawn));
  expect(missing.map(master => master.id)).toEqual([]);
});

test('masters are found by id, an id of two stencils in the later one', () => {
  // Two stencils have their own `ico.Baby`. Looking it up by id gives the later one, while the
  // earlier can still be reached through its stencil.
  expect(builtinMaster('ico.Baby')).toMatchObject({ name: 'Pediatrics', stencil: 'iconsHealth' });
  expect(stencilById('iconsPeople')?.masters.find(master => master.id === 'ico.Baby')?.stencil).toBe('iconsPeople');
  expect(builtinMaster('flow.process')?.data).toHaveLength(7);
  // Compares identity: with one array for both, a change to the data of one would reach the other.
  expect(builtinMaster('flow.process')?.data).not.toBe(builtinMaster('flow.decision')?.data);
  expect(builtinMaster('basic.nothing')).toBeUndefined();
  expect(masters().flatMap(({ id }) => (builtinMaster(id) ? [] : id))).toEqual([]);
});

describe('search', () => {
  const names = (...args: Parameters<typeof searchMasters>) => searchMasters(...args).map(master => master.name);

  test('ranks whole names, then beginnings, then parts, then keywords', () => {
    // The high limit keeps weak matches from being cut off. A name that isn't found gives -1 and
    // breaks the expected order, as the first must be at 0.
    const found = names('process', 1000);
    const order = ['Process', 'Process (Gane-Sarson)', 'Subprocess', 'Start Event'].map(name => found.indexOf(name));
    expect(order).toEqual(order.toSorted((a, b) => a - b));
    expect(order[0]).toBe(0);
  });

  test('takes the last word of a name for what the thing is', () => {
    const [first, ...others] = names('table', 1000);
    expect(first).toMatch(/Table$/);
    // The word boundary makes only a separate last word count. Names that merely begin with it
    // must come after the last of these.
    const lastTable = others.findLastIndex(name => /\bTable$/.test(name));
    for (const name of ['Table Saw', 'Tablet']) expect(others.indexOf(name)).toBeGreaterThan(lastTable);
    expect(names('process arrow')).toContain('Chevron Arrow');
  });

  test('finds masters of the user by all that was written about them', () => {
    const own = { ...masters()[0]!, name: 'P-1', keywords: 'Centrifugal', prompt: 'Moves water to the boiler' };
    const more = [{ name: 'Plant', masters: [own] }];
    for (const word of ['p-1', 'centrifugal', 'boiler', 'plant p-1'])
      expect(names(word, 500, { more })).toContain('P-1');
    // Two masters of the user with the same name but different ids both stay, even within one
    // stencil.
    const namesakes = [{ name: 'Plant', masters: [own, { ...own, id: 'other' }] }];
    expect(names('centrifugal p-1', 500, { more: namesakes })).toEqual(['P-1', 'P-1']);
  });

  test('asks for every word unless any will do', () => {
    // Blanks alone find nothing, instead of matching everything.
    expect(names('  ')).toEqual([]);
    expect(names('right arrow')[0]).toBe('Right Arrow');
    expect(names('hexagon nonsense')).toEqual([]);
    expect(names('hexagon nonsense', 120, { any: true })).toContain('Hexagon');
  });

  test('sorts by name, leaves out namesakes of one stencil and stops at the limit', () => {
    const found = names('arrow', 5, { sort: 'alpha' });
    expect(found).toEqual(found.toSorted((a, b) => a.localeCompare(b)));
    expect(found).toHaveLength(5);
    // Collects the stencil of each hit named Hospital. Several stencils may have one, but none may
    // appear twice.
    const homes = searchMasters('hospital').flatMap(({ name, stencil }) => (name === 'Hospital' ? [stencil] : []));
    expect(homes.length).toBeGreaterThan(1);
    expect(new Set(homes).size).toBe(homes.length);
  });
});

test('path geometry is drawn on a grid and filled when it is closed', () => {
  // Coordinates are divided by the grid: on 10 by 20 the point (10, 20) becomes (1, 1), and H5
  // becomes 0.5. The second path isn't closed and so has no fill.
  expect(pathGeom(10, 20, 'M0 0L10 20z ', { d: 'M0 0H5', tone: 'text' }).paths).toEqual([
    { segs: [[0, 0, 0], [1, 1, 1], [3]], fill: true },
    {
      segs: [
        [0, 0, 0],
        [1, 0.5, 0],
      ],
      fill: false,
      tone: 'text',
    },
  ]);
});

test('options of a master replace its own fields, and plain ones leave no trace', () => {
  const geom = { t: 'none' } as const;
  // Looks at the keys because an option set to undefined would still show up among them.
  expect(Object.keys(makeMaster('a.b', 'B', geom, 1, 2))).toEqual(['id', 'name', 'kind', 'w', 'h', 'geom']);
  expect(makeMaster('a.b', 'B', geom, 1, 2, { kind: 'line', w: 3, kw: 'x' })).toMatchObject({ w: 3, keywords: 'x' });
});
