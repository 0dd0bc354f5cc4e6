/*
 * Builds small drawings, edits them and checks where the ends of lines lie that were let go on
 * other lines. The shared plant chains two of them: the tap lies on the branch, which itself lies
 * on the header, so one edit shows whether the second follows after the first. Nothing in the
 * drawings records this; the place of a free end alone makes it a branch.
 */
import { expect, test } from 'vitest';
import { deleteShapes } from '../pages/delete.ts';
import { moveShapes } from '../pages/move.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Page, Point } from '../types/index.ts';

const pipe = { conn: { route: 'rightAngle', dynamic: true } } as const;

/** A header between two tanks, a branch of it down to a pump, and one of that to a gauge. */
const plant = () =>
  drawing({
    tank: box(1, 2, 0.5, 0.5),
    other: box(9, 2, 0.5, 0.5),
    pump: box(4, 5, 0.5, 0.5),
    gauge: box(6, 3.5, 0.5, 0.5),
    header: line('tank', 'other'),
    branch: line([4, 2], 'pump', pipe),
    tap: line('gauge', [4, 3.5], pipe),
    drain: box(8, 4.25, 0.5, 0.5),
    spare: line('drain', [9.5, 4.25], pipe),
  });

const near = (x: number, y: number): Point => ({ x: expect.closeTo(x), y: expect.closeTo(y) });

// With `other` moved by -5.5 its left edge is at 3.25, so the header ends short of 4 and the
// branch goes to 3.25 - 0.1 = 3.15. Moved by -4.75, the edge is at 4 itself, and the branch still
// backs off to 3.9.
test.each<[string, (page: Page) => void, Point, Point]>([
  ['the line moves', page => moveShapes(page, ['tank', 'other'], 0.5, 0.75), near(4.5, 2.75), near(4.5, 3.5)],
  [
    'all moves but the lines',
    page => moveShapes(page, ['tank', 'other', 'pump', 'gauge'], 1, 0.5),
    near(5, 2.5),
    near(5, 4),
  ],
  ['one end of the line moves', page => moveShapes(page, ['other'], -2, 0), near(4, 2), near(4, 3.5)],
  ['the line ends before it', page => moveShapes(page, ['other'], -5.5, 0), near(3.15, 2), near(3.15, 3.5)],
  ['the line ends just there', page => moveShapes(page, ['other'], -4.75, 0), near(3.9, 2), near(3.9, 3.5)],
  ['the branch moves with its pump', page => moveShapes(page, ['pump', 'branch'], 2, 0.5), near(4, 2), near(4, 3.5)],
  ['the line is deleted', page => deleteShapes(page, ['header']), near(4, 2), near(4, 3.5)],
  [
    'another line comes from the same tank and crosses it',
    page => {
      // The header still joins the same two shapes, so this line from the tank is no heir to its
      // branches.
      page.shapes.spare!.conn!.end = { shape: 'tank' };
      moveShapes(page, ['pump'], 0, 0.5);
    },
    near(4, 2),
    near(4, 3.5),
  ],
  ['the branch is taken off', page => moveShapes(page, ['branch'], 0, 0.5), near(4, 2.5), near(4, 3.5)],
])('a branch stays at its place of a line when %s', (_, change, atHeader, atBranch) => {
  const { branch, tap } = edit(plant(), (__, page) => change(page)).shapes;
  expect.soft(branch!.route![0]).toEqual(atHeader);
  // The tap starts at its gauge, so its place on the branch is its last point.
  expect.soft(tap!.route!.at(-1)).toEqual(atBranch);
});

test('lines from one place of another line are a tree, as children are that hang from the line between their parents', () => {
  const { first, second, third } = drawing({
    mother: box(2, 1),
    father: box(5.5, 1),
    a: box(2, 4),
    b: box(3.75, 4),
    c: box(5.5, 4),
    parents: line('mother', 'father'),
    first: line([3.75, 1], 'a', pipe),
    second: line([3.75, 1], 'b', pipe),
    third: line([3.75, 1], 'c', pipe),
  }).pages[0]!.shapes;
  expect(second!.route).toEqual([near(3.75, 1), near(3.75, 3.625)]);
  // The same first leg and bend make a common stem.
  expect(third!.route!.slice(0, 2)).toEqual(first!.route!.slice(0, 2));
  expect(third!.route!.at(-1)).toEqual(near(5.5, 3.625));
});

test('wires that hang straight on a rail stay straight when it is moved', () => {
  const doc = drawing({ rail: line([1, 2], [9, 2]), coil: box(4, 4, 0.5, 0.5), wire: line('coil', [4, 2], pipe) });
  const { wire } = edit(doc, (_, page) => moveShapes(page, ['rail'], 0.02, 0.5)).shapes;
  expect(wire!.route).toEqual([near(4, 3.75), near(4, 2.5)]);
});

test('lines that meet in a junction part at its dot, not beside it', () => {
  const conns = [{ x: 0.5, y: 0.5 }];
  const doc = drawing({
    dot: box(3, 4, 0.12, 0.12, { conns }),
    pump: box(3, 6, 0.5, 0.5),
    relief: box(7, 5, 0.5, 0.5),
    valve: box(5, 2, 0.5, 0.5),
    up: line('pump', { shape: 'dot', point: 0 }),
    aside: line({ shape: 'dot', point: 0 }, 'relief'),
    on: line({ shape: 'dot', point: 0 }, 'valve'),
  });
  const { shapes } = edit(doc, (_, page) => moveShapes(page, ['valve'], 1, 1.75));
  const out = [shapes.up!.route!.at(-2)!, shapes.aside!.route![1]!, shapes.on!.route![1]!];
  // Only the direction from the dot's centre counts, not the length of the leg; two lines leaving
  // alike would make the set smaller than 3.
  expect(new Set(out.map(({ x, y }) => `${Math.sign(x - 3)} ${Math.sign(y - 4)}`)).size).toBe(3);
});
