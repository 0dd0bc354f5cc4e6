/*
 * Checks which shapes a finished route keeps clear of, on small drawings where the direct way is
 * blocked or runs along an edge. The routes are read from the page after it is built or edited, so
 * the tests hold for the whole routing and not for one function.
 */
import { expect, test } from 'vitest';
import { shapeBounds } from '../../model/frame.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page, Shape } from '../../types/index.ts';
import { routeHitsObstacle } from './ortho.ts';

const straight: Partial<Shape> = { conn: { route: 'straight', dynamic: true, jumps: true, textPos: 0.5 } };

const near = ({ shapes, ...page }: Page, id: string, other: string) =>
  routeHitsObstacle(shapes[id]!.route!, [shapeBounds({ shapes, ...page }, shapes[other]!)], 0.02);

test('a straight line goes round the shapes between its ends while they stand there', () => {
  const doc = drawing({
    idle: box(5, 1.2, 1.6, 0.9),
    busy: box(5, 3, 1.6, 0.9),
    shut: box(5, 5.4, 1.6, 0.9),
    back: line('shut', 'idle', straight),
  });
  const [page] = doc.pages as [Page];
  expect(near(page, 'back', 'busy')).toBe(false);
  // The detour changes only the points: the line keeps its style, so it can run straight again
  // later.
  expect(page.shapes.back!.conn!.route).toBe('straight');

  const free = edit(doc, (_, draft) => {
    draft.shapes.busy!.x = 9;
  });
  // From the top of `shut`, 5.4 - 0.45 = 4.95, to the bottom of `idle`, 1.2 + 0.45 = 1.65.
  expect(free.shapes.back!.route).toEqual([
    { x: 5, y: 4.95 },
    { x: 5, y: 1.65 },
  ]);
});

test('a line from a pin keeps off the edge of a shape that it passes, where the pins of that may be', () => {
  // The wire starts at (6.55, 6.75), and the left edge of `lamp` is at 7.05 - 0.5 = 6.55 too:
  // straight up it would run along that edge.
  const doc = drawing({
    ground: box(6.55, 6.95, 0.6, 0.4),
    lamp: box(7.05, 6.25, 1, 0.4),
    amplifier: box(9.25, 2, 1, 0.6),
    wire: line({ shape: 'ground', rel: { x: 0.5, y: 0 } }, { shape: 'amplifier', rel: { x: 0, y: 0.75 } }),
  });
  expect(near(doc.pages[0]!, 'wire', 'lamp')).toBe(false);
});

test('a line between shapes that touch goes round them on the side that is free', () => {
  // The title spans x from 1.2 to 4.8 just above both shapes, which leaves the side below them
  // open.
  const touching = { begin: box(2, 1.9, 1, 0.45), step: box(3, 1.9), next: line('begin', 'step') };
  const [page] = drawing({ ...touching, title: box(3, 1.3, 3.6, 0.3), beside: box(4.15, 1.9) }).pages as [Page];
  for (const id of ['begin', 'step', 'title', 'beside']) {
    const box = shapeBounds(page, page.shapes[id]!);
    expect(routeHitsObstacle(page.shapes.next!.route!, [box]), id).toBe(false);
  }
});
