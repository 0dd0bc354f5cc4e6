/*
 * Checks that lines avoid crossing each other by leaving their shapes elsewhere, and what they
 * must not do for it. The first two tests look at a page as it was first laid; the others edit a
 * page whose lines already run, so that a later line meets places that are taken. Most results are
 * judged by crossings or contact, not by exact routes, which leaves the router free in its choice.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../../model/bounds.ts';
import { shapeBounds } from '../../model/frame.ts';
import { textOf } from '../../model/rich-text.ts';
import { moveShapes } from '../../pages/move.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import { areCrossing, legsOf } from '../reading/legs.ts';
import { routeHitsObstacle } from '../route/ortho.ts';

test('lines that need not cross leave their shapes by other sides', () => {
  const shapes = { a: box(1.5, 1.2), b: box(3.9, 1.2), c: box(1.5, 3), d: box(3.9, 3) };
  const lines = { bc: line('b', 'c'), ab: line('a', 'b'), ca: line('c', 'a'), ad: line('a', 'd'), cd: line('c', 'd') };
  const page = drawing({ ...shapes, ...lines }).pages[0]!;
  const legs = Object.keys(lines).flatMap(id => legsOf(page.shapes[id]!, pageRoutePoints(page, page.shapes[id]!)));
  // Comparing each leg only with those after it takes every pair once; the list that remains names
  // the legs at fault.
  expect(legs.filter((leg, i) => legs.slice(i + 1).some(other => areCrossing(leg, other)))).toEqual([]);
});

test('no line runs along the edge of its own shape to keep from crossing another', () => {
  // The shapes either and accepted overlap by 0.025, from x = 4.525 to 4.55, so no straight line
  // fits between their facing sides.
  const page = drawing({
    check: box(5.5, 2.4, 1.4, 0.7),
    either: box(4.75, 4.65, 0.45, 0.45),
    accepted: box(3.85, 4.3, 1.4, 0.7),
    rejected: box(7.15, 4.3, 1.4, 0.7),
    ship: box(3.85, 5.4, 1.4, 0.7),
    in: line('check', 'either'),
    yes: line('either', 'accepted'),
    next: line('accepted', 'ship'),
    no: line('either', 'rejected'),
  }).pages[0]!;
  const own = shapeBounds(page, page.shapes.accepted!);
  // The last point is dropped because the leg to it has to touch the shape; what comes before must
  // not.
  expect(routeHitsObstacle(page.shapes.yes!.route!.slice(0, -1), [own], 0.02)).toBe(false);
});

test('of two lines from one shape the second takes the place of the first where they would cross else', () => {
  const at = (x: number, y: number, dx: number, dy: number) => ({ x, y, dir: { x: dx, y: dy } });
  // Pins are shares of the box and may lie outside it: 1.3 is 0.3 inches below a figure 1 inch
  // high.
  const conns = [at(0.25, 0, 0, -1), at(0.5, 0.4, 1, 0), at(0.25, 1.3, 0, 1), at(0, 0.4, -1, 0)];
  const doc = drawing({
    customer: box(2.425, 4.25, 0.5, 1, { conns }),
    pay: box(6.625, 6.25, 1.8, 0.8, { geom: { t: 'preset', p: 'ellipse' } }),
    member: box(1.2, 6.2, 0.5, 1, { conns }),
    is: line('member', 'customer', { master: 'uml.uc.generalization' }),
    pays: line('member', 'pay', { master: 'uml.association' }),
  });
  const { is, pays } = edit(doc, (_, page) => moveShapes(page, ['member'], 0, 0.6)).shapes;
  const others = legsOf(pays!, pays!.route!);
  expect(legsOf(is!, is!.route!).filter(leg => others.some(other => areCrossing(leg, other)))).toEqual([]);
});

test.each([
  ['goes round on the free side, clear of the way back from the first', 0, 5.5],
  ['leaves its corner where only the side of that way is free', 1.05, 4.5],
])('the second answer of a decision %s', (_, wall, x) => {
  // With 0 for the wall, spreading the number adds no shape. With 1.05 the wall begins at x =
  // 5.55, only 0.05 from the right corner of the diamond at 5.5, which leaves the left corner at
  // 4.5.
  const column = {
    bill: box(5, 6.7),
    paid: box(5, 3.8, 1, 0.75, { master: 'flow.decision', geom: { t: 'preset', p: 'diamond' } }),
    remind: box(5, 2.35),
    end: box(5, 0.9),
    ...(wall && { wall: box(5 + wall, 3.8, 1, 3) }),
  };
  const no = line('paid', 'remind', { text: textOf('No') });
  const doc = drawing({ ...column, next: line('bill', 'paid'), no, back: line('remind', 'bill') });
  // The second answer comes in by an edit, when the first answer and the way back already have
  // their places.
  const { yes } = edit(doc, (_, page) => {
    page.shapes.yes = line('paid', 'end')('yes', page);
    page.root.push('yes');
  }).shapes;
  expect(yes!.begin).toEqual({ x, y: 3.8 });
});
