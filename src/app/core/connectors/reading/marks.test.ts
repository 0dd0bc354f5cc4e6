/*
 * Lays out small drawings and checks their finished routes, largely against rectangles written out
 * by hand for the place of an arrowhead or text. Several tests add a line through edit, when the
 * others are already on the page. The rectangles are plain numbers, so they have to be worked out
 * anew when a box moves or the size of a head changes.
 */
import { expect, test } from 'vitest';
import { shapeBounds } from '../../model/frame.ts';
import { textOf } from '../../model/rich-text.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Conn, Rect } from '../../types/index.ts';
import { comesBack, routeHitsObstacle } from '../route/ortho.ts';

const arrow = { style: { line: { endArrow: 4 } } };

test('a line keeps off the arrowhead of another one, and off a text that has no other place', () => {
  const isStruck = (shapes: Parameters<typeof drawing>[0], mark: Rect) =>
    routeHitsObstacle(drawing(shapes).pages[0]!.shapes.cd!.route!, [mark]);
  const passing = (x: number) => ({ c: box(x, 0.6), d: box(x, 5.6), cd: line('c', 'd', arrow) });
  const level = { a: box(1, 3), b: box(4, 3), ab: line('a', 'b', arrow) };
  // A straight way down at x = 3.42 would cut this rectangle, which spans 3.35 to 3.5, so cd has
  // to step aside.
  expect(isStruck({ ...level, ...passing(3.42) }, { x: 3.35, y: 2.98, w: 0.15, h: 0.04 })).toBe(false);
  const text = textOf('sends a signed purchase order');
  const upright = { a: box(4, 2), b: box(4, 3.6), ab: line('a', 'b', { text }) };
  expect(isStruck({ ...upright, ...passing(4.75) }, { x: 3.4, y: 2.75, w: 1.2, h: 0.1 })).toBe(false);
});

test('a line that makes way for another one at its shape never turns within that', () => {
  // Both points lead up at the same x, the second 0.3 * 1.2 = 0.36 below the top edge, so the two
  // lines would start out on each other.
  const conns = [0, 0.3].map(y => ({ x: 0.5, y, dir: { x: 0, y: -1 } }));
  const store = box(4, 4, 1, 1.2, { conns });
  const doc = drawing({ store, above: box(4, 1), beside: box(7, 4), up: line({ shape: 'store', point: 1 }, 'above') });
  const page = edit(doc, (_, draft) => {
    draft.shapes.aside = line({ shape: 'store', point: 0 }, 'beside')('aside', draft);
    draft.root.push('aside');
  });
  const bounds = shapeBounds(page, page.shapes.store!);
  // Either line may be the one that makes way, so both are checked. Both begin at store, hence its
  // bounds come first.
  for (const id of ['up', 'aside']) expect(comesBack(page.shapes[id]!.route!, [bounds, undefined])).toBe(false);
});

test('a line that passes a shape makes way for the marks of one that is joined to it', () => {
  const doc = drawing({
    above: box(2.9, 1, 1, 0.6),
    table: box(2, 3, 1.6, 1),
    below: box(2.9, 5, 1, 0.6),
    other: box(6, 3, 1.6, 1),
    passing: line('above', 'below'),
  });
  const { shapes } = edit(doc, (_, page) => {
    page.shapes.joined = line('table', 'other', { style: { line: { beginArrow: 4 } } })('joined', page);
    page.root.push('joined');
  });
  // The right side of table is at 2 + 1.6 / 2 = 2.8, and the head reaches from there to 2.98. The
  // straight way at x = 2.9 would run through it.
  const marks = { x: 2.8, y: 2.96, w: 0.18, h: 0.08 };
  expect(routeHitsObstacle(shapes.passing!.route!, [marks])).toBe(false);
});

test('lines back to an earlier step keep off the texts that were put in their places, each at its side', () => {
  const at = (x: number, y: number) => ({ x, y });
  const answer = (text: string) => ({ ...arrow, text: textOf(text), conn: { textPos: 0.3 } as Conn });
  const doc = drawing({
    first: box(5.5, 2.1, 1.4, 0.6),
    either: box(5.5, 3.1, 0.5, 0.5),
    left: box(3.85, 4.1, 1.4, 0.6),
    right: box(7.15, 4.1, 1.4, 0.6),
    on: line('first', 'either', arrow),
    yes: line({ shape: 'either', rel: at(0, 0.5) }, { shape: 'left', rel: at(0.5, 0) }, answer('[in stock]')),
    no: line({ shape: 'either', rel: at(1, 0.5) }, { shape: 'right', rel: at(0.5, 0) }, answer('[else]')),
  });
  for (const id of ['right', 'left']) {
    // The page that edit gives goes back into the doc, so the second line is added where the first
    // already runs.
    doc.pages = [
      edit(doc, (_, page) => {
        page.shapes[`${id}Back`] = line(id, 'first', arrow)(`${id}Back`, page);
        page.root.push(`${id}Back`);
      }),
    ];
  }
  const { leftBack, rightBack } = doc.pages[0]!.shapes;
  // These mirror each other about x = 5.5, the middle of either: one ends at 5.05, the other
  // begins at 5.95.
  const texts = [at(4.3, 3), at(5.95, 3)].map(({ x, y }) => ({ x, y, w: 0.75, h: 0.2 }));
  for (const back of [leftBack, rightBack]) expect(routeHitsObstacle(back!.route!, texts)).toBe(false);
});

test('lines that branch off each other run together past an arrowhead, not a hair’s breadth beside its line', () => {
  const boxes = { a: box(3, 1, 1, 0.6), b: box(4.5, 2, 1, 0.6), c: box(6, 2.1, 1, 0.6) };
  const to = (shape: string) => line({ shape: 'a', point: 2 }, { shape, point: 0 }, arrow);
  const { ab, ac } = drawing({ ...boxes, ab: to('b'), ac: to('c') }).pages[0]!.shapes;
  // As c stands 0.1 lower than b, turns halfway to each would lie 0.05 apart. Both lines begin at
  // one point, so an equal second point means that they share the whole first leg.
  expect(ac!.route![1]).toEqual(ab!.route![1]);
});
