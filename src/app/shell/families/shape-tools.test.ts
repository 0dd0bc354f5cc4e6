/*
 * Checks the commands that copy, contain, style, reverse, measure and refit shapes, mostly by
 * running them on a small drawing in the shared store and comparing the resulting geometry. The
 * index import registers the commands, and they work on the selection, so a test sets the document
 * first, then selects, then runs. Boxes are given by their centre and size, while bounds() gives
 * the left and top edge, which is why the numbers of the two differ.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, visualBounds } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Container, Shape } from '../../core/types/index.ts';
import { enabled, run } from '../../ui/commands.ts';
import { areaText, measureShape } from './measure.ts';
import { wayOffBreak } from './page-breaks.ts';
import './index.ts';

const shape = (id: string): Shape => store.docPage.shapes[id]!;
const bounds = (id: string) => shapeBounds(store.docPage, shape(id));

/**
 * Wraps each value of a rectangle or point in a closeTo matcher, as turning and scaling leave
 * rounding errors. The fields must all be numbers.
 */
const close = (rect: object) =>
  Object.fromEntries(Object.entries(rect).map(([key, value]) => [key, expect.closeTo(value as number)]));

describe('copies', () => {
  beforeEach(() => {
    store.setDoc(drawing({ a: box(2, 2, 1, 1), b: box(4, 2, 1, 1) }));
    store.select(['a']);
  });

  // With between, dx and dy are gaps added to the size: steps of 1.5 and 2 put the last copy at 2
  // + 2 × 1.5 = 5 and 2 + 2 = 4. Without it they are the whole step, so the next copy stands at
  // 2.5 and overlaps.
  test('fill an array, with gaps or with steps', () => {
    run('arrayShapes', { rows: 2, cols: 3, dx: 0.5, dy: 1, between: true });
    expect(store.sel).toHaveLength(6);
    expect(shape(store.sel.at(-1)!)).toMatchObject({ x: 5, y: 4 });
    store.undo();
    run('arrayShapes', { rows: 1, cols: 2, dx: 0.5, dy: 1 });
    expect(shape(store.sel[1]!).x).toBe(2.5);
  });

  // Of 1000 copies 500 are made; with a and b that is 502 shapes. The selected one stands 500
  // steps of 2 below the start at 2, hence 1002.
  test('are made at a distance, 500 at most', () => {
    run('moveShapes', { dx: 1, dy: 0 });
    expect(shape('a').x).toBe(3);
    run('moveShapes', { dx: 0, dy: 2, copies: 1000 });
    expect(Object.keys(store.docPage.shapes)).toHaveLength(502);
    expect(shape(store.sel[0]!).y).toBe(1002);
  });
});

describe('containers', () => {
  // Membership is kept on both sides: the container lists its members, and each member names the
  // container in memberOf. Drawings made here have to set both.
  const cont = (more: Partial<Container> = {}): Container => ({ kind: 'container', members: ['a', 'b'], ...more });
  const open = (more?: Partial<Container>) => {
    store.setDoc(
      drawing({
        box: box(5, 4, 8, 6, { cont: cont(more) }),
        a: box(3, 3, 1, 1, { memberOf: 'box' }),
        b: box(5, 4, 1, 1, { memberOf: 'box' }),
      }),
    );
  };

  // The members span 2.5 to 5.5 across and 2.5 to 4.5 down. The margin of 0.5 makes that 4 by 3,
  // and the heading on top adds another 0.3 above, hence y 1.7 and h 3.3.
  test('shrink to what they hold', () => {
    open({ margin: 0.5 });
    store.select(['box']);
    run('fitToContents');
    expect(bounds('box')).toEqual(close({ x: 2, y: 1.7, w: 4, h: 3.3 }));
    run('containerHeading', 'left');
    expect(shape('box')).toMatchObject({
      cont: { heading: 'left', headingSize: 0.4 },
      style: { block: { direction: 'vertical' } },
    });
  });

  // Within the group the members cover 3 by 2, or 4 by 3 with the margin. The box is turned by 90
  // degrees, so its own width is the 3 and its height the 4. The group begins at 2, 1 on the page,
  // which brings the corner from 2, 1.5 to 4, 2.5.
  test('do so within their own sides when they are turned or lie in a group', () => {
    store.setDoc(
      drawing({
        box: box(4, 4, 6, 6, { cont: cont({ heading: 'none', margin: 0.5 }), angle: 90, locX: 0 }),
        a: box(3, 3, 1, 2, { memberOf: 'box' }),
        b: box(5, 3, 1, 2, { memberOf: 'box' }),
        g: group(6, 5, 8, 8, ['box', 'a', 'b']),
      }),
    );
    store.select(['box']);
    run('fitToContents');
    expect(shape('box')).toMatchObject({ w: expect.closeTo(3), h: expect.closeTo(4) });
    expect(bounds('box')).toEqual(close({ x: 4, y: 2.5, w: 4, h: 3 }));
  });

  test('let go of a member, which then stands beside them, unless they are locked', () => {
    open({ locked: true });
    store.select(['a']);
    run('removeFromContainer');
    expect(shape('a').memberOf).toBe('box');
    open();
    store.select(['a']);
    run('removeFromContainer');
    // The container ends at 9, and a member let go stands 0.25 to the right of it. Its memberOf
    // must be gone as a key, not just be undefined.
    expect([shape('box').cont!.members, 'memberOf' in shape('a'), bounds('a').x]).toEqual([['b'], false, 9.25]);
    expect(enabled('removeFromContainer')).toBe(false);
    open();
    store.select(['b', 'a']);
    run('removeFromContainer');
    // Both can stand at 9.25, as they are at different heights and only touch.
    expect([bounds('a').x, bounds('b').x]).toEqual([9.25, 9.25]);
    store.undo();
    // Raised by 1, b is level with a and would cover it there. It goes past a instead: 9.25 + 1 +
    // 0.25 = 10.5.
    store.exec('In a row', (_, page) => moveShapes(page, ['b'], 0, -1));
    run('removeFromContainer');
    expect([bounds('a').x, bounds('b').x]).toEqual([9.25, 10.5]);
  });

  test('give what they hold to the selection, but for what is hidden', () => {
    open();
    store.exec('Hide', (_, page) => {
      page.shapes.b!.hidden = true;
    });
    store.select(['box']);
    run('selectContents');
    expect(store.sel).toEqual(['a']);
  });

  // Only the frame goes: its members stay on the page, become the selection and lose their
  // memberOf.
  test('go without what they hold', () => {
    open();
    store.select(['box']);
    run('disbandContainer');
    expect([store.docPage.root, store.sel, 'memberOf' in shape('a')]).toEqual([['a', 'b'], ['a', 'b'], false]);
  });
});

describe('a named style', () => {
  test('takes the place of own formats in groups too', () => {
    const style = { fill: { type: 'solid', color: '#ff0000' }, char: { bold: true } } as const;
    const doc = drawing({ m: box(0.5, 0.5, 1, 1, { style, quick: { c: 1, s: 1 } }), g: group(2, 2, 1, 1, ['m']) });
    doc.styles = [{ id: 'st', name: 'Loud', includes: { fill: true }, style: {} }];
    store.setDoc(doc);
    store.select(['g']);
    // An id that no style has must leave the shape as it was, own formats included.
    run('applyStyle', { part: 'fill', id: 'unknown' });
    expect(shape('m')).not.toHaveProperty('styleRefs');
    run('applyStyle', { part: 'fill', id: 'st' });
    expect(shape('m')).toMatchObject({ styleRefs: { fill: 'st' }, style: { char: { bold: true } } });
    // The style includes only the fill, so the shape's own fill and its quick look give way, while
    // the bold text stays.
    expect([shape('m').style, 'quick' in shape('m')]).toEqual([{ char: { bold: true } }, false]);
    run('applyStyle', { part: 'fill', id: '' });
    expect(shape('m')).not.toHaveProperty('styleRefs');
  });
});

// The arrow stays at the begin, although the shape glued there is now another one. The texts at
// the ends go with their shapes: what stood at b moves to e.
test('a line runs the other way, with its arrows and glue; twice is as before', () => {
  store.setDoc(
    drawing({
      a: box(2, 2, 1, 1),
      b: box(6, 5, 1, 1),
      l: line('a', 'b', {
        style: { line: { beginArrow: 4 } },
        conn: { route: 'rightAngle', textPos: 0.25 },
        sol: { ends: { b: '1', eRole: 'payer' } },
      }),
      free: line([1, 6], [3, 7], { arc: 0.2 }),
    }),
  );
  const before = store.docPage;
  store.select(['l', 'free']);
  run('reverseEnds');
  expect(shape('l').conn).toMatchObject({ begin: { shape: 'b' }, end: { shape: 'a' }, textPos: 0.75 });
  expect(shape('l').style).toEqual({ line: { beginArrow: 4 } });
  expect(shape('l').sol).toEqual({ ends: { e: '1', bRole: 'payer' } });
  expect(shape('free')).toMatchObject({ begin: { x: 3, y: 7 }, end: { x: 1, y: 6 }, arc: -0.2 });
  run('reverseEnds');
  expect(store.docPage.shapes).toEqual(before.shapes);
});

// Sheets are 8.5 long. From 7.5 to 9.5 a shape is 1 over the break either way, and with 0.05 to
// spare it goes back by 1.05. From 8.3 going forward is shorter: 0.2 + 0.05. Touching the break
// isn't crossing it, and a shape longer than a sheet can't avoid one, so it stays.
test.each([
  ['crosses a break: the shorter way, back on a tie', 7.5, 2, -1.05],
  ['crosses a break near its beginning', 8.3, 2, 0.25],
  ['ends at a break', 6.5, 2, 0],
  ['is larger than a sheet', 1, 9, 0],
  ['lies on the last sheet', 17, 3, 0],
])('a shape that %s moves so far', (_, start, size, way) => {
  expect(wayOffBreak(start, size, 8.5, 17)).toBeCloseTo(way);
});

describe('measuring', () => {
  // The group adds up its members, 1 + 2 in area and 4 + 6 in perimeter, and isn't counted itself.
  // One unit on the page is 2 ft, so an area of 3 is multiplied by 2 twice and reads 12.
  test('adds up groups, leaves lines without an area, and uses the scale of the page', () => {
    const scale = { page: 1, drawing: 2, unit: 'ft' };
    store.setDoc(
      drawing(
        { a: box(0.5, 0.5, 1, 1), b: box(2, 0.5, 2, 1), g: group(4, 4, 3, 1, ['a', 'b']), l: line([0, 0], [3, 4]) },
        { scale },
      ),
    );
    const page = store.docPage;
    expect(measureShape(page, shape('g'))).toEqual({ ...close({ area: 3, perimeter: 10 }), count: 2 });
    expect(measureShape(page, shape('l'))).toEqual({ area: 0, perimeter: 5, count: 1 });
    expect([areaText(page, 3), areaText({ ...page, scale: undefined, units: 'in' }, 1 / 3)]).toEqual([
      '12 sq. ft',
      '0.333 sq. in',
    ]);
  });
});

test.each([
  ['rect', 2, 6],
  // Its shading and the edge of its top aren't its outline.
  ['can', 1.893, 5.593],
  ['frame', 0.6875, 11],
  ['flowChartPredefinedProcess', 2, 6],
])('%s measures what is filled, and the outline of that', (p, area, perimeter) => {
  store.setDoc(drawing({ a: box(2, 2, 2, 1, { geom: { t: 'preset', p } }) }));
  const measured = measureShape(store.docPage, shape('a'));
  expect([measured.area, measured.perimeter]).toEqual([expect.closeTo(area, 2), expect.closeTo(perimeter, 2)]);
});

describe('the alignment box', () => {
  const drawn = (id: string) => visualBounds(store.doc, store.docPage, shape(id));

  test('fits what a shape draws, and nothing moves', () => {
    // Path points are fractions of the box, so this triangle reaches half a width beyond the right
    // side and fills only the upper half. On a box of 2 by 2 it measures 2 by 1, the size expected
    // below.
    const half = polylineToSegs([{ x: 0.5, y: 0 }, { x: 1.5, y: 0 }, { x: 1, y: 0.5 }], true); // biome-ignore format: a triangle
    store.setDoc(
      drawing({
        a: box(4, 4, 2, 2, {
          angle: 30,
          flipX: true,
          geom: { t: 'path', paths: [{ segs: half }] },
          conns: [{ x: 1, y: 0.5 }],
        }),
      }),
    );
    store.select(['a']);
    // The connection point sits on the tip of the triangle. It is a fraction of the box too, so it
    // has to be worked out anew for the new box to stay in place on the page; the turn and the
    // flip would expose a shift in the wrong direction.
    const corner = () => connPoints(store.doc, store.docPage, shape('a'))[0]!.p;
    const [point, paths] = [corner(), measureShape(store.docPage, shape('a'))];
    run('updateAlignmentBox');
    expect(shape('a')).toMatchObject(close({ w: 2, h: 1 }));
    expect(corner()).toEqual(close(point));
    expect(measureShape(store.docPage, shape('a'))).toEqual(close(paths));
  });

  // The members span 0.5 to 3.5 and 0.5 to 2.5 inside the group, hence 3 by 2. Their own
  // coordinates count from the group's corner, so they must be shifted along with it to be drawn
  // where they were.
  test('of a group holds its members, where they are', () => {
    store.setDoc(drawing({ a: box(1, 1, 1, 1), b: box(3, 2, 1, 1), g: group(5, 4, 6, 5, ['a', 'b'], { angle: 90 }) }));
    store.select(['g']);
    const before = [drawn('a'), drawn('b')];
    run('updateAlignmentBox');
    expect(shape('g')).toMatchObject(close({ w: 3, h: 2 }));
    expect([drawn('a'), drawn('b')]).toEqual(before.map(close));
  });
});
