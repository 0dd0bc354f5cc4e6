/*
 * Checks the geometry of the network shapes by running their generators on minimal shapes. The
 * import of the generators' index matters only for its side effect: it fills the registry in which
 * `runGenerator` finds them by name. Some tests pick paths by their index, so they also hold the
 * order in which a generator adds its parts.
 */
import { expect, test } from 'vitest';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import type { GenParams, Shape } from '../../core/types/index.ts';
import '../index.ts';

const draw = (name: string, w: number, h: number, params: GenParams = {}, more: Partial<Shape> = {}) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, ...more }, w, h, params);

test.each([
  ['none', undefined, 42],
  ['no number', { units: Number.NaN }, 42],
  ['less than one', { units: 0.4 }, 1],
  ['a broken one', { units: 10.6 }, 11],
  ['too many', { units: 1e9 }, 200],
])('a rack with %s units', (_name, rack, units) => {
  const { cxn, extra } = draw('rack', 2.36, 7.65, {}, { sol: rack && { rack } });
  expect([extra!.items.length, extra!.items[0]!.text, cxn.length]).toEqual([units, String(units), units + 5]);
  // Connection points are fractions of the box; times the height they can be compared with the
  // fixed inner edges, whatever the number of units.
  const slots = cxn.filter(({ kind }) => kind === 'in').map(({ y }) => 7.65 * y);
  expect([slots[0], slots.at(-1)]).toEqual([expect.closeTo(0.15), expect.closeTo(7.5)]);
});

test('the opening of a rack that was made narrower lies within it, in proportion', () => {
  const edge = (w: number) => w * draw('rack', w, 7.65).cxn[0]!.x;
  expect([edge(2.36), edge(3.36)]).toEqual([expect.closeTo(0.23), expect.closeTo(0.73)]);
  // Half of 2.36 gives half of 0.23.
  expect(edge(1.18)).toBeCloseTo(0.115, 1);
});

test('the ports of a device lie between its name and its ear, whatever its height', () => {
  for (const kind of ['switch', 'patch', 'server', 'storage']) {
    for (const units of [1, 2, 3]) {
      const { paths, text } = draw('rackDev', 1.9, 0.175 * units, { kind });
      // The first three paths are the plate, the face and the holes, so this is the first detail.
      // 1.83 is the width without the right ear.
      const details = pathBounds(paths[3]!.segs)!;
      expect([kind, units, details.x >= text.r, details.x + details.w <= 1.83]).toEqual([kind, units, true, true]);
    }
  }
});

test('equal parts of a device are one path', () => {
  const { paths } = draw('netDevice', 1.4, 0.25, { kind: 'patch' });
  // Three sides of the body and one path with all 2 × 16 ports.
  expect(paths).toHaveLength(4);
  expect(flattenPath(paths[3]!.segs)).toHaveLength(32);
});

test('the taps of a bus lead from it to its control points', () => {
  const controls = [
    { name: 'Row_1', x: -1, y: 0.65 },
    { name: 'Row_2', x: 2, y: -0.35 },
  ];
  const { paths, handles } = draw('netBus', 3, 0.3, {}, { controls });
  // Controls count y from the bottom: 0.3 - 0.65 = -0.35.
  expect(handles.map(({ pos }) => pos)).toEqual([
    { x: -1, y: expect.closeTo(-0.35) },
    { x: 2, y: expect.closeTo(0.65) },
  ]);
  expect(paths.map(({ segs }) => segs[0]!.slice(1))).toEqual([
    [2, 0.15],
    [0.02, 0.15],
    [0, expect.closeTo(0.105)],
  ]);
  const [ring] = draw('netRing', 1, 1).paths;
  const [outer, inner] = flattenPath(ring!.segs).map(({ pts }) => pts);
  // The sign of the enclosed area tells the direction. For the first point `at(-1)` takes the last
  // one, which closes the outline.
  const turn = (pts: typeof outer) =>
    Math.sign(pts!.reduce((sum, p, i) => sum + p.x * pts!.at(i - 1)!.y - p.y * pts!.at(i - 1)!.x, 0));
  expect(turn(outer)).toBe(-turn(inner));
});
