/*
 * Checks where points, boxes and the ends of connectors land beside walls, shapes, guides and the
 * grid. The scenes go through open(), which puts a drawing, a zoom and the view settings into the
 * shared store; the snapping functions read them from there, so it has to run before they are
 * called. Small helpers add the returned offsets to the place that was asked for, so that the
 * expectations name final places in page inches. Shapes are given by their middle, but the boxes
 * that are moved by their top left corner. Before each test the view goes back to the one found at
 * loading.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newLayer } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Doc, Point } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { findGlue } from './glue.ts';
import { snapBox } from './snap-box.ts';
import { snapFull } from './snap-point.ts';
import { faceAcross } from './wall-faces.ts';

/**
 * Taken while the file loads, before a test replaces the view. open() copies it and never writes
 * into it, so it can be put back as it is.
 */
const defaults = store.view;
type View = typeof defaults;

/** Shows a drawing with everything that snaps off but what is named. */
function open(doc: Doc, snapTo: Partial<View['snapTo']>, more: Partial<View> = {}): void {
  // Built from the keys of the defaults, so that a new kind of snapping is off here too until a
  // test names it.
  const off = Object.fromEntries(Object.keys(defaults.snapTo).map(key => [key, false])) as unknown as View['snapTo'];
  store.setDoc(doc);
  // The reach depends on the zoom. At 1 it is 10 / 96, about 0.104 inches, which the distances in
  // these tests are chosen around.
  store.zoom = 1;
  // Only the kinds in snapTo are turned off. Other settings such as dynamicGrid keep their
  // defaults, which is why rows and gaps still hold a box after open(doc, {}). A snapTo within
  // more would be overwritten.
  store.view = { ...defaults, ...more, snapTo: { ...off, ...snapTo } };
}

const rounded = ({ x, y }: Point) => [x, y].map(value => Number(value.toFixed(4)));
const NONE = new Set<string>();

test('furniture stands at the faces of walls, doors lie in their middle', () => {
  // The room spans x 2 to 8 and y 3 to 7. These are the middle lines of its walls, which reach 0.1
  // to either side.
  const room = box(5, 5, 6, 4, { sol: { wallRoom: { t: 0.2 } } });
  const window = box(5, 3, 1, 0.2, { sol: { opening: 'window' } });
  open(drawing({ room, wall: line([2, 8], [8, 8], { sol: { wall: { t: 0.2 } } }), window }), {
    alignment: true,
    connPoints: true,
    vertices: true,
  });
  // Gives the corner where a desk of 1 by 0.5 ends up. The grid is off, so any move comes from
  // walls or shapes.
  const desk = (x: number, y: number, isWallPart = false, isWall = false) => {
    const { dx, dy } = snapBox(store.docPage, { x, y, w: 1, h: 0.5 }, NONE, { grid: false, isWallPart, isWall });
    return [x + dx, y + dy].map(value => Number(value.toFixed(4)));
  };
  // The room's inner faces are at 2.1 and 3.1.
  expect(desk(2.16, 3.13)).toEqual([2.1, 3.1]);
  // The bottom is at 7.36 + 0.5 = 7.86 and goes to the upper face of the lower wall, 8 - 0.1 =
  // 7.9.
  expect(desk(4.3, 7.36)).toEqual([4.3, 7.4]);
  // Each axis finds its own hold: x the left edge of the window at 5 - 0.5 = 4.5, y the face of
  // the wall at 3.1.
  expect(desk(4.52, 3.08)).toEqual([4.5, 3.1]);
  // Pushed into the room's right wall, from 7.9 to 8.1, it comes back out of it.
  expect(desk(7.003, 4)).toEqual([6.9, 4]);
  // The middle is at 7.72 + 0.25 = 7.97, only 0.03 off the line of the wall at 8, and still y
  // doesn't change.
  expect(desk(4.3, 7.72, true)[1]).toBe(7.72);
  // For a part of a wall snapBox leaves out the faces, so the left edge goes to the room's own
  // edge at 2. A desk would be stopped at the face at 2.1.
  expect(desk(2.05, 4, true)[0]).toBe(2);
  // A window lies in line with others; walls only with walls.
  expect([desk(5.45, 6, true)[0], desk(5.45, 6, true, true)[0]]).toEqual([5.5, 5.45]);
  // Within 0.1 of x 5 there is no face, so nothing is found there.
  expect([2.13, 7.87, 5].map(x => faceAcross(store.docPage, 'x', x, 0.1))).toEqual([2.1, 7.9, undefined]);
});

test('the copy of a figure lies in line with the whole figure, not with a part of it that is hardly off its middle', () => {
  // Members are placed from the corner of their group. The group begins at y 3 - 1.3 = 1.7, so the
  // middle of the part is at 1.7 + 1.33 = 3.03, that of the group at 3.
  open(drawing({ part: box(1.5, 1.33, 2, 0.8), g: group(3, 3, 3, 2.6, ['part']) }), { alignment: true });
  const { dy } = snapBox(store.docPage, { x: 6, y: 1.75, w: 3, h: 2.6 }, NONE, { grid: false });
  // The middle of the copy is at 3.05, which is 0.02 from that of the part and 0.05 from that of
  // the group. The nearest line alone would give 1.73.
  expect(1.75 + dy).toBeCloseTo(1.7);
});

describe('a point', () => {
  // The first shape spans 2 to 4 both ways, the second x 7 to 9 and y 4.5 to 5.5.
  const scene = () => drawing({ a: box(3, 3, 2, 2), b: box(8, 5, 2, 1) });

  // Each row names what is turned on, the point, and the kind and place that are expected. Kind is
  // null where the point stays. A shape can hold a point far off along its edge, as at y 7,
  // because ontoNear looks for shapes up to 40 times the reach away, about 4.17 inches.
  test.each([
    ['a connection point', { connPoints: true }, [4.06, 3], 'connection point', [4, 3]],
    ['not one that is a full reach away', { connPoints: true }, [4 + 10 / 96 + 1e-9, 3], null, [4.1042, 3]],
    [
      'the nearer corner before a connection point',
      { connPoints: true, handles: true },
      [4.02, 2.05],
      'handle',
      [4, 2],
    ],
    ['a corner of the outline', { vertices: true }, [4.05, 2.05], 'endpoint', [4, 2]],
    ['the nearest place of an outline', { geometry: true }, [4.05, 2.5], 'geometry', [4, 2.5]],
    ['where two sides meet', { intersections: true }, [4.05, 2.05], 'intersection', [4, 2]],
    ['an edge of a shape far along it', { alignment: true }, [4.05, 7], 'alignment', [4, 7]],
    ['where the edge of one meets the middle of another', { alignment: true }, [4.05, 5.04], 'alignment', [4, 5]],
    ['the grid', { grid: true }, [6.1, 6.4], 'grid', [6, 6.5]],
    ['the marks of the rulers', { rulers: true }, [6.04, 6.08], 'ruler', [6.0625, 6.0625]],
    ['the grid along an edge', { alignment: true, grid: true }, [4.05, 7.1], 'alignment', [4, 7]],
    ['nothing', {}, [6.1, 6.4], null, [6.1, 6.4]],
  ] as const)('snaps to %s', (_, snapTo, [x, y], kind, to) => {
    open(scene(), snapTo);
    const snapped = snapFull(store.docPage, { x, y });
    expect([snapped.kind, rounded(snapped.p)]).toEqual([kind, to]);
  });

  test('snaps in a smaller radius when the view is larger', () => {
    open(scene(), { connPoints: true });
    // Twice the zoom halves the reach to about 0.052 inches, less than the 0.06 to the connection
    // point at (4, 3).
    store.zoom = 2;
    expect(snapFull(store.docPage, { x: 4.06, y: 3 }).kind).toBeNull();
  });

  test('snaps to the members of a group unless the group keeps them to itself', () => {
    for (const snapMembers of [true, false]) {
      // The group begins at (1, 1), so its member has its middle at (2, 2) and its right side at
      // 2.5, 0.04 from the point.
      open(drawing({ a: box(1, 1), g: group(3, 3, 4, 4, ['a'], { beh: { snapMembers } }) }), { connPoints: true });
      expect(snapFull(store.docPage, { x: 2.46, y: 2 }).kind).toBe(snapMembers ? 'connection point' : null);
    }
  });

  test('shows the lines that meet where it lands', () => {
    open(scene(), { alignment: true });
    const { lines } = snapFull(store.docPage, { x: 4.05, y: 5.04 });
    // The line with the better score comes first. Each runs from the landing place to the far side
    // of its shape and 0.15 beyond: 4 - 0.15 to 9 + 0.15 across, 2 - 0.15 to 5 + 0.15 down.
    expect(lines).toEqual([
      { x1: expect.closeTo(3.85), y1: 5, x2: expect.closeTo(9.15), y2: 5, kind: 'align' },
      { x1: 4, y1: expect.closeTo(1.85), x2: 4, y2: expect.closeTo(5.15), kind: 'align' },
    ]);
  });

  test('snaps to guides, but not to those on a hidden layer', () => {
    const layer = { ...newLayer('Hidden'), id: 'no', visible: false };
    const guides = [
      { id: 'v', vertical: true, pos: 6 },
      { id: 'h', vertical: false, pos: 6 },
      { id: 'no', vertical: true, pos: 1, layers: ['no'] },
    ];
    open(drawing({}, { layers: [layer], guides }), { guides: true });
    expect(snapFull(store.docPage, { x: 6.05, y: 6.1 })).toMatchObject({ kind: 'guide', p: { x: 6, y: 6 } });
    expect(snapFull(store.docPage, { x: 1.01, y: 1 }).kind).toBeNull();
    // Without the upright guide only the level one at 6 is left, 3 inches away.
    expect(snapFull(store.docPage, { x: 6.05, y: 3 }, { skipGuide: 'v' }).kind).toBeNull();
  });

  test('finds the foot of the perpendicular from where a line begins', () => {
    // The foot from (3.3, 5) onto the level line is at x 3.3, 0.03 from the point. The other
    // settings of snapExt stay as they are by default.
    open(drawing({ l: line([2, 2], [6, 2]) }), { extensions: true }, { snapExt: { ...defaults.snapExt, perp: true } });
    const options = { from: { x: 3.3, y: 5 } };
    expect(snapFull(store.docPage, { x: 3.33, y: 2.02 }, options)).toMatchObject({
      kind: 'perpendicular',
      p: { x: 3.3 },
    });
  });
});

describe('a box', () => {
  // Takes the corner of a box and gives the corner after the move, with the kinds of the lines
  // shown and the point that was met, if any.
  const snapped = (x: number, y: number, w = 1, h = 1) => {
    const { dx, dy, lines, point } = snapBox(store.docPage, { x, y, w, h }, NONE);
    return { at: rounded({ x: x + dx, y: y + dy }), kinds: lines.map(({ kind }) => kind), point };
  };

  test('aligns with edges and middles of others', () => {
    open(drawing({ a: box(3, 3, 2, 2) }), { alignment: true });
    // The left edges meet at 2. In the next two cases the middles meet at 3: 2.53 + 0.5 is 0.03
    // above it, 2.47 + 0.5 as much below.
    expect(snapped(2.04, 6)).toEqual({ at: [2, 6], kinds: ['align'], point: undefined });
    expect(snapped(2.53, 6).at).toEqual([2.5, 6]);
    expect(snapped(6, 2.47).at).toEqual([6, 2.5]);
  });

  test('brings its connection points onto those of others, or in line with those that they face', () => {
    const left = { x: -1, y: 0 };
    open(drawing({ gate: box(6, 3, 2, 2, { conns: [{ x: 0, y: 0.3, dir: left }] }) }), { connPoints: true });
    // The box has one pin, on its right side 0.1 below the corner. It is worked out anew for each
    // place, since snapBox expects the points where the box is now.
    const points = (x: number, y: number) => [{ p: { x: x + 1, y: y + 0.1 }, dir: { x: 1, y: 0 }, idx: 0 }];
    const at = ([x, y]: readonly [number, number]) => {
      const { dx, dy } = snapBox(store.docPage, { x, y, w: 1, h: 0.5 }, NONE, { points: points(x, y) });
      return rounded({ x: x + dx, y: y + dy });
    };
    // The pin of the gate is at (5, 2 + 0.3 * 2) = (5, 2.6). The first box is near enough to meet
    // it, the second is far to the left and only comes level with it, and the third is 0.7 too low
    // for either.
    expect([[3.95, 2.55] as const, [2, 2.55] as const, [2, 3.2] as const].map(at)).toEqual([
      [4, 2.5],
      [2, 2.5],
      [2, 3.2],
    ]);
  });

  test('keeps the gap between others of its row', () => {
    open(drawing({ a: box(0.5, 3, 1, 1), b: box(2.5, 3, 1, 1) }), {});
    // The gap from 1 to 2 is repeated after 3, which gives 4. Both gaps are marked, and the align
    // line is for the top edge, which goes from 2.9 to the middle of the row at 3.
    expect(snapped(4.03, 2.9)).toEqual({ at: [4, 3], kinds: ['align', 'space', 'space'], point: undefined });
    open(drawing({ a: box(0.5, 3, 1, 1), b: box(2.3, 3, 1, 1) }), { grid: true });
    // The gap is now 0.8, so the next place is 2.8 + 0.8 = 3.6. The grid gets an axis only where
    // the search found nothing for it.
    expect(snapped(3.63, 2.5).at).toEqual([3.6, 2.5]);
  });

  test('follows its row, not the edges of what stands far from it', () => {
    const steps = Object.fromEntries([1.5, 3.5, 5.5, 7.5].map((x, i) => [`step${i}`, box(x, 4, 1, 1)]));
    open(drawing({ ...steps, server: box(9.75, 1.2, 0.75, 0.75) }), { connPoints: true, grid: true });
    for (const off of [-0.04, 0, 0.06]) expect(snapped(9 + off, 3.5).at).toEqual([9, 3.5]);
    // Down a column it is the same.
    const column = Object.fromEntries([1.5, 3.5].map((y, i) => [`step${i}`, box(4, y, 1, 1)]));
    // The top of the server is at 5.6 - 0.54 = 5.06, only 0.02 from the box at 5.04. The next
    // place in the column, at 5, is 0.04 away and still wins.
    open(drawing({ ...column, server: box(9, 5.6, 1, 1.08) }), {});
    expect(snapped(3.5, 5.04).at).toEqual([3.5, 5]);
  });

  test('stands level with its neighbour by the middle, and in the middle of a narrow gap', () => {
    open(drawing({ customer: box(2, 4, 1, 0.84) }), { connPoints: true });
    // The customer spans y 3.58 to 4.42. At 3.57 the top edges are just 0.01 apart, and at 3.42
    // the bottom edges already meet, yet the middles decide.
    for (const off of [-0.08, 0, 0.07]) expect(snapped(4, 3.5 + off).at[1]).toBe(3.5);
    // The gap goes from 2.5 to 3.5, so a box 0.84 wide is in its middle at 2.58. From 2.57 that is
    // nearer than the side, and snapBox lets go of the pair of points it found; from 2.52 the side
    // is nearer and the pair holds.
    open(drawing({ a: box(2, 4), b: box(4, 4) }), { connPoints: true });
    expect(snapped(2.57, 3.63, 0.84, 0.75).at).toEqual([2.58, 3.625]);
    // Near one side it is to touch that.
    expect(snapped(2.52, 3.63, 0.84, 0.75).at).toEqual([2.5, 3.625]);
  });

  test('prefers a guide to an edge, without a line for it', () => {
    // The box at 2.04 is equally far from the edge at 2 and the guide at 2.08. The guide wins by
    // the 0.5 it is added with, and has no reference to draw a line to.
    open(drawing({ a: box(3, 3, 2, 2) }, { guides: [{ id: 'g', vertical: true, pos: 2.08 }] }), { guides: true });
    expect(snapped(2.04, 7)).toEqual({ at: [2.08, 7], kinds: [], point: undefined });
  });

  test('meets a connection point with one of its own points', () => {
    open(drawing({ a: box(3, 3, 2, 2) }), { connPoints: true });
    // The middle of the left side, at (4.05, 3.05), goes to (4, 3). Both axes move together here,
    // as a pair of points settles them before either is searched.
    expect(snapped(4.05, 2.55)).toMatchObject({ at: [4, 2.5], point: { x: 4, y: 3 } });
  });

  test('stays in its row where it only lies across a frame', () => {
    const doc = drawing({ frame: box(5, 5.06, 4, 2), other: box(1, 5, 1, 5) });
    open(doc, { connPoints: true, alignment: true });
    // The box sticks out of the frame above and below, so the points of the frame don't count.
    // Otherwise its middle at (2.97, 5) would go to the one at (3, 5.06) and leave the row. The
    // second drawing is the same with the axes swapped.
    expect(snapped(2.47, 2.5, 1, 5).at).toEqual([2.5, 2.5]);
    open(drawing({ frame: box(5.06, 5, 2, 4), other: box(5, 1, 5, 1) }), { connPoints: true, alignment: true });
    expect(snapped(2.5, 2.47, 5, 1).at).toEqual([2.5, 2.5]);
  });

  test('goes onto the grid where nothing else holds it, and stays put when snapping is off', () => {
    open(drawing({}), { grid: true });
    expect(snapped(2.1, 3.4).at).toEqual([2, 3.5]);
    open(drawing({}), { grid: true }, { snap: false });
    expect(snapped(2.1, 3.4).at).toEqual([2.1, 3.4]);
  });
});

describe('an end', () => {
  const glue = (x: number, y: number) =>
    findGlue(store.doc, store.docPage, { x, y }, 10 / 96, NONE, { points: true, shapes: true })?.glue;

  // The place in rel is a fraction of the shape's size from its corner: y 2.5 on a shape from 2 to
  // 4 is 0.25.
  test.each([
    ['a connection point within reach', {}, [4.05, 3.02], { shape: 'a', point: 3 }],
    ['the whole shape elsewhere inside', {}, [3.5, 2.4], { shape: 'a' }],
    ['nothing outside', {}, [4.2, 2.4], undefined],
    ['a corner when the user wants it', { vertices: true }, [4.03, 2.02], { shape: 'a', rel: { x: 1, y: 0 } }],
    [
      'the nearest place of an edge when the user wants it',
      { geometry: true },
      [4.03, 2.5],
      { shape: 'a', rel: { x: 1, y: 0.25 } },
    ],
  ] as const)('glues to %s', (_, glueTo, [x, y], found) => {
    // What the user lets ends glue to is added to the defaults, not put in their place as with
    // snapTo.
    open(drawing({ a: box(3, 3, 2, 2) }), {}, { glueTo: { ...defaults.glueTo, ...glueTo } });
    expect(glue(x, y)).toEqual(found);
  });

  test('glues to the whole of a tiny shape in its middle, to a point at its edge', () => {
    open(drawing({ a: box(3, 3, 0.5, 0.12) }), {});
    // The top is at 2.94, so its connection point is within reach even from inside. Only right at
    // the edge, at 2.95, is it taken.
    expect(glue(3.01, 3.01)).toEqual({ shape: 'a' });
    expect(glue(3.01, 2.95)).toEqual({ shape: 'a', point: 0 });
    open(drawing({ event: box(3, 3, 0.16, 0.16, { geom: { t: 'preset', p: 'ellipse' } }) }), {});
    // The ellipse has a radius of 0.08, so its whole inside is within reach of the points on its
    // outline.
    expect(glue(3, 3.02)).toEqual({ shape: 'event' });
  });

  test('finds no shape on a layer without glue', () => {
    const layer = { ...newLayer('Loose'), id: 'loose', glue: false };
    open(drawing({ a: box(3, 3, 2, 2, { layers: ['loose'] }) }, { layers: [layer] }), {});
    expect(glue(3.5, 2.4)).toBeUndefined();
  });
});

// Registered at the top level, so it runs before the tests above as well. It leaves the document
// and the zoom alone; open() sets those.
beforeEach(() => {
  store.view = defaults;
});

test('the pins of parts come into line, not their boxes', () => {
  const doc = drawing({});
  const amp = placeMaster(doc, doc.pages[0]!, builtinMaster('el.opamp')!, 5, 5);
  const resistor = placeMaster(doc, doc.pages[0]!, builtinMaster('el.resistor')!, 3, 5);
  open(doc, { alignment: true, connPoints: true });
  const [pin] = connPoints(doc, store.docPage, amp);
  const points = connPoints(doc, store.docPage, resistor);
  for (const off of [-0.08, -0.05, -0.02, 0.05, 0.08]) {
    // Puts the resistor, placed at y 5, off from the level of the amplifier's pin by a known
    // distance, which snapBox then has to take back.
    const by = pin!.p.y + off - 5;
    const box = { ...shapeBounds(store.docPage, resistor) };
    const moved = points.map(point => ({ ...point, p: { ...point.p, y: point.p.y + by } }));
    // The resistor is still in the drawing at its old place and has to be excluded, or it would
    // come into line with itself.
    const { dy } = snapBox(store.docPage, { ...box, y: box.y + by }, new Set([resistor.id]), { points: moved });
    expect(dy).toBeCloseTo(-off);
  }
});

test('an ellipse lies in line by its middle and its sides, not by the connection points between', () => {
  const doc = drawing({ a: box(4.5, 2, 1, 0.75) });
  const ellipse = placeMaster(doc, doc.pages[0]!, builtinMaster('basic.ellipse')!, 4.85, 6);
  open(doc, { alignment: true, connPoints: true });
  const points = connPoints(doc, store.docPage, ellipse);
  const { dx } = snapBox(store.docPage, shapeBounds(store.docPage, ellipse), new Set([ellipse.id]), { points });
  // The grid is off, so a pull from one of the points in between would show as an offset here.
  expect(dx).toBe(0);
});

test('parts of any height stand with their pins on the grid, so that wires between them are straight', () => {
  open(drawing({}), { grid: true });
  const levels = ['pidv.gate', 'pidv.control', 'pidv.needle', 'el.resistor'].map((id, i) => {
    // 3.04 is off the grid on purpose, so that each part has to move.
    const part = placeMaster(store.doc, store.docPage, builtinMaster(id)!, 2 + i, 3.04);
    const points = connPoints(store.doc, store.docPage, part);
    const box = shapeBounds(store.docPage, part);
    // Without shapes: false the parts placed before would hold the next one. With it only the grid
    // is left, and snapBox brings a pin onto it, not the corner of the box.
    return points[0]!.p.y + snapBox(store.docPage, box, new Set([part.id]), { points, shapes: false }).dy;
  });
  // Eight times a level is whole when the pin lies on an eighth of an inch.
  for (const level of levels) expect((level * 8) % 1).toBeCloseTo(0);
});
