/*
 * Checks that messages stay level and attached while they or their lifelines are moved, copied,
 * deleted, drawn or covered. Most tests apply a recipe to a small drawing through edit() and look
 * at the page that results, where glue, heights and text position have been brought up to date.
 * Where a test needs several steps, the page from one edit is put into the document for the next,
 * so that each step is compared with the state just before it.
 */
import { expect, test } from 'vitest';
import { drawConnector } from '../../canvas/tools/connector.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc } from '../../core/model/create.ts';
import { labelPoint } from '../../core/model/label-point.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import './index.ts';

/** Two lifelines, the first with an activation from 2 to 4, and a message from there to the second. */
const calls = () => {
  // Centred at 3 and 4.5 high, a lifeline reaches from 0.75 to 5.25; a relative height r on it is
  // thus 0.75 + 4.5 * r on the page.
  const lifeline = (x: number, members: string[]) =>
    box(x, 3, 1.3, 4.5, { master: 'uml.seq.lifeline', geom: undefined, cont: { kind: 'container', members } });
  const message = { master: 'uml.seq.sync', conn: { route: 'straight', dynamic: true } } as const;
  // The bar is named in the members of its lifeline and names it in memberOf. Both are needed, as
  // the message code follows the link in either direction. The call leaves the bar's right side at
  // x = 2.08 and runs at height 3.
  return drawing({
    a: lifeline(2, ['bar']),
    b: lifeline(6, []),
    bar: box(2, 3, 0.16, 2, { master: 'uml.seq.activation', memberOf: 'a' }),
    call: line({ shape: 'bar', rel: { x: 1, y: 0.5 } }, { shape: 'b', rel: { x: 0.5, y: 0.5 } }, message),
  });
};

const gluedAt =
  (y: number): Recipe =>
  (_, page) => {
    // 0.55 is height 3.225, only 0.225 below the other end and within the 0.3 that is evened out;
    // 0.8 is 4.35, far enough to count as a slant.
    page.shapes.call!.conn!.end = { shape: 'b', rel: { x: 0.5, y } };
  };

// Each row expects the shape that holds the beginning, then the heights of both ends. The bar
// covers 2 to 4, so a message dragged to 3.5 stays on it, but one at 4.2 goes over to the
// lifeline. In the last row, the middle of the longer lifeline moves to 3.5, yet the message keeps
// its 3.
test.each<[string, Recipe, [from: string, begin: number, end: number]]>([
  ['is glued a little lower at one end is level', gluedAt(0.55), ['bar', 3, 3]],
  ['is glued much lower at one end slants', gluedAt(0.8), ['bar', 3, 4.35]],
  ['is dragged slides along its lifelines', (_, page) => moveShapes(page, ['call'], 0.1, 0.5), ['bar', 3.5, 3.5]],
  ['is dragged out of its activation leaves it', (_, page) => moveShapes(page, ['call'], 0, 1.2), ['a', 4.2, 4.2]],
  ['left an activation that is deleted stays', (_, page) => deleteShapes(page, ['bar']), ['a', 3, 3]],
  ['leaves an activation goes along with it', (_, page) => moveShapes(page, ['bar'], 0, 0.7), ['bar', 3.7, 3.7]],
  [
    'leads to a lifeline that gets longer stays where it is',
    (_, page) => Object.assign(page.shapes.b!, { y: 3.5, h: 5.5 }),
    ['bar', 3, 3],
  ],
])('a message that %s', (_, recipe, [from, ...levels]) => {
  const { conn, begin, end } = edit(calls(), recipe).shapes.call!;
  expect(conn!.begin!.shape).toBe(from);
  // The heights are worked out from fractions of a shape's height, so they are compared with a
  // tolerance.
  expect([begin!.y, end!.y]).toEqual(levels.map(y => expect.closeTo(y)));
});

test('a message runs level across a fragment that stands between its lifelines', () => {
  const { shapes } = edit(calls(), (_, page) => {
    page.shapes.opt = box(4.5, 3, 2, 4, { master: 'uml.seq.opt' })('opt', page);
    page.root.push('opt');
    // Both ends go to 0.75 + 0.9 * 4.5 = 4.8, which is still inside the fragment that covers 1 to
    // 5.
    page.shapes.call!.conn!.begin = { shape: 'a', rel: { x: 0.5, y: 0.9 } };
    page.shapes.call!.conn!.end = { shape: 'b', rel: { x: 0.5, y: 0.9 } };
    moveShapes(page, ['b'], 1, 0);
  });
  expect(shapes.call!.route).toHaveLength(2);
});

test('a lifeline that is deleted takes its activations and their messages with it', () => {
  const page = edit(calls(), (_, draft) => deleteShapes(draft, ['a']));
  // The message goes as well, although its other end was held by the lifeline that remains.
  expect(Object.keys(page.shapes)).toEqual(['b']);
});

// All three slide by the room of the one that meets its limit first. Downwards that is the lowest:
// 5.25 - 3.4 = 1.85, which takes 3 to 4.85. Upwards it is the topmost, which stops below the head,
// 1.9125 above its start.
test.each([
  ['down', 3, [4.85, 5.05, 5.25]],
  ['up', -3, [1.0875, 1.2875, 1.4875]],
])('messages that are dragged together %s beyond the end of a lifeline keep their order', (_, by, levels) => {
  const lifeline = (x: number) =>
    box(x, 3, 1.3, 4.5, { master: 'uml.seq.lifeline', geom: undefined, cont: { kind: 'container', members: [] } });
  const message = (y: number) => {
    // Turns a height on the page into a fraction of the lifeline, which starts at 0.75.
    const [from, to] = ['a', 'b'].map(shape => ({ shape, rel: { x: 0.5, y: (y - 0.75) / 4.5 } }));
    return line(from!, to!, {
      master: 'uml.seq.sync',
      conn: { route: 'straight', dynamic: true, begin: from!, end: to! },
    });
  };
  const doc = drawing({ a: lifeline(2), b: lifeline(6), one: message(3), two: message(3.2), three: message(3.4) });
  const { shapes } = edit(doc, (_, page) => moveShapes(page, ['one', 'two', 'three'], 0, by));
  expect(['one', 'two', 'three'].map(id => shapes[id]!.begin!.y)).toEqual(levels.map(y => expect.closeTo(y)));
});

// Each row expects the holders of the copy's beginning and end. Shifted by 0.25, its beginning is
// 0.33 from the line, within the 0.4 allowed when both ends are free. Copied with its lifeline,
// the end is held by the copy of that, and the free beginning at 4.08 has no lifeline within the
// 0.1 that then applies. Shifted down by 3, it lies at 6, beyond the lifelines' end at 5.25.
test.each<[string, Recipe, [begin?: string, end?: string]]>([
  ['copied', (doc, page) => void copyShapes(doc, page, page, ['call'], 0.25, 0.25), ['bar', 'b']],
  ['copied below the activation', (doc, page) => void copyShapes(doc, page, page, ['call'], 0, 1.5), ['a', 'b']],
  [
    'copied with one lifeline',
    (doc, page) => void copyShapes(doc, page, page, ['call', 'b'], 2, 0),
    [undefined, 's1001'],
  ],
  ['copied beyond the lifelines', (doc, page) => void copyShapes(doc, page, page, ['call'], 0, 3), []],
])('a message that is %s is held by the lifelines that it comes to lie on', (_, recipe, ends) => {
  const { shapes } = edit(calls(), recipe);
  // The drawing has one line, so any other is the copy.
  const { conn, begin } = Object.values(shapes).find(({ id, kind }) => kind === 'line' && id !== 'call')!;
  expect([conn!.begin?.shape, conn!.end?.shape]).toEqual([ends[0], ends[1]]);
  // The beginning lands on the bar's right side again, not where the shift alone would put it.
  if (ends[0] === 'bar') expect(begin).toEqual({ x: expect.closeTo(2.08), y: expect.closeTo(3.25) });
});

test('an activation that comes or grows over the ends of messages takes them over', () => {
  const doc = calls();
  const later = edit(doc, (_, page) => {
    // The new bar covers 2.5 to 3.5, and with it the end of the call at height 3.
    page.shapes.late = { ...box(6, 3, 0.16, 1, { master: 'uml.seq.activation', memberOf: 'b' })('late', page) };
    page.root.push('late');
    page.shapes.b!.cont!.members.push('late');
  });
  expect(later.shapes.call!.conn!.end).toMatchObject({ shape: 'late', rel: { x: 0 } });
  // The call comes from the left, so it ends at the bar's left side, 6 - 0.16 / 2.
  expect(later.shapes.call!.end!.x).toBeCloseTo(5.92);
  // Shrunk to 3.95 to 4.45, the bar no longer reaches the call, which is then glued to the
  // lifeline at height 3. Growing to 2.5 to 4.5 covers that height again.
  const short = edit(doc, (_, page) => Object.assign(page.shapes.bar!, { y: 4.2, h: 0.5 }));
  const left = edit({ ...doc, pages: [short] }, (_, page) => {
    page.shapes.call!.conn!.begin = { shape: 'a', rel: { x: 0.5, y: 0.5 } };
  });
  const grown = edit({ ...doc, pages: [left] }, (_, page) => Object.assign(page.shapes.bar!, { y: 3.5, h: 2 }));
  expect([left, grown].map(({ shapes }) => shapes.call!.conn!.begin!.shape)).toEqual(['a', 'bar']);
});

test('a message is drawn from lifeline to lifeline at any height, also in a fragment', () => {
  store.setDoc(newDoc());
  store.exec('Lifelines', (doc, page) => {
    for (const x of [2, 6]) placeMaster(doc, page, builtinMaster('uml.seq.lifeline')!, x, 3);
    placeMaster(doc, page, builtinMaster('uml.seq.opt')!, 4, 3.5, { w: 6 });
  });
  // The lifelines were placed first, so they lead the root list; the fragment comes after them and
  // spans both.
  const [a, b] = store.docPage.root;
  for (const y of [1.7, 3.03, 4.111]) {
    // Both ends are slightly off the lines, and the second is 0.01 lower: they must land on x = 2
    // and 6, level at the height of the first.
    drawConnector({ x: 2.04, y }, { x: 5.97, y: y + 0.01 });
    const { conn, begin, end } = store.primary!;
    expect([conn!.begin!.shape, conn!.end!.shape]).toEqual([a, b]);
    expect([begin!.x, end!.x]).toEqual([2, 6]);
    expect([begin!.y, end!.y]).toEqual([expect.closeTo(y), expect.closeTo(y)]);
  }
});

test('the text of a message keeps off the lifelines that it passes, also when one moves under it, but in a frame it stays', () => {
  const lifeline = (x: number) =>
    box(x, 3, 1.3, 4.5, { master: 'uml.seq.lifeline', cont: { kind: 'container', members: [] } });
  const to = (shape: string) => ({ shape, rel: { x: 0.5, y: 0.5 } });
  const conn = { route: 'straight', dynamic: true, textOffset: { x: 0, y: -0.12 } } as const;
  const doc = drawing({
    a: lifeline(2),
    b: lifeline(5),
    c: lifeline(8),
    call: line(to('a'), to('c'), { master: 'uml.seq.sync', conn }),
  });
  const textAt = (page: Page) => labelPoint(page.shapes.call!);
  const typed = edit(doc, (_, page) => {
    page.shapes.call!.text = { paras: [{ runs: [{ t: 'place(order)' }] }] };
  });
  // The middle of the call is x = 5, right on the lifeline between, so the text goes midway
  // between 2 and 5. Its offset of -0.12 puts it at 2.88.
  expect(textAt(typed)).toEqual({ x: 3.5, y: expect.closeTo(2.88) });
  // Moves the middle lifeline to 3.5, exactly under the text.
  const moved = edit({ ...doc, pages: [typed] }, (_, page) => moveShapes(page, ['b'], -1.5, 0));
  expect(Math.abs(textAt(moved).x - 3.5)).toBeGreaterThan(0.5);
  const framed = edit({ ...doc, pages: [typed] }, (_, page) => {
    page.shapes.loop = { ...box(3.5, 3, 2.6, 2, { sol: { frag: { op: 'loop' } } })('loop', page) };
    page.root.push('loop');
  });
  // The frame surrounds the text, from 2.2 to 4.8 across and 2 to 4 down, and must not push it
  // away as a lifeline does.
  expect(textAt(framed)).toEqual(textAt(typed));
});
