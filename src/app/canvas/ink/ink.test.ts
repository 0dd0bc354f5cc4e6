/*
 * Draws, erases and converts ink through the same commands and mouse events as a user, then looks
 * at the page, the selection and the undo labels in the shared store. Before each test a new
 * drawing with one box, `a`, is opened and the red pen is taken, which also turns the ink tool on.
 * Recognition is tested on bare points as well, without a page.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { flattenPath } from '../../core/geometry/path.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { C, run } from '../../ui/commands.ts';
import { worldPaths } from '../boolean/outline.ts';
import { click, drag, open } from '../tools/testing/mouse.ts';
import './index.ts';
import { recognizeStroke } from './recognize.ts';
import { addInkStroke, inkPoints } from './stroke.ts';

type Place = [x: number, y: number];

/** Points along straight sides, with a hand that trembles. */
function sides(...corners: Place[]): Place[] {
  const way: Place[] = [corners[0]!];
  corners.slice(1).forEach(([x, y], i) => {
    const [fromX, fromY] = corners[i]!;
    for (let k = 1; k <= 10; k++) {
      // Odd steps are off by +0.015 in x and y, even ones by -0.015, and the tenth meets the
      // corner exactly. From (4, 4) to (6, 4) the first point is (4.215, 4.015).
      const tremble = k === 10 ? 0 : 0.015 * (k % 2 ? 1 : -1);
      way.push([fromX + ((x - fromX) * k) / 10 + tremble, fromY + ((y - fromY) * k) / 10 + tremble]);
    }
  });
  return way;
}

const round = (x: number, y: number, w: number, h: number): Place[] =>
  Array.from({ length: 40 }, (_, k) => {
    // Dividing by 39 makes the last of the 40 points meet the first, which closes the round.
    const angle = (k / 39) * 2 * Math.PI;
    return [x + (w / 2) * Math.cos(angle), y + (h / 2) * Math.sin(angle)];
  });

/**
 * Drawn as by hand: the sides are slightly askew, and the end misses the start by about a tenth of
 * an inch.
 */
const SQUARE_CORNERS: Place[] = [[4, 4], [6, 4.05], [5.95, 6], [4, 5.95], [4.05, 4.1]]; // biome-ignore format: a round
const SQUARE = sides(...SQUARE_CORNERS);
const TRIANGLE = sides([4, 4], [6, 4], [5, 6], [4.05, 4.1]);
const SCRIBBLE = sides([4, 4], [6, 4], [4, 4.3], [6, 4.6], [4, 5]);
const toPoints = (way: readonly Place[]): Point[] => way.map(([x, y]) => ({ x, y }));

/**
 * Reads the page anew at each call, in the order of `root`, from back to front; ink inside groups
 * is left out.
 */
const ink = (): Shape[] => store.docPage.root.map(id => store.docPage.shapes[id]!).filter(({ sol }) => sol?.ink);

beforeEach(() => {
  open(drawing({ a: box(2, 2) }));
  run('inkPen', 'pen-red');
});

test('a stroke lies over the shapes, one of a highlighter behind what doesn’t hide it, and a click makes a dot', () => {
  drag(sides([4, 4], [6, 5]));
  run('inkPen', 'hl-green');
  drag(sides([1, 2], [3, 2]));
  run('inkPen', 'pen-red');
  click([7, 7]);
  // In order of stacking, not of drawing: the highlighter was drawn second but comes first.
  const [highlighter, stroke, dot] = ink();
  expect(store.docPage.root).toEqual([highlighter!.id, 'a', stroke!.id, dot!.id]);
  expect(store.undoLabels()).toEqual(['Ink', 'Highlighter', 'Ink']);
  run('inkPen', 'hl-green');
  // This one runs from 1.8 to 2.2 within the box, which would hide it from behind, so it goes in
  // front of `a`.
  drag(sides([1.8, 2], [2.2, 2]));
  const within = ink().find(({ w }) => w < 0.5)!;
  expect(store.docPage.root.slice(0, 3)).toEqual([highlighter!.id, 'a', within.id]);
  // `x` and `y` are the middle: from (4, 4) to (6, 5) that is (5, 4.5).
  expect(stroke).toMatchObject({ name: 'Ink', x: 5, y: 4.5, w: 2, h: 1, conns: [] });
  expect(stroke!.style!.line).toEqual({ color: '#d13438', weight: 1.5, transparency: 0, cap: 'round' });
  expect([dot!.w, dot!.h, store.sel]).toEqual([0.01, 0.01, []]);
});

test('a stroke lies where it was drawn: corners stay corners, and a few places of a quick circle make it round', () => {
  // Draws the way and gives how far the outline of the new stroke strays at worst, by the measure
  // `to`.
  const distance = (way: Place[], to: (p: Point) => number) => {
    drag(way);
    const [outline] = worldPaths(store.doc, store.docPage, ink().at(-1)!);
    return Math.max(...flattenPath(outline!.segs, 0.001).flatMap(({ pts }) => pts.map(to)));
  };
  // Five places on each side, about 0.4 inches apart. The last corner has no next one, so it is
  // repeated in place, like a pen that rests before it is lifted.
  const square = SQUARE_CORNERS.flatMap(([x, y], i): Place[] => {
    const [nextX, nextY] = SQUARE_CORNERS[i + 1] ?? [x, y];
    return [0, 0.2, 0.4, 0.6, 0.8].map(t => [x + (nextX - x) * t, y + (nextY - y) * t]);
  });
  expect(distance(square, p => distanceToPolyline(p, toPoints(square)))).toBeLessThan(0.02);
  // Leaves 14 of the 40 points; number 39 is among them, so the circle still closes.
  const circle = round(5, 5, 2, 2).filter((_, i) => i % 3 === 0);
  expect(distance(circle, p => Math.abs(pointDistance(p, { x: 5, y: 5 }) - 1))).toBeLessThan(0.02);
});

test('the eraser takes whole strokes that it passes, however quickly, and where they lie now', () => {
  for (const y of [4, 5, 6]) addInkStroke(toPoints(sides([4, y], [6, y])));
  const [first, second, third] = ink().map(({ id }) => id);
  // The third stroke was drawn at y = 6 and now lies at 7, so its recorded points alone no longer
  // tell where it is.
  store.exec('Move', (_, page) => moveShapes(page, [third!], 0, 1));
  store.select([first!, third!]);
  run('tool.eraser');
  // The strokes at 4 and 5 are crossed between two reported places, neither of which touches them.
  // The way also passes y = 6, where the third stroke no longer is.
  drag([
    [5, 3],
    [5, 5.5],
    [5, 6.2],
  ]);
  expect([ink().map(({ id }) => id), store.sel, store.undoLabel]).toEqual([[third], [third], 'Erase Ink']);
  // Nothing lies here any more, so this click adds no step to undo; the next one, at 7, finds the
  // stroke.
  click([5, 6]);
  expect(ink()).toHaveLength(1);
  click([5, 7]);
  expect(ink()).toHaveLength(0);
  // Two steps suffice for three strokes: the click at 7 and the whole drag.
  store.undo(2);
  expect(ink().map(({ id }) => id)).toEqual([first, second, third]);
});

describe('recognition', () => {
  test.each<[string, Place[], string | undefined]>([
    ['a square', SQUARE, 'rect'],
    ['a circle', round(5, 5, 2, 1.5), 'ellipse'],
    ['a triangle', TRIANGLE, 'poly'],
    ['a trapezium', sides([4, 4], [8, 4], [7, 6], [5, 6], [4.1, 4.1]), 'poly'],
    ['a diamond', sides([6, 4], [8.1, 5.1], [6.1, 6], [4, 4.9], [5.9, 4.05]), 'poly'],
    ['a line', sides([4, 4], [6, 5]), 'line'],
    ['a scribble', SCRIBBLE, undefined],
    [
      'a dot',
      [
        [4, 4],
        [4.03, 4.03],
      ],
      undefined,
    ],
    ['nothing', [[4, 4]], undefined],
  ])('%s', (_, way, kind) => expect(recognizeStroke(toPoints(way))?.kind).toBe(kind));

  test('strokes become shapes where they lie now; highlighters and scribbles stay', () => {
    // Three of these four look like something; the scribble doesn't.
    for (const way of [SQUARE, TRIANGLE, SCRIBBLE, sides([1, 7], [3, 7])]) addInkStroke(toPoints(way));
    run('inkPen', 'hl-yellow');
    // Changes the pen's id to `custom`, so what follows shows that a highlighter is told by more
    // than its preset.
    run('inkColor', '#ff00ff');
    addInkStroke(toPoints(SQUARE));
    const [highlighter, square] = ink();
    // Moves the middle from about x = 5 to 7, where the rectangle is expected below.
    store.exec('Move', (_, page) => moveShapes(page, [square!.id], 2, 0));
    run('inkToShape');
    expect(store.toast?.text).toBe('Converted 3 strokes to shapes.');
    const [rectangle, triangle, line] = store.selShapes;
    expect(rectangle).toMatchObject({ name: 'Rectangle', geom: { p: 'rect' } });
    expect(rectangle!.x).toBeCloseTo(7, 1);
    expect(triangle!.name).toBe('Triangle');
    expect(line).toMatchObject({ kind: 'line', begin: { x: 1, y: 7 }, end: { x: 3, y: 7 } });
    // The scribble and the highlighter's square, though the latter has the same points as the one
    // that was converted.
    expect(ink()).toHaveLength(2);

    store.select([highlighter!.id]);
    run('inkToShape');
    expect(store.toast?.text).toBe('No strokes looked like a line or a shape. Draw closed shapes in one stroke.');
  });
});

test('points of a turned stroke are where it is seen', () => {
  addInkStroke(
    toPoints([
      [4, 4],
      [6, 4],
    ]),
  );
  const stroke = { ...ink()[0]!, angle: 90 };
  const [from, to] = inkPoints(store.docPage, stroke);
  expect([from!.y - to!.y, from!.x - to!.x].map(n => Number(n.toFixed(6)))).toEqual([2, expect.closeTo(0, 1)]);
});

test('a changed pen is no preset any more, and nonsense changes nothing', () => {
  // Without a colour, and with a thickness of 0, the commands return before they touch the pen.
  run('inkColor');
  run('inkThickness', 0);
  expect(store.inkPen).toEqual({ id: 'pen-red', color: '#d13438', width: 1.5, opacity: 1 });
  // The ink tool is already on since `inkPen` ran before the test, so this turns it off; the new
  // thickness then turns it on again.
  run('tool.ink');
  expect(store.tool).toBe('pointer');
  run('inkThickness', 4.5);
  expect([store.tool, store.inkPen]).toEqual(['ink', { id: 'custom', color: '#d13438', width: 4.5, opacity: 1 }]);
  run('inkPen', 'no such pen');
  expect(store.inkPen.id).toBe('pen-black');
});

test('all ink is selected and erased, but for that in groups', () => {
  open(
    drawing({ inner: box(1, 1, 1, 1, { sol: { ink: { pen: 'pencil', pts: [] } } }), g: group(2, 2, 2, 2, ['inner']) }),
  );
  // The group's ink is enough to enable the command, while selecting and erasing below leave it
  // alone.
  expect(C.inkToShape!.enabled!()).toBe(true);
  addInkStroke(
    toPoints([
      [4, 4],
      [6, 4],
    ]),
  );
  const [stroke] = ink();
  run('selectInk');
  expect([store.sel, store.tool]).toEqual([[stroke!.id], 'pointer']);
  run('deleteAllInk');
  expect([store.undoLabel, Object.keys(store.docPage.shapes)]).toEqual(['Erase All Ink', ['inner', 'g']]);
});
