/*
 * Plays mouse gestures and slot calls on a drawing in the store and checks where the corners land
 * on the page. Importing the index registers the handles and slots that the gestures need. A fresh
 * drawing is opened before each test; `corners` reads the result through `vertexList`, so that
 * expectations are in page inches whatever the turn or group of the shape.
 */
import { beforeEach, expect, test } from 'vitest';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { polylineLength } from '../../core/geometry/polyline.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Segments, Shape } from '../../core/types/index.ts';
import { CTRL, click, drag, dragHandle, open } from '../tools/testing/mouse.ts';
import './index.ts';
import { editPointsTarget } from './target.ts';
import { vertexList } from './vertices.ts';

const allViews = store.view;
const shapeOf = (id: string): Shape => store.docPage.shapes[id]!;
/**
 * `|| 0` turns -0 into 0, which `toEqual` tells apart.
 */
const round = (n: number) => Number(n.toFixed(3)) || 0;

/** The corners of a shape on the page, as a person sees them. */
const corners = (id: string) =>
  vertexList(store.doc, store.docPage, shapeOf(id))
    .filter(({ noVertex }) => !noVertex)
    .map(({ p }) => [round(p.x), round(p.y)]);

/** Does something with the corner at the end of a segment of the first path; gives the answer. */
function change(id: string, seg: number, what: 'delete' | 'curve' | 'line'): boolean {
  // `exec` runs the callback before it returns, so the answer is there by the last line.
  let answer: boolean | undefined;
  store.exec(what, (doc, page) => {
    const shape = page.shapes[id]!;
    const vertex = { path: 0, seg };
    if (what === 'delete') answer = slots.deleteVertex!(doc, page, shape, vertex);
    else answer = slots.setSegmentKind!(doc, page, shape, vertex, what === 'curve');
  });
  return answer!;
}

const path = (segs: Segments): Partial<Shape> => ({ geom: { t: 'path', paths: [{ segs, fill: true }] } });

/**
 * Three corners: the curve leaves (1, 0) by way of (1, 0.5) and ends at (0, 1), and the close
 * leads back to the start.
 */
const CURVED: Segments = [[0, 0, 0], [1, 1, 0], [2, 1, 0.5, 0.5, 1, 0, 1], [3]];

// Without snapping, points land exactly where the gestures put them. The view is spread from the
// copy taken at load, so no test inherits another's settings.
beforeEach(() => {
  store.set('view', { ...allViews, snap: false });
  open(
    drawing({
      a: box(2, 2, 2, 2),
      curved: box(6, 2, 2, 2, path(CURVED)),
      turned: box(2, 6, 2, 1, { angle: 90 }),
      inner: box(1, 1, 1, 1),
      pair: group(6, 6, 2, 2, ['inner'], { angle: 180 }),
      way: line([1, 8], [5, 8]),
      bent: line([9, 1], [9, 5], { arc: 0.3 }),
      link: line('a', 'turned'),
    }),
  );
  store.set('editPoints', true);
});

test('a corner of a rectangle moves alone, and the closing point with the first one', () => {
  store.select(['a']);
  expect(corners('a')).toEqual([
    [1, 1],
    [3, 1],
    [3, 3],
    [1, 3],
  ]);
  dragHandle('vtx', [
    [1, 1],
    [0, 0.5],
  ]);
  expect(corners('a')).toEqual([
    [0, 0.5],
    [3, 1],
    [3, 3],
    [1, 3],
  ]);
  const { w, h, geom } = shapeOf('a');
  // The box grows to hold the moved corner: x from 0 to 3, y from 0.5 to 3. The fractions are then
  // scaled anew to fill it.
  expect([round(w), round(h)]).toEqual([3, 2.5]);
  const [outline] = geom?.t === 'path' ? geom.paths : [];
  expect(pathBounds(outline!.segs)).toEqual({ x: 0, y: 0, w: 1, h: 1 });
  // Four corners and the closing point, which has to move with the first one to keep the figure
  // closed.
  expect(flattenPath(outline!.segs)[0]!.pts).toHaveLength(5);
  expect([store.undoLabel, store.vertexSel]).toEqual(['Move Vertex', { path: 0, seg: 0 }]);
});

// A box turns about its centre, and a new size shifts that centre. The position must make up for
// it, or the other corners would swing away, in a turned shape as in a turned group.
test.each([
  ['turned', [2, 6]],
  ['inner', [6, 6]],
] as const)('the other corners stay where they are: %s', (id, center) => {
  store.select([id]);
  const [first, ...others] = corners(id);
  dragHandle('vtx', [first as [number, number], [center[0] + 3, center[1] + 4]]);
  expect(corners(id)).toEqual([[center[0] + 3, center[1] + 4], ...others]);
});

test('the bend beside a corner moves along', () => {
  store.select(['curved']);
  // The last argument is the index of the handle, path * 10000 + segment; here segment 1 of path
  // 0.
  dragHandle(
    'vtx',
    [
      [7, 1],
      [7, 0],
    ],
    undefined,
    1,
  );
  const outline = shapeGeometry(store.doc, shapeOf('curved')).paths[0]!;
  const M = worldMatrix(store.docPage, shapeOf('curved'));
  const curve = outline.segs[2]!;
  // The first control point of the curve was at (7, 2) and goes up by 1 with its corner.
  expect([round(curve[1]! + M[4]), round(curve[2]! + M[5])]).toEqual([7, 1]);
});

test('Ctrl adds a corner: a twentieth from the end at least, and without a change to a curve', () => {
  store.select(['a']);
  // The side is 2 long, and a twentieth of it is 0.1: the click at 1.01 is pushed on to 1.1.
  click([1.01, 1], CTRL);
  expect(corners('a')[1]).toEqual([1.1, 1]);
  expect([store.undoLabel, store.vertexSel]).toEqual(['Add Vertex', { path: 0, seg: 1 }]);

  // The handle in the middle of a side is on the outline too.
  click([3, 2], CTRL, { handle: 'vmid', index: 3 });
  // The corner added before has shifted the segments, so the right side is now number 3.
  expect(corners('a')).toContainEqual([3, 2]);

  // So is what another shape covers.
  click([2, 3.02], CTRL, { sid: 'curved' });
  expect(corners('a')).toContainEqual([2, 3]);
  // The middle of the box is far from the outline: nothing is added, and the count stays at 4 + 3.
  click([2, 2], CTRL, { sid: 'curved' });
  expect(corners('a')).toHaveLength(7);

  store.select(['curved']);
  // Splitting a curve must keep its form, and an equal length stands for that. The first point is
  // added again to measure the closing side too.
  const length = () => {
    const { segs } = shapeGeometry(store.doc, shapeOf('curved')).paths[0]!;
    const { pts } = flattenPath(segs, 1e-4)[0]!;
    return polylineLength([...pts, pts[0]!]);
  };
  const before = length();
  // Beside the middle of the curve, which is at (6.375, 2.375).
  click([6.37, 2.37], CTRL);
  expect(corners('curved')).toHaveLength(4);
  expect(length()).toBeCloseTo(before, 3);
});

test('corners are deleted until two points are left', () => {
  expect(change('curved', 0, 'delete')).toBe(true);
  expect(corners('curved')).toEqual([
    [7, 1],
    [5, 3],
  ]);
  // A refused change leaves no undo step either.
  expect(change('curved', 1, 'delete')).toBe(false);
  expect([corners('curved').length, store.undoLabels()]).toEqual([2, ['delete']]);
});

test('segments become curves and lines, and bend by their middle', () => {
  store.select(['a']);
  // Making a curve of what is one already reports no change.
  expect([change('a', 1, 'curve'), change('a', 1, 'curve')]).toEqual([true, false]);
  const [top] = vertexList(store.doc, store.docPage, shapeOf('a')).flatMap(({ mid }) => mid ?? []);
  // A new curve sags from the straight side, whose middle was at (2, 1).
  expect([round(top!.x), round(top!.y)]).toEqual([2, 1.3]);
  expect([change('a', 1, 'line'), change('a', 1, 'line')]).toEqual([true, false]);
  dragHandle(
    'vmid',
    [
      [2, 1],
      [2, 0],
    ],
    undefined,
    1,
  );
  // The bent side peaks at y 0 and the bottom is at 3. The box holds the curve, not its control
  // points, which reach beyond it.
  expect(shapeOf('a').h).toBeCloseTo(3);
  expect([store.undoLabel, store.vertexSel]).toEqual(['Bend Segment', null]);
});

test('a hole has corners of its own', () => {
  const ring: Segments = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [3], [0, 0.5, 0.2], [1, 0.8, 0.2], [1, 0.8, 0.5], [3]];
  open(drawing({ a: box(2, 2, 2, 2, path(ring)) }));
  store.select(['a']);
  // Handle 5, though the hole's move is number 4 in `ring`: the outer figure does not end at its
  // start, so a closing line is put in before its close and shifts what follows.
  dragHandle(
    'vtx',
    [
      [2, 1.4],
      [1.8, 1.4],
    ],
    undefined,
    5,
  );
  expect(corners('a').slice(3)).toEqual([
    [1.8, 1.4],
    [2.6, 1.4],
    [2.6, 2],
  ]);
});

test('a line gets points, moves them and loses them; its ends are not among them', () => {
  store.select(['way']);
  click([3, 8], CTRL);
  expect(store.vertexSel).toEqual({ path: 0, seg: 1 });
  dragHandle(
    'vtx',
    [
      [3, 8],
      [3, 7],
    ],
    undefined,
    1,
  );
  expect(shapeOf('way').route).toEqual([
    { x: 1, y: 8 },
    { x: 3, y: 7 },
    { x: 5, y: 8 },
  ]);
  // The box follows the route, which now spans y 7 to 8.
  expect(shapeOf('way')).toMatchObject({ y: 7, h: 1 });
  // After the first deletion just the two ends are left, and these cannot go.
  expect([change('way', 1, 'delete'), change('way', 1, 'delete')]).toEqual([true, false]);
  expect(shapeOf('way').route).toHaveLength(2);
});

test('an outline read from a file keeps its change', () => {
  const rows = [
    { t: 'RelMoveTo', ix: 1, v: { X: 0, Y: 0 } },
    { t: 'RelLineTo', ix: 2, v: { X: 1, Y: 0 } },
    { t: 'RelLineTo', ix: 3, v: { X: 1, Y: 1 } },
    { t: 'RelLineTo', ix: 4, v: { X: 0, Y: 0 } },
  ];
  // The triangle of the rows with y counted the other way: the row (1, 1) is the point (1, 0)
  // here. The last line ends at the start, so it adds no fourth corner.
  const segs: Segments = [[0, 0, 1], [1, 1, 1], [1, 1, 0], [1, 0, 1], [3]];
  open(drawing({ a: box(2, 2, 2, 2, { ...path(segs), vgeom: [{ n: 1, rows }] }) }));
  store.select(['a']);
  dragHandle(
    'vtx',
    [
      [3, 3],
      [4, 3],
    ],
    undefined,
    1,
  );
  expect(corners('a')).toEqual([
    [1, 3],
    [4, 3],
    [3, 1],
  ]);
  // The rows must go, as they still describe the outline before the drag.
  expect(shapeOf('a').vgeom).toBeUndefined();
});

// A member of a group can be edited, the group itself cannot. Of the lines, the free straight one
// can, but not the arc or the connector glued to shapes.
test.each([
  ['a', true],
  ['inner', true],
  ['pair', false],
  ['way', true],
  ['bent', false],
  ['link', false],
])('%s can be edited: %s', (id, expected) => {
  store.select([id]);
  expect(editPointsTarget()?.id === id).toBe(expected);
});

test('with the pencil a press on the shape moves it, and beside it draws', () => {
  store.set('editPoints', false);
  store.select(['a']);
  store.setTool('pencil');
  drag([
    [2, 2],
    [2.5, 2],
  ]);
  expect([store.undoLabel, shapeOf('a').x]).toEqual(['Move', 2.5]);
  drag([
    [8, 7],
    [8.5, 7.8],
  ]);
  expect(store.undoLabel).toBe('Line');
});

/** Where connectors may end at a shape, and where its text stands, on the page. */
const belongings = (id: string) => {
  // Text is in inches from the corner of the box, connection points are fractions of it. Adding
  // just the shift of the matrix is enough, as these shapes are not turned.
  const { text, cxn } = shapeGeometry(store.doc, shapeOf(id));
  const [, , , , x, y] = worldMatrix(store.docPage, shapeOf(id));
  const points = cxn.map(point => [point.x * shapeOf(id).w + x, point.y * shapeOf(id).h + y]);
  return [[text.l + x, text.t + y, text.r + x, text.b + y], ...points].map(numbers => numbers.map(round));
};

test.each(['flowChartDecision', 'can', 'rtTriangle', 'moon', 'star5', 'ellipse'])(
  'a new point changes neither the connection points nor the place of the text: %s',
  p => {
    open(drawing({ a: box(4, 4, 2, 1.5, { geom: { t: 'preset', p } }) }));
    store.select(['a']);
    const before = belongings('a');
    // The first segment with a middle handle will do; a point there leaves the outline's form and
    // box alone.
    const { mid } = vertexList(store.doc, store.docPage, shapeOf('a')).find(vertex => vertex.mid)!;
    click([mid!.x, mid!.y], CTRL);
    expect(store.undoLabel).toBe('Add Vertex');
    expect(belongings('a')).toEqual(before);
  },
);

test('a connector goes with the corner that it ends at, and lines with the fill that they border', () => {
  const can = { geom: { t: 'preset', p: 'can' } } as const;
  open(
    drawing({
      a: box(2, 2, 2, 2, { geom: { t: 'preset', p: 'diamond' } }),
      b: box(8, 6, 2, 2, can),
      link: line({ shape: 'a', point: 3 }, { shape: 'b', point: 1 }),
    }),
  );
  store.select(['a']);
  const end = () => [shapeOf('link').begin!.x, shapeOf('link').begin!.y].map(round);
  expect(end()).toEqual([3, 2]);
  // The handle is looked up by place, as the right corner of the diamond has x 3 to itself.
  const at = corners('a').findIndex(([x]) => x === 3);
  dragHandle('vtx', [[3, 2], [4, 2.5]], undefined, at); // biome-ignore format: a way
  expect(end()).toEqual([4, 2.5]);

  store.select(['b']);
  // Several paths of the can share this corner, each with a vertex of its own, so the count is
  // above 1. Dragging one must take the others along, leaving none behind.
  const lowest = () =>
    vertexList(store.doc, store.docPage, shapeOf('b')).filter(({ p }) => round(p.x) === 7 && p.y > 6).length;
  const drawn = lowest();
  const { p, path, seg } = vertexList(store.doc, store.docPage, shapeOf('b')).findLast(
    vertex => round(vertex.p.x) === 7 && vertex.p.y > 6,
  )!;
  dragHandle('vtx', [[p.x, p.y], [6, 8]], undefined, path * 10000 + seg); // biome-ignore format: a way
  expect([drawn > 1, lowest()]).toEqual([true, 0]);
});
