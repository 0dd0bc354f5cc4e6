/*
 * Tests the road commands, the snapping of road ends and the placing of street names through the
 * store and the registered hooks. Importing the index registers all of these, and a fresh drawing
 * before each test keeps edits apart. The tests of names replace that drawing by their own and
 * then make an edit, since names are placed when an edit is recalculated.
 */
import { beforeEach, expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { endSnapHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { planLabel } from '../../render/plan/plan-label.ts';
import { enabled, run } from '../../ui/commands.ts';
import './index.ts';

const road = { sol: { road: { kind: 'road' as const, t: 0.3 } } };
const shape = (id: string) => store.docPage.shapes[id]!;

beforeEach(() => {
  store.setDoc(
    drawing({
      a: box(1, 4),
      b: box(5, 4),
      glued: line('a', 'b', { style: { line: { endArrow: 4 } } }),
      main: line([1, 1], [3, 1], road),
      far: line([8, 0], [8, 4], road),
      bent: line([4, 1], [6, 1], {
        ...road,
        route: [
          { x: 4, y: 1 },
          { x: 5, y: 2 },
          { x: 6, y: 1 },
        ],
      }),
    }),
  );
});

// The rows build on each other: after '1 in' the width is 1, and 25, 0 and 'far' are refused, so
// it stays 1.
test('a width is a name, a number or a length, and none that makes no sense', () => {
  store.select(['main']);
  for (const [width, t] of [
    ['wide', 0.45],
    [0.2, 0.2],
    ['1 in', 1],
    [25, 1],
    [0, 1],
    ['far', 1],
  ]) {
    run('roadWidth', width);
    expect(shape('main').sol!.road!.t, String(width)).toBe(t);
  }
});

// The box is selected too but is no road line. The straight road is 2 inches long and gets an arc
// of 0.4, while the one with a bend changes its route instead.
test('roads are bent and straightened together', () => {
  store.select(['main', 'bent', 'a']);
  run('roadCurve');
  expect([shape('main').arc, shape('bent').conn!.route]).toEqual([0.4, 'curved']);
  run('roadCurve');
  expect([shape('main').arc, shape('bent').conn!.route]).toEqual([undefined, 'straight']);
  expect(store.undoLabels()).toEqual(['Straighten Road', 'Curve Road']);
});

// The line that is a road already isn't converted again, hence the count of 1. Its arrow is
// deleted but the emptied `line` style stays.
test('a connector becomes a road that nothing holds', () => {
  store.select(['glued', 'main']);
  run('convertToRoads', 'street');
  const { conn, sol, style } = shape('glued');
  expect([sol, style]).toEqual([{ road: { kind: 'street', t: 0.18 } }, { line: {} }]);
  expect(conn).toMatchObject({ dynamic: false, route: 'straight' });
  expect([conn!.begin, conn!.end, store.toast?.text]).toEqual([undefined, undefined, 'Made 1 road.']);
  expect(enabled('convertToRoads')).toBe(false);
});

test('the end of a road goes to an end of another, else onto its middle line', () => {
  const snapped = (x: number, y: number) => {
    for (const hook of endSnapHooks) {
      const p = hook(store.doc, store.docPage, shape('main'), 'end', { x, y });
      if (p) return [p.x, p.y];
    }
    return undefined;
  };
  // About 0.09 inches from the first point of the bent road, whose end wins over its centre line.
  expect(snapped(4.05, 1.08)).toEqual([4, 1]);
  // The first leg of the bent road runs along y = x - 3, and (4.5, 1.5) is the nearest point on
  // it. A level road would meet it at (4, 1), too far away to be taken.
  expect(snapped(4.55, 1.45)).toEqual([expect.closeTo(4.5), expect.closeTo(1.5)]);
  // A little more, and the road is level.
  expect(snapped(8.05, 1.06)).toEqual([8, 1]);
  expect(snapped(3, 3)).toBeUndefined();
  // Hidden roads don't take part, so the same point finds nothing now.
  store.exec('Hide', (_, page) => {
    page.shapes.bent!.hidden = true;
  });
  expect(snapped(4.05, 1.08)).toBeUndefined();
});

test('a road holds on to a roundabout wherever it meets the ring', () => {
  store.exec('Add', (_, page) => {
    page.shapes.a!.sol = { road: { kind: 'roundabout', t: 0.2 } };
    Object.assign(page.shapes.a!, { w: 2, h: 2 });
  });
  // The point lies to the upper right of the middle, so the fraction of the box must be large in x
  // and small in y.
  const found = [...endSnapHooks].map(hook => hook(store.doc, store.docPage, shape('main'), 'end', { x: 1.6, y: 3.4 }));
  const { glue } = found.find(Boolean)!;
  expect([glue!.shape, glue!.rel!.x > 0.7, glue!.rel!.y < 0.3]).toEqual(['a', true, true]);
});

test('the name of a street stands where no other one crosses, as near to its middle as can be', () => {
  const across = (x: number) => line([x, 1], [x, 5], road);
  const street = (y: number, name: string) => line([1, y], [7, y], { ...road, text: textOf(name) });
  store.setDoc(drawing({ first: across(4), main: street(2, 'Lindenallee'), short: street(4, 'Weg') }));
  // Moves the crossing road in an edit of its own, which makes the hook place the names again.
  const put = (x: number) => store.exec('Move', (_, page) => void Object.assign(page.shapes.first!, moved(x)));
  const moved = (x: number) => {
    const [begin, end] = [
      { x, y: 1 },
      { x, y: 5 },
    ];
    return { x, begin, end, route: [begin, end] };
  };
  const gap = (id: string, x: number) => Math.abs(planLabel(shape(id))!.x - x);
  put(4.05);
  // Half the width of the crossing road is 0.15, and the name needs more than 0.3 beyond that. The
  // shorter name has less to clear and stays nearer.
  expect(gap('main', 4.05)).toBeGreaterThan(0.15 + 0.3);
  expect(gap('short', 4.05)).toBeLessThan(gap('main', 4.05));
  put(2);
  // Once the crossing is away from the middle, the name returns there and `nameAt` is gone, so the
  // road data equal the original ones.
  expect([shape('main').sol!.road, planLabel(shape('main'))!.x]).toEqual([road.sol.road, 4]);
});

test('the name of a street stands between two crossings that leave just enough room for it', () => {
  const across = (x: number) => line([x, 1], [x, 5], road);
  const main = line([1, 2], [7, 2], { ...road, text: textOf('Lindenallee') });
  store.setDoc(drawing({ left: across(3.3), right: across(4.7), main }));
  // The name takes 0.92 of the 1.05 inches between them.
  store.exec('Widen', (_, page) => {
    for (const id of ['left', 'right']) page.shapes[id]!.sol!.road!.t = 0.35;
  });
  // The edges leave 4.7 - 3.3 - 0.35 = 1.05 inches. A name of 0.92 in the middle has 0.065 on both
  // sides, more than the 0.04 it needs.
  expect(planLabel(shape('main'))!.x).toBe(4);
});
