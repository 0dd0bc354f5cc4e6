/*
 * Checks that right-angled wires keep clear of pins and corners of others they would seem to be
 * joined to. Each test builds a small drawing whose boxes and pins stand at exact places, then
 * measures with distanceToPolyline how far one telling point lies from a route; more than 0.04
 * inches counts as clear. Three tests let the routing run by itself, through drawing, edit or a
 * drag in an EditorStore, while the third in order gives Tracks its ways by hand.
 */
import { expect, test } from 'vitest';
import { distanceToPolyline } from '../../geometry/polyline.ts';
import { WorkPage } from '../../model/work-page.ts';
import { moveShapes } from '../../pages/move.ts';
import { EditorStore } from '../../store/store.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import { Tracks } from '../reading/tracks.ts';

/**
 * The place is a fraction of the box and the direction points out of it. A box is given by its
 * centre, so on the header at (5.5, 5.94), 0.24 by 0.8, pin(1, 0.125) lies at (5.62, 5.64).
 */
const pin = (x: 0 | 1, y: number) => ({ x, y, dir: { x: x ? 1 : -1, y: 0 } });
const wire = (from: [string, number], to: [string, number]) =>
  line(
    { shape: from[0], point: from[1] },
    { shape: to[0], point: to[1] },
    { conn: { route: 'rightAngle', dynamic: true } },
  );

test('a wire passes the pins of others where it does not seem to end there', () => {
  const { shapes } = drawing({
    gate: box(6.5, 2.25, 0.84, 0.48, { conns: [pin(0, 0.25), pin(0, 0.75)] }),
    other: box(5, 2.5, 0.84, 0.48, { conns: [pin(1, 0.5)] }),
    chip: box(5.25, 3.75, 1.2, 0.9, { conns: [pin(1, 0.125), pin(1, 0.375)] }),
    a: wire(['gate', 1], ['other', 0]),
    b: wire(['chip', 0], ['gate', 1]),
    c: wire(['gate', 0], ['chip', 1]),
  }).pages[0]!;
  // This is pin 1 of the gate, where a and b end: 6.5 - 0.42 across and 2.25 - 0.24 + 0.75 * 0.48
  // down. Wire c belongs to pin 0, 0.24 above it.
  expect(distanceToPolyline({ x: 6.08, y: 2.37 }, shapes.c!.route!)).toBeGreaterThan(0.04);
});

test('a wire that is moved with both its parts does not turn where another one turns', () => {
  const doc = drawing({
    emitter: box(3.62, 1.6, 0.4, 0.4, { conns: [{ x: 0.5, y: 1, dir: { x: 0, y: 1 } }] }),
    coil: box(1.5, 2, 1, 0.4, { conns: [pin(1, 0.5)] }),
    base: box(4.97, 3, 0.8, 0.6, { conns: [pin(0, 0.5)] }),
    key: box(6.47, 2.25, 1, 0.4, { conns: [pin(0, 0.5)] }),
    still: wire(['emitter', 0], ['coil', 0]),
    moved: wire(['base', 0], ['key', 0]),
  });
  const { shapes } = edit(doc, (_, page) => {
    for (const id of ['base', 'key']) {
      // Both ends shift alike, so the wire between them could keep its shape. The pin of base
      // comes to (3.82, 2.75), close to where the wire from the emitter at x 3.62 turns towards
      // the coil.
      page.shapes[id]!.x -= 0.75;
      page.shapes[id]!.y -= 0.25;
    }
  });
  expect(distanceToPolyline(shapes.still!.route![1]!, shapes.moved!.route!)).toBeGreaterThan(0.04);
});

test('a wire that winds round others does not run over the other pins of its own symbol', () => {
  const doc = drawing({
    header: box(5.5, 5.94, 0.24, 0.8, { conns: [pin(1, 0.125), pin(1, 0.375), pin(1, 0.875)] }),
    gate: box(6.25, 5, 0.84, 0.48, { conns: [pin(0, 0.25), pin(0, 0.75)] }),
    far: box(1.75, 4.25, 0.8, 0.48, { conns: [pin(1, 0.5), pin(0, 0.5)] }),
    above: wire(['far', 1], ['header', 0]),
    below: wire(['far', 0], ['header', 2]),
    between: wire(['gate', 0], ['header', 1]),
  });
  const page = doc.pages[0]!;
  const at = (...points: [number, number][]) => points.map(([x, y]) => ({ x, y }));
  const tracks = new Tracks(new WorkPage(doc, page, { before: page, changed: new Set(), others: new Set() }), [
    'above',
    'below',
    'between',
  ]);
  // The ways are set by hand, so the outcome rests on apart alone and not on what the router would
  // have chosen for these two.
  tracks.take(page.shapes.above!, at([3.65, 3.25], [3.65, 5.36], [5.82, 5.36], [5.82, 5.64], [5.62, 5.64]));
  tracks.take(
    page.shapes.below!,
    at([2.15, 4.25], [5.71, 4.25], [5.71, 6.05], [5.82, 6.05], [5.82, 6.24], [5.62, 6.24]),
  );
  // The long upright leg at 5.725 runs just 0.015 beside the one of below at 5.71, so it has to
  // move.
  const way = tracks.apart(page.shapes.between!, at([5.83, 4.88], [5.725, 4.88], [5.725, 5.84], [5.62, 5.84]));
  // Moving left is no way out: at x 5.62 the leg would run down the header's edge over pin 0,
  // where above ends.
  expect(distanceToPolyline({ x: 5.62, y: 5.64 }, way!)).toBeGreaterThan(0.04);
});

test('a wire that touched another one while its chip was dragged, as many of them were, is clear of it in the end', () => {
  // Even indexes are pins on the left and odd ones on the right, from top to bottom: 4 is the left
  // pin at 0.625, and 5 the right one beside it.
  const conns = [0.125, 0.375, 0.625, 0.875].flatMap(y => [pin(0, y), pin(1, y)]);
  const doc = drawing({
    left: box(2, 4.75, 1.2, 0.9, { conns }),
    right: box(4, 5.5, 1.2, 0.9, { conns }),
    header: box(3.25, 4.25, 0.24, 0.8, { conns: [pin(1, 0.875)] }),
    gate: box(1.5, 6.5, 0.88, 0.48, { conns: [pin(0, 0.25), pin(0, 0.75)] }),
    still: wire(['right', 0], ['header', 0]),
    moved: wire(['left', 1], ['right', 2]),
    back: wire(['right', 4], ['left', 5]),
    above: wire(['left', 6], ['gate', 0]),
    below: wire(['left', 4], ['gate', 1]),
  });
  const store = new EditorStore();
  store.setDoc(doc);
  // Each preview gets the offset of the drag so far, not the step since the last one: first
  // (-0.125, 0.1875), finally (-0.5, 0.75).
  for (const part of [0.25, 0.5, 0.75, 1])
    store.preview((_, page) => moveShapes(page, ['left'], -0.5 * part, 0.75 * part));
  store.commitPreview('Move');
  const { still, moved } = store.docPage.shapes;
  expect(distanceToPolyline(moved!.route![1]!, still!.route!)).toBeGreaterThan(0.04);
});
