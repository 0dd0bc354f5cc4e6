/*
 * Checks that connectors keep a given route when their shapes are moved, copied, grouped or
 * deleted or the page is duplicated, and give it up when something blocks it or it no longer leads
 * well to both ends. A document comes from drawing, and laid can then write routes over those it
 * got there. An edit or a store command changes it, and the routes found afterwards are compared,
 * often after taking the shift off again. PROCESS is shared by several tests, so each works on
 * what update or edit makes of it and never writes to it directly.
 */
import { expect, test } from 'vitest';
import { plainTextOf, textOf } from '../model/rich-text.ts';
import { copyShapes } from '../pages/copy.ts';
import { deleteShapes } from '../pages/delete.ts';
import { groupShapes } from '../pages/group.ts';
import { moveShapes, withContainerMembers } from '../pages/move.ts';
import { addPage } from '../pages/page-list.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Conn, Container, Doc, Page, Point, Shape } from '../types/index.ts';
import { update } from '../update.ts';

/**
 * Reads points from text: '2.5,3 3,3' gives (2.5, 3) and (3, 3). Exactly one space parts the
 * points, since a doubled one would add a point without a y.
 */
const bends = (way: string): Point[] =>
  way.split(' ').map(point => {
    const [x, y] = point.split(',').map(Number);
    return { x: x!, y: y! };
  });

/** Has connectors run as another program laid them. */
const laid = (doc: Doc, ways: Record<string, string>, conn: Partial<Conn> = {}): Doc =>
  update(doc, ({ pages: [page] }) => {
    // The ends are taken from the first and last point, so that begin and end agree with the
    // route. An id that is no connector on the first page throws here.
    for (const [id, way] of Object.entries(ways)) {
      const route = bends(way);
      Object.assign(page!.shapes[id]!, { route, begin: route[0], end: route.at(-1) });
      Object.assign(page!.shapes[id]!.conn!, conn);
    }
  });

const cont: Container = { kind: 'container', members: ['a', 'b', 'c', 'yes', 'no'], autoResize: 'expand' };
/**
 * Both run from a right edge to a left edge: yes from a at 2 + 0.5 to b at 4 - 0.5, with a
 * needless rise to y 2.2 between them, and no arrives 0.2 below the middle of c.
 */
const WAYS = { yes: '2.5,3 3,3 3,2.2 3.2,2.2 3.2,3 3.5,3', no: '4.5,3.1 5,3.1 5,4.2 5.5,4.2' };
/** A process with lines that nobody would lay like that now, in a sub-process, and a step behind it. */
const PROCESS = laid(
  drawing({
    sub: box(4, 3, 7, 4, { cont }),
    a: box(2, 3, 1, 0.75, { memberOf: 'sub' }),
    b: box(4, 3, 1, 0.75, { memberOf: 'sub' }),
    c: box(6, 4, 1, 0.75, { memberOf: 'sub' }),
    yes: line('a', 'b', { text: textOf('Yes'), memberOf: 'sub' }),
    no: line('b', 'c', { text: textOf('No'), memberOf: 'sub' }),
    next: box(9.5, 3),
    on: line('c', 'next'),
  }),
  WAYS,
);

/** The connectors of that kind on a page, as they run when the page is taken back by so much. */
const waysOn = ({ shapes }: Page, { x, y }: Point, text: string) =>
  Object.values(shapes).flatMap(({ conn, text: own, route }) =>
    conn && plainTextOf({ text: own }) === text
      ? [[route!.map(p => [p.x - x, p.y - y].map(v => Number(v.toFixed(6))).join()).join(' '), conn.textPos]]
      : [],
  );

// A row gives the shift to expect, the edit, and how many connectors then bear each text: 1 unless
// stated, and 2 after copying, for original and copy. In the third row the lines are not among the
// moved ids and must follow from their ends, while the sub-process stays behind.
test.each<[string, Point, (doc: Doc, page: Page) => unknown, number?]>([
  [
    'are dragged in their container',
    { x: -0.5, y: 0.1 },
    (_, page) => moveShapes(page, [...withContainerMembers(page, ['sub'])], -0.5, 0.1),
  ],
  ['move with all that is on the page', { x: 1, y: 2 }, (_, page) => moveShapes(page, page.root, 1, 2)],
  [
    'move with some shapes, but not themselves',
    { x: 0.2, y: 0 },
    (_, page) => moveShapes(page, ['a', 'b', 'c'], 0.2, 0),
  ],
  ['are copied with their container', { x: 0, y: 6 }, (doc, page) => copyShapes(doc, page, page, ['sub'], 0, 6), 2],
])('connectors run as they did, and keep their texts, when they %s', (_, by, recipe, count = 1) => {
  const page = edit(PROCESS, recipe);
  for (const [id, text] of [
    ['yes', 'Yes'],
    ['no', 'No'],
  ] as const) {
    const ways = waysOn(page, by, text);
    expect(ways).toHaveLength(count);
    // Where there is a copy it comes last, after its original. The text must still stand at 0.5,
    // halfway along.
    expect(ways.at(-1)).toEqual([WAYS[id], 0.5]);
  }
});

test('a copy that still lies on its original leaves that as it is, and runs like it once it has been taken away', () => {
  const shapes = { a: box(1, 1), b: box(4, 3), c: box(1, 5), d: box(2.5, 3, 1, 1.2), e: box(7, 1) };
  const lines = {
    ab: line('a', 'b', { text: textOf('Yes') }),
    cb: line('c', 'b'),
    ae: line('a', 'e'),
    ce: line('c', 'e'),
  };
  const doc = drawing({ ...shapes, ...lines });
  const store = new EditorStore();
  store.setDoc(doc);
  store.exec('Duplicate', (doc, page) => copyShapes(doc, page, page, page.root, 0.25, 0.25));
  // Ids that the first document lacks are the copies. They stand in the order of their originals,
  // on which the comparison below relies.
  const copies = store.docPage.root.filter(id => !doc.pages[0]!.shapes[id]);
  store.exec('Move', (_, page) => moveShapes(page, copies, 0, 8));
  const ways = (ids: readonly string[], by: Point) =>
    ids.flatMap(
      id => store.docPage.shapes[id]!.route?.map(({ x, y }) => [x - by.x, y - by.y].map(v => v.toFixed(6))) ?? [],
    );
  // The two steps add up to 0.25 + 0 across and 0.25 + 8 down. Shapes without a route add nothing,
  // and six decimals hide rounding noise.
  expect(ways(copies, { x: 0.25, y: 8.25 })).toEqual(ways(doc.pages[0]!.root, { x: 0, y: 0 }));
  for (const id of Object.keys(lines)) expect(store.docPage.shapes[id]).toEqual(doc.pages[0]!.shapes[id]);
});

test('connectors in a group run as they did when the group moves', () => {
  const drawn = laid(drawing({ a: box(2, 3), b: box(4, 3), yes: line('a', 'b'), c: box(2.2, 5) }), { yes: WAYS.yes });
  const doc = update(drawn, draft => void groupShapes(draft, draft.pages[0]!, ['a', 'b', 'yes']));
  const [group] = doc.pages[0]!.root.filter(id => doc.pages[0]!.shapes[id]!.children);
  const was = doc.pages[0]!.shapes.yes!;
  // The points of a grouped line are kept in the frame of its group, so the move needs no write to
  // the line: toBe asks for the very same object. As c stays behind, this is no move of the whole
  // page.
  expect(edit(doc, (_, page) => moveShapes(page, [group!], 0.3, -0.2)).shapes.yes).toBe(was);
});

test('a copied page is equal to its original, also where nobody would make it like that now', () => {
  const store = new EditorStore();
  // With x at 7.4, c reaches to 7.9, past the right edge of its container at 4 + 3.5 = 7.5.
  const doc = update(PROCESS, ({ pages: [page] }) => {
    // What another program lets hang over, and a page with more room than it needs.
    Object.assign(page!.shapes.c!, { x: 7.4 });
    Object.assign(page!, { autoSize: true, w: 30, h: 11 });
  });
  store.setDoc(doc);
  store.execDoc('Duplicate Page', draft => void addPage(draft, null, { copyFrom: store.docPage }));
  // Ids are left out of the comparison, so shapes are matched by their order on the page.
  const [first, second] = store.doc.pages.map(({ w, h, shapes }) => ({
    size: [w, h],
    shapes: Object.values(shapes).map(({ x, y, w, h, route, conn }) => [x, y, w, h, route, conn?.textPos]),
  }));
  expect(second).toEqual(first);
});

test('a connector runs on through the name of a lane when it is copied with that', () => {
  const lane = (member: string): Partial<Shape> => ({
    cont: { kind: 'container', members: [member], heading: 'left' },
    sol: { cff: 'lane', dir: 'h' },
  });
  // After a step down of 0.1 the way runs on to b at 5.5 and so crosses the left edge of pool at 5
  // - 2 = 3, where the heading is.
  const way = '2.5,3 2.6,3 2.6,3.1 5.5,3.1';
  const doc = laid(
    drawing({
      first: box(1.7, 3, 2.2, 2, lane('a')),
      pool: box(5, 3, 4, 2, lane('b')),
      a: box(2, 3, 1, 0.75, { memberOf: 'first' }),
      b: box(6, 3, 1, 0.75, { memberOf: 'pool' }),
      on: line('a', 'b', { text: textOf('On') }),
    }),
    { on: way },
  );
  const page = edit(doc, (doc, page) => copyShapes(doc, page, page, ['first', 'pool', 'on'], 0, 4));
  expect(waysOn(page, { x: 0, y: 4 }, 'On').at(-1)).toEqual([way, 0.5]);
});

test('a line stays where it is when the shape at its other end is deleted', () => {
  const conn = { route: 'straight', dynamic: false } as const;
  const way = '2.5,1.8 5.5,2.6';
  const doc = laid(drawing({ a: box(2, 2), b: box(6, 2.6), ab: line('a', 'b', { conn }) }), { ab: way });
  const { ab } = edit(doc, (_, page) => deleteShapes(page, ['b'])).shapes;
  // The glue to b is gone, yet the last point stays at 5.5, where the left edge of b was.
  expect([ab!.route, ab!.conn!.end]).toEqual([bends(way), undefined]);
});

test('a connector makes way for what stands where it is carried to', () => {
  // Carried down by 3, a and b stand at y 4 with wall right between them, so a straight line of
  // two points would run through it.
  const doc = drawing({ a: box(1, 1), b: box(5, 1), l: line('a', 'b'), wall: box(3, 4) });
  const { route } = edit(doc, (_, page) => moveShapes(page, ['a', 'b', 'l'], 0, 3)).shapes.l!;
  expect(route!.length).toBeGreaterThan(2);
});

// A row with a way moves b down, one without moves it left. With 0.8 the last leg drops from y 3
// to 3.8 and the bend at x 3 stays. With 4.6, b comes to x 1.4, so a way out to x 3 would have to
// turn back, and the bends are dropped.
test.each([
  ['as far as both ends allow', 0.8, '1.5,1 3,1 3,3.8 5.5,3.8'],
  ['not where they lead back', 4.6, undefined],
])('a connector from elsewhere keeps its bends when one of its shapes moves, %s', (_, by, way) => {
  const drawn = drawing({ a: box(1, 1), b: box(6, 3), l: line({ shape: 'a', point: 3 }, { shape: 'b', point: 1 }) });
  const start = '1.5,1 3,1 3,3 5.5,3';
  // Bends count as the connector's own only when manual holds them; bentRoute gives nothing
  // without it.
  const doc = laid(drawn, { l: start }, { manual: bends(start) });
  const { route, conn } = edit(doc, (_, page) => moveShapes(page, ['b'], way ? 0 : -by, way ? by : 0)).shapes.l!;
  expect(conn!.manual !== undefined).toBe(way !== undefined);
  if (way) expect(route).toEqual(bends(way));
});
