/*
 * Tests the command that lays out a drawing anew, under conditions that limit where shapes may go:
 * page borders, texts beside lines, locked notes, callouts and pipes with gauges. Each test sets a
 * drawing in the shared store, runs the layout in one or more styles and measures the resulting
 * bounds. Where styles follow one another in a loop, each starts from what the one before it left,
 * so a failure can depend on their order.
 */
import { expect, test } from 'vitest';
import { routeHitsObstacle } from '../../core/connectors/route/ortho.ts';
import { rectInside, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';
import '../../generators/page-borders.ts';

/**
 * Two connectors leave a, one to b and one to c, so the steps form a small tree.
 */
const STEPS = { a: box(1, 1), b: box(1, 3), c: box(3, 3), ab: line('a', 'b'), ac: line('a', 'c') };
const boxes = () => store.docPage.root.map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));

// Each band is the strip that the border takes up, on a page of 11 by 8.5: 0.9 at the top for one
// style, 0.9 at the left for the other.
test.each([
  ['simple', { x: 0, y: 0, w: 11, h: 0.9 }],
  ['sidebar', { x: 0, y: 0, w: 0.9, h: 8.5 }],
])('a drawing is laid out beside the title and the bands of the border “%s”', (style, band) => {
  store.setDoc(drawing(STEPS));
  run('applyBorder', style);
  run('relayout', 'flow-lr');
  // Lines are measured along with the steps, so a connector that runs through the band fails the
  // test too.
  expect(boxes().filter(box => rectsIntersect(box, band))).toEqual([]);
});

test('the roles at the ends of lines lie on the page, which grows for no more than it must', () => {
  // Two lines that start and end at the same shape are added, and the page may grow by itself.
  store.setDoc(drawing({ ...STEPS, aa: line('a', 'a'), cc: line('c', 'c') }, { autoSize: true }));
  const ends = { b: '0..1', e: '0..*', bRole: 'supervising manager', eRole: 'direct subordinates' };
  // Every connector gets the same long texts at its ends, which take up room beyond the lines
  // themselves.
  store.exec('Roles', (_, page) => {
    for (const shape of Object.values(page.shapes)) if (shape.conn) shape.sol = { ends };
  });
  // Joins the bounds of each shape with those of the texts beside it; the shape alone would miss a
  // role that sticks out over the edge.
  const shown = () => {
    const { doc, docPage: page } = store;
    return page.root.map(id =>
      unionRect(shapeBounds(page, page.shapes[id]!), besideBounds(doc, page, page.shapes[id]!)),
    );
  };
  // Allows 0.01 beyond the edge, so rounding doesn't fail the test.
  const isOnPage = () =>
    shown().every(box => rectInside(box, { x: 0, y: 0, w: store.docPage.w, h: store.docPage.h }, 0.01));
  // Before any layout the texts make the page two sheets wide, 2 × 11 = 22. Each layout below must
  // bring it back to one sheet.
  expect([isOnPage(), store.docPage.w]).toEqual([true, 22]);
  for (const style of ['flow-tb', 'flow-lr', 'circular']) {
    run('relayout', style);
    expect([style, isOnPage(), store.docPage.w]).toEqual([style, true, 11]);
  }
});

test('a note that may not be moved stays, and a callout covers no step that has come to its shape', () => {
  // The note is locked in both directions. It covers 8 to 10 across and 6.75 to 7.25 down, so it
  // fits on the page and gives no reason for it to grow.
  const note = box(9, 7, 2, 0.5, { prot: { x: true, y: true } });
  const callout = box(2.6, 1, 1, 0.6, { callout: { target: 'a' } });
  store.setDoc(drawing({ ...STEPS, note, callout }, { autoSize: true }));
  for (const style of ['flow-tb', 'flow-lr', 'tree-lr', 'radial']) {
    run('relayout', style);
    const { w, h, shapes } = store.docPage;
    expect([style, w, h, shapes.note!.x, shapes.note!.y]).toEqual([style, 11, 8.5, 9, 7]);
    const own = shapeBounds(store.docPage, shapes.callout!);
    // Steps b and c move in the layout and may come to where the callout was, so all three steps
    // are checked against its new bounds.
    const covered = ['a', 'b', 'c'].filter(id => rectsIntersect(shapeBounds(store.docPage, shapes[id]!), own));
    expect([style, covered]).toEqual([style, []]);
  }
});

test('a gauge stays beside the pipe that it taps', () => {
  const row = { a: box(2, 3), b: box(5, 3), c: box(7, 3), d: box(9, 3) };
  const pipes = { ab: line('a', 'b'), bc: line('b', 'c'), cd: line('c', 'd') };
  // The line from the gauge ends at the point 3.5, 3 and not at a shape. That point lies on the
  // pipe from a at 2 to b at 5, and is the link that the layout has to notice.
  store.setDoc(drawing({ ...row, g: box(3.5, 2.3, 0.5, 0.5), ...pipes, tap: line('g', [3.5, 3]) }));
  run('relayout', 'flow-tb');
  const { g, b } = store.docPage.shapes;
  // The pipe now runs downwards, and the gauge has to come to the height of b instead of keeping
  // its old place.
  expect(g!.y).toBeCloseTo(b!.y);
});

test('callouts lie neither on a title behind the page nor on lines and their texts, also where the page grows', () => {
  const written = (t: string) => ({ text: { paras: [{ runs: [{ t }] }] } });
  const names = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'];
  // Eight steps at distances of 1.5 reach from 1.5 down to 12, which is more than one page of 8.5
  // can hold.
  const steps = Object.fromEntries(names.map((name, i) => [name, box(2, 1.5 + 1.5 * i)]));
  const callout = (target: string, y: number) => box(3.6, y, 1.5, 0.75, { callout: { target } });
  // The list without its first name is one behind in its index, so l0 joins a and b, and l6 joins
  // g and h.
  const lines = { ...Object.fromEntries(names.slice(1).map((name, i) => [`l${i}`, line(names[i]!, name)])) };
  // The branch from b to x carries a text, so the callouts have a label to avoid as well as lines
  // and steps. One callout belongs to c near the top, the other to g further down.
  const more = { x: box(4, 6), bx: line('b', 'x', written('No')), notes: callout('c', 3.5), others: callout('g', 9.5) };
  store.setDoc(drawing({ ...steps, ...lines, ...more }, { autoSize: true }));
  run('applyBorder', 'banner');
  for (const style of ['flow-tb', 'flow-lr', 'tree-tb', 'compact']) {
    run('relayout', style);
    const { doc, docPage: page } = store;
    const covered = ['notes', 'others'].flatMap(id => {
      const own = shapeBounds(page, page.shapes[id]!);
      // Other shapes are compared by their bounds. A connector is compared by its route and its
      // text instead, since the bounds of a bent line also take in empty space where a callout may
      // lie.
      const isCovered = ({ id: other, kind, conn }: Shape) => {
        if (other === id) return false;
        if (!conn) return kind !== 'line' && rectsIntersect(shapeBounds(page, page.shapes[other]!), own);
        const text = besideBounds(doc, page, page.shapes[other]!);
        return routeHitsObstacle(page.shapes[other]!.route!, [own]) || (text !== null && rectsIntersect(text, own));
      };
      // The title is no shape on this page, so the strip of 0.6 at the top is checked on its own.
      const onTitle = rectsIntersect(own, { x: 0, y: 0, w: page.w, h: 0.6 }) ? [`${id} on the title`] : [];
      return [
        ...onTitle,
        ...Object.values(page.shapes)
          .filter(isCovered)
          .map(other => `${id} on ${other.id}`),
      ];
    });
    expect([style, covered]).toEqual([style, []]);
    // Keeps the places from the first run. The same style run again must leave the steps at the
    // same heights, or the drawing would creep with each use.
    const placed = store.docPage;
    run('relayout', style);
    expect([style, names.map(id => store.docPage.shapes[id]!.y)]).toEqual([
      style,
      names.map(id => placed.shapes[id]!.y),
    ]);
  }
});
