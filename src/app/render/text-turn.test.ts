/*
 * Checks how text stands on the page once the turn from `textTurn` is combined with the world
 * matrix of its shape. Text inside the shape must come out readable, at the expected angle and
 * with its middle unmoved, through up to two nested groups. For text beside the shape,
 * `styleBeside` has to agree with that turn, so the alignment is tested along with the matrix or
 * the placed corners.
 */
import { expect, test } from 'vitest';
import { apply, applyToVector, multiplyMatrix } from '../core/geometry/matrix.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { box, drawing, group, line } from '../core/testing/drawing.ts';
import type { FullStyle, Shape } from '../core/types/index.ts';
import { styleBeside, textTurn } from './text-turn.ts';

/**
 * Its middle, (0.5, 0.3), lies inside the boxes used here, so this counts as text within the
 * shape.
 */
const RECT = { l: 0.2, t: 0.1, r: 0.8, b: 0.5 };

/** Where a member's text leads on the page, in degrees counter-clockwise, and whether it is mirror writing. */
function written(member: Partial<Shape>, ...groups: Partial<Shape>[]) {
  const isLine = member.kind === 'line';
  const doc = drawing({
    m: isLine ? line([0, 0], [1, 1], member) : box(0.5, 0.5, 1, 0.75, member),
    inner: group(1, 1, 2, 2, ['m'], groups[0]),
    outer: group(4, 4, 4, 4, ['inner'], groups[1]),
  });
  const page = doc.pages[0]!;
  const shape = page.shapes.m!;
  // The text is turned in its box first and then carried to the page; the identity serves where
  // `textTurn` gives nothing.
  const M = multiplyMatrix(worldMatrix(page, shape), textTurn(page, shape, RECT) ?? [1, 0, 0, 1, 0, 0]);
  const middle = { x: 0.5, y: 0.3 };
  const [before, after] = [apply(worldMatrix(page, shape), middle), apply(M, middle)];
  expect(after).toEqual({ x: expect.closeTo(before.x), y: expect.closeTo(before.y) });
  const along = applyToVector(M, { x: 1, y: 0 });
  // Adding 0 makes a rounded -0 into 0, which `toEqual` tells apart.
  const degrees = Math.round((-Math.atan2(along.y, along.x) * 180) / Math.PI) + 0;
  // A negative determinant means that one mirroring is left over.
  return [degrees, M[0] * M[3] - M[1] * M[2] < 0 ? 'mirrored' : 'readable'];
}

// A group's flip reverses a turn inside it, so 20 becomes -20; a text's own 15 stays 15, because
// mirroring is undone before that angle applies.
test.each<[number, Partial<Shape>, ...Partial<Shape>[]]>([
  [0, { flipX: true }],
  [0, { flipX: true, flipY: true }],
  [20, { angle: 20, flipY: true }],
  [0, {}, { flipX: true }],
  [-20, { angle: 20 }, { flipX: true }],
  [0, { flipY: true }, { flipY: true }],
  [30, {}, { flipX: true }, { angle: 30, flipY: true }],
  [0, { kind: 'line' }, { flipX: true }],
  [40, { kind: 'line' }, { flipY: true, angle: 40 }],
  [0, { angle: 30, beh: { upright: true } }, { flipX: true, angle: 45 }, { flipY: true, angle: 10 }],
  [15, { textBlock: { x: 0, y: 0, w: 1, h: 1, angle: 15 } }, { flipX: true }],
])('text leads %i degrees up and can be read: %j in %j in %j', (degrees, ...frames) => {
  expect(written(...(frames as [Partial<Shape>]))).toEqual([degrees, 'readable']);
});

test.each<[string, string, string, number, Partial<Shape>]>([
  ['as drawn', 'left', 'top', 0, {}],
  ['mirrored', 'right', 'top', 0, { flipX: true }],
  ['upside down', 'left', 'bottom', 0, { flipY: true }],
  ['turned over', 'right', 'bottom', 180, { angle: 180 }],
  ['turned a little', 'left', 'top', 0, { angle: 30 }],
])('a text beside its shape keeps to it, readable: %s', (_, align, vAlign, turn, stance) => {
  const doc = drawing({ a: box(2, 2, 1, 1, stance) });
  const page = doc.pages[0]!;
  const shape = page.shapes.a!;
  const beside = { l: 1.1, t: 0, r: 3, b: 1 };
  const style = { para: { align: 'left' }, block: { vAlign: 'top' } } as FullStyle;
  expect(styleBeside(page, shape, style, beside)).toEqual({ para: { align }, block: { vAlign } });
  // Text within the shape must get the very same style object back, whatever the stance.
  expect(styleBeside(page, shape, style, RECT)).toBe(style);
  const [a, b] = textTurn(page, shape, beside) ?? [1, 0];
  // Undoing `flipX` points the x axis of the box backwards, which reads as a half turn of either
  // sign.
  expect(Math.abs(Math.round((Math.atan2(b, a) * 180) / Math.PI))).toBe(stance.flipX ? 180 : turn);
});

test('an upright text beside a shape keeps its distance on whatever side a turn brings it', () => {
  const below = { l: -0.5, t: 1.1, r: 1.5, b: 1.3 };
  const placed = (angle: number) => {
    const page = drawing({ a: box(2, 2, 1, 1, { angle, beh: { upright: true } }) }).pages[0]!;
    const shape = page.shapes.a!;
    const M = multiplyMatrix(worldMatrix(page, shape), textTurn(page, shape, below)!);
    const corners = [apply(M, { x: below.l, y: below.t }), apply(M, { x: below.r, y: below.b })];
    const { para, block } = styleBeside(page, shape, { para: {}, block: {} } as FullStyle, below);
    return [...corners.flatMap(({ x, y }) => [x, y].map(value => Number(value.toFixed(3)))), para.align, block.vAlign];
  };
  // The box spans 1.5 to 2.5 and the text lay 0.1 below it. A quarter turn brings it to the right,
  // so it starts at 2.6, keeps its width of 2 and is centred on y = 2.
  expect(placed(90)).toEqual([2.6, 1.9, 4.6, 2.1, 'left', 'middle']);
  expect(placed(180)).toEqual([1, 1.2, 3, 1.4, 'center', 'bottom']);
  expect(placed(270)).toEqual([-0.6, 1.9, 1.4, 2.1, 'right', 'middle']);
});
