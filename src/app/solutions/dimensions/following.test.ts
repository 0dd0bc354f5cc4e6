/*
 * Checks that dimensions and leaders keep to what they measure when walls, parts or holes are
 * moved, resized, turned or mirrored. Plans are changed through `edit`; then `says` reads the
 * numbers back from the labels, and for leaders the tips are taken from their routes. Many edits
 * leave the dimensions alone, so new numbers come from the recalculation that the plain imports
 * bring in. The rows of a table share one drawing, which an edit therefore has to leave as it was.
 */
import { describe, expect, test } from 'vitest';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import '../walls/index.ts';
import './index.ts';

const dim = (kind: DimensionData['kind'], more: Partial<DimensionData> = {}): Partial<Shape> => ({
  sol: { dim: { kind, units: 'in', precision: '0.000', ...more } },
});
/**
 * Faces lie half of `t` to each side of the line: with 0.1, a wall at x = 4 has them at 3.95 and
 * 4.05.
 */
const wall = (t = 0.1): Partial<Shape> => ({ sol: { wall: { t } } });

/**
 * Strips what stands before the first digit, such as a radius sign. Each label gives one number,
 * so a baseline with marks gives several, and a shape that isn't a dimension gives none.
 */
const says = (page: Page, id: string) => {
  const shape = page.shapes[id];
  return isDimension(shape)
    ? dimGeometry(page, shape, 0.1).labels.map(({ text }) => Number.parseFloat(text.replace(/^\D+/, '')))
    : [];
};

describe('dimensions between walls', () => {
  /** A house from (1, 1) to (9, 5) with a wall at x = 4 and a sofa at that, measured in the middle of its faces. */
  const house = drawing({
    room: box(5, 3, 8, 4, { sol: { wallRoom: { t: 0.1 } } }),
    between: line([4, 1], [4, 5], wall()),
    sofa: box(4.55, 3, 1, 1),
    left: line([1.05, 2.5], [3.95, 2.5], dim('horizontal')),
    right: line([4.05, 2.5], [8.95, 2.5], dim('aligned')),
    high: line([6, 1.05], [6, 4.95], dim('vertical')),
    depth: line([4.05, 3.5], [5.05, 3.5], dim('horizontal')),
  });
  const all = (page: Page) => ['left', 'right', 'high', 'depth'].map(id => says(page, id)[0]);

  // At a thickness of 0.2 the faces are at 3.9 and 4.1, so the left span is 3.9 - 1.05 = 2.85 and
  // the right one 8.95 - 4.1 = 4.85. The last number stays 1 even when the sofa leaves the wall,
  // as `depth` measures the sofa from side to side.
  test.each<[string, (page: Page) => void, number[]]>([
    ['moved', page => moveShapes(page, ['between'], 0.5, 0), [3.4, 4.4, 3.9, 1]],
    ['made thicker', page => void Object.assign(page.shapes.between!.sol!.wall!, { t: 0.2 }), [2.85, 4.85, 3.9, 1]],
    ['the house widened', page => resizeShape(page, page.shapes.room!, 9, 5, { x: 5.5, y: 3.5 }), [2.9, 5.9, 4.9, 1]],
    ['the house moved', page => moveShapes(page, ['room', 'between'], 1, 1), [2.9, 4.9, 3.9, 1]],
    ['the walls turned', page => rotateShapes(page, ['room', 'between', 'sofa'], 90), [2.9, 4.9, 3.9, 1]],
    ['the walls mirrored', page => flipShapes(page, ['room', 'between', 'sofa'], true), [2.9, 4.9, 3.9, 1]],
    ['furniture moved', page => moveShapes(page, ['sofa'], 1, 0), [2.9, 4.9, 3.9, 1]],
  ])('measure on: %s', (_, change, expected) => {
    expect(all(edit(house, (_, page) => change(page)))).toEqual(expected);
  });

  test('reach to doors and windows, which move along their walls', () => {
    // Openings and dimension are put in by one edit and moved by the next, because a dimension is
    // followed only if it was there before the edit.
    const open = edit(house, (_, page) => {
      const put = (id: string, x: number, more: Partial<Shape>) => {
        page.shapes[id] = box(x, 1, 0.8, 0.1, more)(id, page);
        page.root.push(id);
      };
      put('window', 2, { sol: { opening: 'window', wallY: 0.5 } });
      put('door', 7, { h: 0.8, y: 1.4, sol: { opening: 'door', wallY: 0 } });
      // Runs from the window's side at 2 + 0.4 to the door's at 7 - 0.4, which is 4.2; moving
      // either by 0.5 towards the other leaves 3.7.
      page.shapes.apart = line([2.4, 0.95], [6.6, 0.95], dim('horizontal'))('apart', page);
      page.root.push('apart');
    });
    const doc = { ...house, pages: [open] };
    expect(
      says(
        edit(doc, (_, page) => moveShapes(page, ['door'], -0.5, 0)),
        'apart',
      ),
    ).toEqual([3.7]);
    expect(
      says(
        edit(doc, (_, page) => moveShapes(page, ['window'], 0.5, 0)),
        'apart',
      ),
    ).toEqual([3.7]);
  });

  test('stay at the faces when all is stretched together', () => {
    const page = edit(house, (_, { shapes }) => {
      Object.assign(shapes.room!, { x: 9, w: 16 });
      for (const id of ['between', 'left', 'right', 'depth']) {
        const { begin, end } = shapes[id]!;
        // Doubling x about 1 also doubles the 0.05 between center line and face, so `left` would
        // run from 1.1 to 6.9. Walls keep their thickness, and it must come back to 1.05 and 6.95,
        // which is 5.9.
        const ends = [begin!, end!].map(({ x, y }) => ({ x: 1 + 2 * (x - 1), y }));
        Object.assign(shapes[id]!, {
          begin: ends[0],
          end: ends[1],
          route: ends,
          x: ends[0]!.x,
          w: ends[1]!.x - ends[0]!.x,
        });
      }
    });
    expect(all(page).slice(0, 3)).toEqual([5.9, 9.9, 3.9]);
  });
});

describe('dimensions of parts', () => {
  /** A plate from (1, 1) to (7, 5) with two holes. */
  const part = drawing({
    plate: box(4, 3, 6, 4),
    a: box(2, 3, 1, 1, { geom: { t: 'preset', p: 'ellipse' } }),
    b: box(5, 3, 1, 1, { geom: { t: 'preset', p: 'ellipse' } }),
    radius: line([2, 3], [2.5, 3], dim('radius')),
    apart: line([2, 3], [5, 3], dim('aligned')),
    edge: line([1, 2.4], [2, 3], dim('horizontal')),
    base: line([1, 5], [7, 5], dim('baseline', { marks: [1 / 6, 4 / 6, 0.9] })),
    mark: box(2, 3, 0.5, 0.5, { master: 'dim.eng.center' }),
    leader: line([5, 3], [8, 1]),
    small: box(2.5, 3, 0.4, 0.4, { geom: { t: 'preset', p: 'ellipse' } }),
  });
  const all = (page: Page) => ['radius', 'apart', 'edge', 'base'].flatMap(id => says(page, id));

  // Marks at 1/6 and 4/6 stand at the holes, x = 2 and x = 5; the one at 0.9 stands on no hole and
  // stays at x = 6.4. Turning the plate puts the baseline's begin at x = 7, so they read 5, 2 and
  // 0.6, listed by distance. `small` has its center on the end of `radius`, yet mustn't take it
  // along.
  test.each<[string, (page: Page) => void, number[]]>([
    ['a hole moved', page => moveShapes(page, ['a'], 0.25, 0.5), [0.5, 2.795, 1.25, 1.25, 4, 5.4, 6]],
    ['a hole moved that lay on its edge', page => moveShapes(page, ['small'], 0.25, 0.5), [0.5, 3, 1, 1, 4, 5.4, 6]],
    ['a hole larger', page => resizeShape(page, page.shapes.a!, 2, 2), [1, 3, 1, 1, 4, 5.4, 6]],
    [
      'the plate wider',
      page => resizeShape(page, page.shapes.plate!, 7, 4, { x: 4.5, y: 3 }),
      [0.5, 3, 1, 1, 4, 5.4, 7],
    ],
    ['the plate turned', page => rotateShapes(page, ['plate'], 180), [0.5, 3, 5, 0.6, 2, 5, 6]],
    ['all mirrored', page => flipShapes(page, [...page.root], true), [0.5, 3, 1, 1, 4, 5.4, 6]],
  ])('measure on: %s', (_, change, expected) => {
    expect(all(edit(part, (_, page) => change(page)))).toEqual(expected);
  });
});

describe('arcs and angles', () => {
  /** A rounded plate from (1, 1) to (5, 4), and a triangle on the base from (6, 4) to (10, 4). */
  const part = drawing({
    plate: box(3, 2.5, 4, 3, { geom: { t: 'preset', p: 'roundRect' } }),
    triangle: box(8, 2.5, 4, 3, { geom: { t: 'preset', p: 'triangle' } }),
    radius: line([1.5, 1.5], [1.5 - Math.SQRT1_2 / 2, 1.5 - Math.SQRT1_2 / 2], dim('radius')),
    left: line([6, 4], [7, 4], dim('angle', { sweep: (Math.atan(3 / 2) * 180) / Math.PI })),
    right: line([10, 4], [9, 4], dim('angle', { sweep: (-Math.atan(3 / 2) * 180) / Math.PI })),
    beyond: line([10, 4], [10 - 2, 4 - 3], dim('angle', { sweep: (Math.atan(3 / 2) * 180) / Math.PI })),
  });
  const all = (page: Page) => ['radius', 'left', 'right', 'beyond'].flatMap(id => says(page, id));
  // Slopes of the triangle's sides in degrees: a height of 3 over half the base, which is 2 at
  // first and 3 once widened.
  const [at3, at4] = [56.31, 45];

  // The corner radius goes by the shorter side, so more width alone leaves 0.5, and a height of 6
  // makes it 1.
  test.each<[string, (page: Page) => void, number[]]>([
    ['the plate wider', page => resizeShape(page, page.shapes.plate!, 8, 3, { x: 5, y: 2.5 }), [0.5, at3, at3, at3]],
    ['the plate larger', page => resizeShape(page, page.shapes.plate!, 8, 6, { x: 5, y: 4 }), [1, at3, at3, at3]],
    [
      'the triangle wider',
      page => resizeShape(page, page.shapes.triangle!, 6, 3, { x: 9, y: 2.5 }),
      [0.5, at4, at4, at4],
    ],
    ['the triangle turned', page => rotateShapes(page, ['triangle'], 90), [0.5, at3, at3, at3]],
    ['the triangle mirrored', page => flipShapes(page, ['triangle'], true), [0.5, at3, at3, at3]],
    ['all turned', page => rotateShapes(page, [...page.root], 90), [0.5, at3, at3, at3]],
    ['all mirrored', page => flipShapes(page, [...page.root], true), [0.5, at3, at3, at3]],
  ])('measure on: %s', (_, change, expected) => {
    const page = edit(part, (_, page) => change(page));
    expect(all(page).map(value => Number(value.toFixed(2)))).toEqual(expected);
  });
});

test('leaders go on pointing at the hole, the edge or the wall that moves', () => {
  const leader = { master: 'dim.eng.leader' };
  const plan = drawing({
    plate: box(4, 3, 6, 4),
    hole: box(3, 3, 1, 1, { geom: { t: 'preset', p: 'ellipse' } }),
    wall: line([9, 1], [9, 5], wall()),
    rim: line([3.5, 2.75], [8, 0.5], leader),
    edge: line([5, 5.05], [8, 6], leader),
    face: line([9.05, 2], [10, 1], leader),
    own: line([3, 3], [8, 4], leader),
  });
  // The first route point is the tip, which may move; the second is the note's end and has to stay
  // where the plan put it.
  const tips = (change: (page: Page) => void) => {
    const page = edit(plan, (_, page) => change(page));
    return ['rim', 'edge', 'face', 'own'].map(id => {
      const [tip, note] = page.shapes[id]!.route!.map(({ x, y }) => [x, y].map(v => Number(v.toFixed(2))));
      expect(note).toEqual(Object.values(plan.pages[0]!.shapes[id]!.end!));
      return tip;
    });
  };
  const still = [
    [3.5, 2.75],
    [5, 5.05],
    [9.05, 2],
    [3, 3],
  ]; // prettier-ignore
  expect(tips(page => moveShapes(page, ['hole'], 0.5, 1))).toEqual([[4, 3.75], still[1], still[2], [3.5, 4]]);
  // Tips of `rim` and `own` lie within the plate too, but belong to the hole in front of it, so
  // they stay. `rim` only comes near the hole: 0.559 from its center, where the radius is 0.5.
  expect(tips(page => moveShapes(page, ['plate'], 0, 1))).toEqual([still[0], [5, 6.05], still[2], still[3]]);
  expect(tips(page => moveShapes(page, ['wall'], 1, 0))).toEqual([still[0], still[1], [10.05, 2], still[3]]);
});
