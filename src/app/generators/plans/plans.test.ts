/*
 * Runs the generators for stairs, parking, courts and map tiles through `runGenerator` and
 * measures the geometry that comes back, without comparing whole drawings. Importing the index
 * registers the generators as a side effect, so it has to stay although no name is taken from it.
 * Counts come from `flattenPath`, one entry for a separate line, and extents from `pathBounds`.
 */
import { expect, test } from 'vitest';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import type { GenParams, Shape } from '../../core/types/index.ts';
import '../index.ts';
import { tileHeight } from './tile-space.ts';

const draw = (name: string, w: number, h: number, params: GenParams, shape: Partial<Shape> = {}) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, ...shape }, w, h, params);

// An entry of 1 is raised to 2 and 100 lowered to 60, while 12.6 rounds to 13. Both 0 and "abc"
// count as no entry, so the 14 of the parameters applies.
test.each([
  ['20', 20],
  ['1', 2],
  ['100', 60],
  ['12.6', 13],
  ['0', 14],
  ['abc', 14],
])('stairs with the data "%s" have %d steps', (value, steps) => {
  const data = [{ key: 'Steps', label: 'Number of Steps', type: 'number', value } as const];
  const { paths } = draw('stairs', 1, 3, { kind: 'straight', steps: 14 }, { data });
  // The second path holds the treads. The outer edges belong to the outline, so 14 steps need only
  // 13 lines.
  expect(flattenPath(paths[1]!.segs)).toHaveLength(steps - 1);
});

test('the flights of stairs that turn share the steps', () => {
  const treads = (kind: string, steps: number) =>
    draw('stairs', 2, 2.5, { kind, steps })
      .paths.filter(({ fill }) => !fill)
      .map(({ segs }) => flattenPath(segs).length);
  expect(treads('L', 14)).toEqual([14, 1]);
  // The two long sides of the flights, then 7 inner edges for each flight of 8 and 2 landing
  // edges, then the shaft of the arrow. The filled head is left out by the filter.
  expect(treads('U', 16)).toEqual([2, 7 + 7 + 2, 1]);
  expect(treads('spiral', 12)).toEqual([12]);
});

test('an unknown field or tile draws nothing but leaves room for its text', () => {
  for (const name of ['court', 'map3d']) {
    // `constructor` is a name that plain objects inherit, so a lookup that doesn't ask for own
    // keys would find something here.
    const { paths, text } = draw(name, 2, 1, { kind: 'constructor' });
    expect([paths, text.t >= 1]).toEqual([[], true]);
  }
});

const KINDS = [
  ...['road', 'road2', 'curve1', 'curve2', 'curve3', 'cross', 'tee', 'end', 'roundabout', 'crossing', 'rail', 'river'],
  ...['bridge', 'lake', 'park', 'parking', 'building', 'tower', 'house', 'store', 'gas', 'factory', 'hospital', 'tree'],
  ...['pine', 'car', 'truck', 'signal', 'light'],
];

const tile = (kind: string) => {
  // Keeps `unit` at 0.6 for any kind: a tower of 2.35 is 2.01 high, and 2.01 / 3.35 is 0.6. The
  // ground is then the same 1.2 by 0.6 for all tiles.
  const size = { w: 1.2, h: 0.6 * (1 + tileHeight(kind)) };
  return { ...size, ...draw('map3d', size.w, size.h, { kind }) };
};

test.each(KINDS)('the tile "%s" is drawn within its box', kind => {
  const { w, h, paths } = tile(kind);
  expect(paths.length).toBeGreaterThan(0);
  for (const { segs } of paths) {
    const box = pathBounds(segs)!;
    expect(Math.min(box.x, box.y, w - box.x - box.w, h - box.y - box.h)).toBeGreaterThan(-0.01);
  }
});

test('tiles laid edge to edge go on into each other', () => {
  // One tile further along a road: half a tile to the right and a quarter down, its ground on the same level.
  const ends = (kind: string, step: number) => {
    const { w, h, cxn } = tile(kind);
    // Measured from the bottom of the box, since tiles of different heights share only their
    // ground.
    return cxn.map(({ x, y, kind: use }) => [x * w + step * 0.6, y * h - h + step * 0.3, use]);
  };
  const near = ([x, y, use]: (string | number | undefined)[]) => [
    expect.closeTo(x as number, 9),
    expect.closeTo(y as number, 9),
    use,
  ];
  expect(ends('road', 0)[1]).toEqual(near(ends('cross', 1)[0]!));
  expect(ends('cross', 0)[1]).toEqual(near(ends('bridge', 1)[0]!));
  expect(ends('rail', 0)[1]).toEqual(near(ends('rail', 1)[0]!));
  expect(ends('park', 0)[1]).toEqual(near(ends('lake', 1)[0]!));
  expect(ends('road', 0)[1]![2]).toBe('inout');
  expect(tile('house').cxn[0]).not.toHaveProperty('kind');
});

test('a parking lot that is widened has more stalls, each as wide as before', () => {
  const marks = (w: number, h = 1.8) => {
    const { paths } = draw('parking', w, h, { paved: true }, { sol: { stall: 0.9 } });
    return paths.at(-1)!.segs.flatMap(seg => (seg[0] === 0 ? Math.round(100 * seg[1]) : []));
  };
  // 4 / 0.9 leaves room for four whole stalls, and a depth of 3 changes nothing. At 0.5 the single
  // stall shrinks to the room there is.
  expect([marks(2.7), marks(4), marks(2.7, 3), marks(0.5)]).toEqual([
    [0, 90, 180, 270],
    [0, 90, 180, 270, 360],
    [0, 90, 180, 270],
    [0, 50],
  ]);
  // A row of four has four, as wide as it allows.
  const { paths } = draw('parking', 4, 1.8, {}, { sol: { stall: 0.9, stalls: 4 } });
  // The count wins over the width of 0.9: 4 / 4 makes each stall 1 wide.
  expect(paths.at(-1)!.segs.flatMap(seg => (seg[0] === 0 ? seg[1] : []))).toEqual([0, 1, 2, 3, 4]);
});
