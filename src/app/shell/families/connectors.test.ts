/*
 * Runs commands by name against a small page held in the shared store and checks what they leave
 * in its shapes, layout, toasts and undo labels. The page is set anew before each test, and some
 * tests replace it with a drawing of their own. Within a test the commands build on each other, so
 * the order of the runs matters. Importing the index files for their effects alone makes the
 * commands and masters known before the first run.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { centerOf } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';
import '../../library/stencils/index.ts';

const shape = (id: string): Shape => store.docPage.shapes[id]!;
const routes = () => ['l', 'm'].map(id => shape(id).conn!.route);
const centre = (id: string) => centerOf(shapeBounds(store.docPage, shape(id)));

beforeEach(() => {
  store.setDoc(
    drawing({
      a: box(2, 2, 1, 1),
      b: box(6, 2, 1, 1),
      c: box(6, 6, 1, 1),
      l: line('a', 'b'),
      m: line('b', 'c'),
      free: line([2, 4], [3, 4]),
    }),
  );
});

describe('connectors', () => {
  // Selecting only the box `a` counts as no line selected, so both connectors and the page's own
  // style change. With `m` selected the page's style stays `curved`.
  test('take a style, all of the page when none is selected', () => {
    store.select(['a']);
    run('routeStyle', 'curved');
    expect([routes(), store.docPage.layout.routeStyle]).toEqual([['curved', 'curved'], 'curved']);
    store.select(['m']);
    run('routeStyle', 'straight');
    expect([routes(), store.docPage.layout.routeStyle]).toEqual([['curved', 'straight'], 'curved']);
  });

  test('that are selected alone let the whole page be laid out', () => {
    store.select(['l', 'm']);
    run('relayout', 'flow-lr');
    // One distinct y among the three centres means that they stand in a single row.
    expect(new Set(['a', 'b', 'c'].map(id => centre(id).y)).size).toBe(1);
  });

  test('are laid out on a page of a fixed size, or the user is told', () => {
    // At 8.5 by 4 the page has room for the three boxes in a row but not in a column, and `c`
    // starts below 4.
    store.exec('Size', (_, page) => void Object.assign(page, { autoSize: false, w: 8.5, h: 4 }));
    run('relayout', 'flow-lr');
    const boxes = () => ['a', 'b', 'c'].map(id => shapeBounds(store.docPage, shape(id)));
    expect(boxes().every(({ x, y, w, h }) => x >= 0 && y >= 0 && x + w <= 8.5 && y + h <= 4)).toBe(true);
    expect(store.toast).toBeFalsy();
    run('relayout', 'flow-tb');
    expect(store.toast?.text).toContain("doesn't fit");
  });

  test('find their way again when bends were set by hand', () => {
    // The route from before the bend is what the reset has to bring back.
    const route = shape('m').route!;
    store.exec('Bend', (_, page) => {
      const bends = [{ x: 9, y: 4 }];
      const held = { begin: { shape: 'b', point: 2 }, end: { shape: 'c', point: 0 } };
      Object.assign(page.shapes.m!.conn!, held, { manual: bends });
      page.shapes.m!.route = [route[0]!, ...bends, route.at(-1)!];
    });
    // A selection without lines gives `rerouteAll` nothing to do, so the bend set by hand must
    // outlast it.
    store.select(['a']);
    run('rerouteAll');
    expect(shape('m').conn!.manual).toBeDefined();
    store.select(['m']);
    run('resetConnector');
    expect([shape('m').route, 'manual' in shape('m').conn!]).toEqual([route, false]);
  });

  test('become another kind of connector with its look', () => {
    store.select(['l']);
    run('setConnectorMaster', 'conn.dynamic');
    expect([shape('l').master, store.tool, store.connectorMaster]).toEqual([
      'conn.dynamic',
      'connector',
      'conn.dynamic',
    ]);
    // The path is an array because a plain string would be split at the dot into two nested keys.
    expect(store.doc.masters).toHaveProperty(['conn.dynamic']);
  });

  test('jump again where jumps were off when they get another look', () => {
    run('toggleLineJumps');
    expect(store.docPage.layout.jumpOn).toBe('none');
    run('jumpStyle', 'gap');
    expect(store.docPage.layout).toMatchObject({ jumpStyle: 'gap', jumpOn: 'last' });
  });
});

describe('the arrangement', () => {
  test('turns about its middle, with lines that hold on to nothing; one selected shape is no arrangement', () => {
    store.select(['a']);
    run('rotateDiagram');
    // The centres span 2 to 6 both ways, so the middle is (4, 4). There `a` goes from (-2, -2) off
    // the middle to (-2, 2), which is (2, 6).
    expect(centre('a')).toEqual({ x: expect.closeTo(2), y: expect.closeTo(6) });
    expect(centre('b')).toEqual({ x: expect.closeTo(2), y: expect.closeTo(2) });
    expect(shape('b').angle ?? 0).toBe(0);
    expect(shape('free')).toMatchObject({ begin: { x: expect.closeTo(4), y: expect.closeTo(6) } });
    run('rotateDiagram', -90);
    expect(centre('c')).toEqual({ x: expect.closeTo(6), y: expect.closeTo(6) });
  });

  test('is covered by the page that it grows beyond, in the same step', () => {
    store.setDoc(drawing({ a: box(1, 1, 1, 1), b: box(10, 1, 1, 1), l: line('a', 'b') }));
    const { h } = store.docPage;
    run('rotateDiagram', -90);
    // Turned about (5.5, 1), the centres would come to y = -3.5 and 5.5, beyond the page's edge at
    // 0.
    expect(store.docPage.h).toBe(2 * h);
    expect(store.undoLabels()).toEqual(['Rotate Diagram']);
  });

  test('is mirrored, and only that of several selected shapes', () => {
    store.select(['a', 'b']);
    run('flipDiagram', true);
    expect([centre('a').x, centre('b').x, centre('c').x]).toEqual([expect.closeTo(6), expect.closeTo(2), 6]);
    store.select([]);
    run('flipDiagram', 'v');
    expect([centre('a').y, centre('c').y]).toEqual([expect.closeTo(6), expect.closeTo(2)]);
  });

  test('takes lanes and lists along as they are', () => {
    store.setDoc(
      drawing({
        list: box(3, 3, 3, 3, { cont: { kind: 'list', members: ['one', 'two'], autoResize: 'none' } }),
        one: box(2.2, 3, 1, 1, { memberOf: 'list' }),
        two: box(3.8, 3, 1, 1, { memberOf: 'list' }),
        beside: box(8, 3, 1, 1),
      }),
    );
    // Offsets from the list's centre are -0.8 and 0.8. Mirroring the members one by one would swap
    // them.
    const inList = () => ['one', 'two'].map(id => centre(id).x - centre('list').x);
    const [before, { x }] = [inList(), centre('list')];
    run('flipDiagram', true);
    expect(centre('list').x).toBeGreaterThan(x + 1);
    expect(inList()).toEqual(before.map(by => expect.closeTo(by)));
  });
});
