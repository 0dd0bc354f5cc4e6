/*
 * Drives drags of selection handles on the canvas and checks what they leave in the document. The
 * usual path is to open a small drawing, select by id, and send page points through the mouse
 * helpers, which press, move and release as a user would. The results are read back from the
 * shared store: shapes, undo labels and selection. Tests of live feedback read the overlay
 * instead, before any release. As store and overlay are shared, a test opens its own drawing first
 * and selects after that, since opening starts with nothing selected. The table for control
 * formulas calls its function directly.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { placeBasic } from '../../core/masters/place.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Segments, Shape } from '../../core/types/index.ts';
import '../../generators/index.ts';
import { overlay } from '../gesture/feedback.ts';
import { shapeSegments } from '../snap/edges.ts';
import { controlFormula } from './control-formula.ts';
import { ALT, box as boxOf, CTRL, dragHandle, move, NO_KEYS, open, press, SHIFT } from './testing/mouse.ts';

/**
 * Reads the page anew at each call, so an assertion after a drag doesn't look at shapes fetched
 * before it.
 */
const shapes = () => store.docPage.shapes;
/**
 * Taken while the module loads, before the hook below turns snapping off, so that tests about
 * snapping and glue can put these settings back.
 */
const allViews = store.view;

beforeEach(() => {
  // Without snapping a handle lands exactly on the given point, which the plain numbers in the
  // tables rely on. Building on the saved settings also undoes what an earlier test has set.
  store.set('view', { ...allViews, snap: false });
});

/**
 * The box has its centre at (4, 4) and spans 3 to 5 across and 3.5 to 4.5 down, so its right
 * bottom corner is at (5, 4.5). The drags below start from these places.
 */
const one = (more: Partial<Shape> = {}) => {
  open(drawing({ a: box(4, 4, 2, 1, more) }));
  store.select(['a']);
};

describe('resizing', () => {
  // The last column is centre x, centre y, width and height. In the first row the corner goes 2 to
  // the right, so the width doubles to 4 and the height follows to 2, though the pointer went down
  // by just 0.1. The opposite corner (3, 3.5) stays, which puts the centre at (5, 4.5). For the
  // side that must not vanish, the bottom stays at 4.5 and a height of 0.02 remains, hence 4.49.
  test.each([
    ['a corner keeps the proportions', 'se', [5, 4.5], [7, 4.6], NO_KEYS, {}, [5, 4.5, 4, 2]],
    ['but not with Ctrl', 'se', [5, 4.5], [6, 5.5], CTRL, {}, [4.5, 4.5, 3, 2]],
    ['a side changes one size', 'w', [3, 4], [2, 4], NO_KEYS, {}, [3.5, 4, 3, 1]],
    ['with Shift the other one too, about the middle', 'e', [5, 4], [7, 4], SHIFT, {}, [5, 4, 4, 2]],
    ['no side vanishes', 'n', [4, 3.5], [4, 6], NO_KEYS, {}, [4, 4.49, 2, 0.02]],
    ['a locked size stays', 'se', [5, 4.5], [6, 5.5], NO_KEYS, { prot: { width: true } }, [4, 4.5, 2, 2]],
    ['a shape of fixed size stays', 'se', [5, 4.5], [6, 5.5], NO_KEYS, { beh: { noResize: true } }, [4, 4, 2, 1]],
    ['a guarded size too, and its place', 'e', [5, 4], [6, 4], NO_KEYS, { fx: { Width: 'GUARD(2 in)' } }, [4, 4, 2, 1]],
    [
      'a guarded size follows the other one',
      'se',
      [5, 4.5],
      [7, 4.6],
      NO_KEYS,
      { fx: { Height: 'GUARD(Width/2)' } },
      [5, 4, 4, 2],
    ],
    ['a mirrored shape keeps its far side', 'e', [3, 4], [2, 4], NO_KEYS, { flipX: true }, [3.5, 4, 3, 1]],
    ['a turned shape grows along its own axes', 'e', [4, 3], [4, 2], NO_KEYS, { angle: 90 }, [4, 3.5, 3, 1]],
  ] as const)('%s', (_, handle, from, to, keys, more, after) => {
    one(more);
    dragHandle(handle, [from, to], keys);
    expect(boxOf('a')).toEqual(after);
  });

  test('several shapes grow about the far corner, and glued lines follow', () => {
    open(drawing({ a: box(1, 1, 1, 1), b: box(3, 1, 1, 1), l: line('a', 'b'), free: line([1, 3], [3, 3]) }));
    store.select(['a', 'b', 'l', 'free']);
    dragHandle('e', [
      [3.5, 1],
      [6.5, 1],
    ]);
    // The two boxes span 0.5 to 3.5, and the drag makes these 3 inches 6, a factor of 2 about x =
    // 0.5. The centre of b goes from 3 to 0.5 + 2.5 * 2 = 5.5, as does the end of the free line.
    // The glued line runs between the new sides, from 2.5 to 4.5.
    expect([boxOf('a'), boxOf('b')]).toEqual([
      [1.5, 1, 2, 1],
      [5.5, 1, 2, 1],
    ]);
    expect(shapes().free!.end).toEqual({ x: 5.5, y: 3 });
    expect(shapes().l!.route).toEqual([
      { x: 2.5, y: 1 },
      { x: 4.5, y: 1 },
    ]);
    // However many shapes change, the drag is a single step to undo.
    expect(store.undoLabels()).toEqual(['Resize']);
  });

  test('among several shapes, one of fixed height does not get under the one above it', () => {
    open(drawing({ title: box(3, 0.5, 4, 1), chart: box(3, 4, 4, 4, { prot: { height: true } }) }));
    store.select(['title', 'chart']);
    dragHandle('se', [
      [5, 6],
      [3, 3],
    ]);
    // Everything halves about (1, 0). The chart's top goes from 2 to 1 and its height stays 4, so
    // its centre is at 3. Halving the centre instead would give 2 and a top at 0, under the title.
    expect([boxOf('title'), boxOf('chart')]).toEqual([
      [2, 0.25, 2, 0.5],
      [2, 3, 2, 4],
    ]);
  });
});

describe('turning', () => {
  /** The page point at an angle around the shape, counter-clockwise from the right. */
  const at = (degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    // The sine is subtracted because y grows down the page.
    return [4 + 3 * Math.cos(angle), 4 - 3 * Math.sin(angle)] as const;
  };

  // A right angle catches the pointer from 2 degrees away but not from 3. Shift gives steps of 15:
  // 82 / 15 is 5.47 and rounds to 75, while 83 / 15 is 5.53 and rounds to 90.
  test.each([
    [30, NO_KEYS, 30],
    [88, NO_KEYS, 90],
    [87, NO_KEYS, 87],
    [82, SHIFT, 75],
    [83, SHIFT, 90],
    [-45, NO_KEYS, 315],
  ])('by %i degrees with %o gives %i', (by, keys, angle) => {
    one();
    dragHandle('rotate', [at(90), at(90 + by)], keys);
    // The stored angle may be negative, so it is brought into 0 to 360 before the comparison.
    expect((shapes().a!.angle! + 360) % 360).toBeCloseTo(angle);
    expect(boxOf('a').slice(0, 2)).toEqual([4, 4]);
  });

  // The same turn by -106 degrees reads differently: a box counts on from 0 to 360 and shows 254,
  // a line keeps the sign.
  test.each([
    ['a', 254],
    ['l', -106],
  ])('shows the angle that %s has elsewhere', (id, shown) => {
    open(drawing({ a: box(4, 4, 2, 1), l: line([3, 4], [5, 4]) }));
    store.select([id]);
    // There is no release, because the angle is shown while the drag is under way.
    press(at(90), NO_KEYS, { handle: 'rotate' });
    move(at(90 - 106));
    expect(overlay.angle).toBeCloseTo(shown);
  });
});

describe('the end of a line', () => {
  const scene = (more: Partial<Shape> = {}) => {
    // Turns snapping on again, which the hook above has switched off.
    store.set('view', allViews);
    open(drawing({ a: box(5, 5, 2, 2), l: line([1, 1], [3, 1], more) }));
    store.select(['l']);
  };

  // The left side of the box has its connection point 1 at (4, 5), close to the first target. With
  // Shift the line keeps its length of 4.005 but lies level, so it ends near x = 5.005.
  test.each([
    ['glues to a connection point', [4.05, 5.03], NO_KEYS, { shape: 'a', point: 1 }, { x: 4, y: 5 }],
    ['lies free on a shape', [4.5, 4.6], NO_KEYS, undefined, { x: 4.5, y: 4.5 }],
    ['stays free with Alt', [4.05, 5.03], ALT, undefined, { x: 4.05, y: 5.03 }],
    ['turns in steps with Shift', [5, 1.2], SHIFT, undefined, { x: 5.01, y: 1 }],
  ] as const)('%s', (_, to, keys, glue, end) => {
    scene();
    dragHandle('end', [[3, 1], to], keys);
    const { conn, end: placed } = shapes().l!;
    expect(conn!.end).toEqual(glue);
    if (end) for (const axis of ['x', 'y'] as const) expect(placed![axis]).toBeCloseTo(end[axis], 1);
    // The label is the same whether or not the end found something to glue to.
    expect(store.undoLabels()).toEqual(['Glue']);
  });

  test('measures from the corners of a part when it is a dimension, as do the points between', () => {
    const paths = [{ segs: [[0, 0, 0], [1, 0.41, 0], [1, 0.41, 0.27], [1, 1, 1], [1, 0, 1], [3]] as Segments }];
    const dim = (kind: 'baseline' | 'vertical') => ({ sol: { dim: { kind, marks: [0.9] } } });
    store.set('view', allViews);
    const part = box(5, 5, 4, 4, { geom: { t: 'path', paths } });
    open(drawing({ part, l: line([3, 3], [3, 1], dim('vertical')), base: line([3, 3], [7, 3], dim('baseline')) }));
    store.select(['l']);
    dragHandle('end', [
      [3, 1],
      [4.67, 4.05],
    ]);
    const { end } = shapes().l!;
    // The part spans 3 to 7 both ways, so its inner corner at the fractions 0.41 and 0.27 lies at
    // 3 + 1.64 and 3 + 1.08. The end goes there and not to the pointer.
    expect([end!.x, end!.y]).toEqual([expect.closeTo(4.64), expect.closeTo(4.08)]);
    store.select(['base']);
    const drag = [
      [6.6, 2.5],
      [4.67, 2.5],
    ] as const;
    dragHandle('dim', drag, NO_KEYS, 1);
    // Marks are fractions along the baseline. The corner at 4.64 gives 1.64 / 4 = 0.41, where the
    // bare pointer would give about 0.418.
    expect(shapes().base!.sol!.dim!.marks).toEqual([0.41]);
  });

  test('goes to the grid as part of a baseline dimension, not to the marks at the border of the sheet', () => {
    store.set('view', allViews);
    const border = box(5, 4, 11.7, 8.3, { geom: { t: 'gen', g: 'titleBlockSheet', p: { size: 'A4' } } });
    const base = line([3, 3], [7, 3], { sol: { dim: { kind: 'baseline', marks: [0.9] } } });
    open(drawing({ border, base }));
    const ends = shapeSegments(store.doc, store.docPage, shapes().border!).map(({ a }) => a.x);
    // Aims 0.03 beside a mark of the border, near enough that it could attract the pointer.
    const drag = [
      [6.6, 2.5],
      [ends.find(x => x > 5.2 && x < 6.5)! + 0.03, 2.5],
    ] as const;
    // Repeats one drag with and without the border. Equal marks show that the border had no
    // influence, whatever the grid makes of the place.
    const marks = [drawing({ border, base }), drawing({ base })].map(doc => {
      open(doc);
      store.select(['base']);
      dragHandle('dim', drag, NO_KEYS, 1);
      return shapes().base!.sol!.dim!.marks![0];
    });
    expect(marks[0]).toBe(marks[1]);
  });

  test('glues to a whole shape when it is a connector', () => {
    scene({ conn: { route: 'rightAngle', dynamic: true } });
    dragHandle('end', [
      [3, 1],
      [4.5, 4.6],
    ]);
    // The glue names no point, so the connector is free to choose a side. A plain line let go at
    // this place stays unglued.
    expect(shapes().l!.conn!.end).toEqual({ shape: 'a' });
  });

  test('leaves the other bends of a plain line where they are', () => {
    scene({
      route: [
        { x: 1, y: 1 },
        { x: 2, y: 2 },
        { x: 3, y: 1 },
      ],
    });
    dragHandle(
      'end',
      [
        [3, 1],
        [3, 3],
      ],
      ALT,
    );
    expect(shapes().l!.route).toEqual([
      { x: 1, y: 1 },
      { x: 2, y: 2 },
      { x: 3, y: 3 },
    ]);
  });

  test('does not move when it is protected', () => {
    scene({ prot: { end: true } });
    dragHandle('end', [
      [3, 1],
      [3, 3],
    ]);
    expect(store.undoLabels()).toEqual([]);
  });
});

test('an inner leg of a connector moves sideways and stays there', () => {
  open(drawing({ a: box(1, 1), b: box(5, 4), l: line({ shape: 'a', point: 3 }, { shape: 'b', point: 1 }) }));
  store.select(['l']);
  const route = shapes().l!.route!;
  expect(route).toHaveLength(4);
  dragHandle(
    'seg',
    [
      [route[1]!.x, 2],
      [2, 2.5],
    ],
    NO_KEYS,
    1,
  );
  // The middle leg is vertical, so it takes just the pointer's x of 2 and the y of 2.5 has no
  // effect.
  expect(shapes().l!.route!.slice(1, 3)).toEqual([
    { x: 2, y: 1 },
    { x: 2, y: 4 },
  ]);
  // The first leg starts at a connection point and can't move sideways, so this drag adds no step
  // to undo.
  dragHandle(
    'seg',
    [
      [1.6, 1],
      [1.6, 2],
    ],
    NO_KEYS,
    0,
  );
  expect(store.undoLabels()).toEqual(['Move Segment']);
  // An unrelated command must not route the connector afresh and lose the leg's place.
  store.exec('Rename', (_, page) => {
    page.shapes.l!.name = 'Renamed';
  });
  expect(shapes().l!.route![1]!.x).toBe(2);
});

test('so does that of one that chose the sides of its shapes itself', () => {
  open(drawing({ a: box(1, 1), b: box(5, 1.5), l: line('a', 'b') }));
  store.select(['l']);
  // The routing chose where this leg lies, so the drag takes its start from the route.
  const { x } = shapes().l!.route![1]!;
  dragHandle(
    'seg',
    [
      [x, 1.25],
      [2, 1.25],
    ],
    NO_KEYS,
    1,
  );
  expect(shapes().l!.route).toEqual([
    { x: 1.5, y: 1 },
    { x: 2, y: 1 },
    { x: 2, y: 1.5 },
    { x: 4.5, y: 1.5 },
  ]);
});

test('a connector with such a leg finds other sides of its shapes again when one is moved elsewhere', () => {
  open(drawing({ a: box(1, 1), b: box(5, 1.5), l: line('a', 'b') }));
  store.select(['l']);
  const { x } = shapes().l!.route![1]!;
  const way: [number, number][] = [
    [x, 1.25],
    [2, 1.25],
  ];
  dragHandle('seg', way, NO_KEYS, 1);
  expect(shapes().l!.conn!.end).toMatchObject({ shape: 'b', held: true });
  // A little way doesn't matter to it.
  store.exec('Nudge', (_, page) => moveShapes(page, ['b'], 0.1, 0.2));
  expect(shapes().l!.route!.map(({ x, y }) => [x, y].map(at => Number(at.toFixed(6))))).toEqual([
    [1.5, 1],
    [2, 1],
    [2, 1.7],
    [4.6, 1.7],
  ]);
  // Both moves together put b at (1, 5.5), straight below a. The held sides no longer suit, so the
  // hold and the manual leg are dropped and a straight route of two points is left.
  store.exec('Move', (_, page) => moveShapes(page, ['b'], -4.1, 3.8));
  const { conn, route } = shapes().l!;
  expect([conn!.begin, conn!.end, conn!.manual, route!.length]).toEqual([{ shape: 'a' }, { shape: 'b' }, undefined, 2]);
});

test('a handle changes the outline of a preset shape', () => {
  one({ geom: { t: 'preset', p: 'roundRect' } });
  dragHandle('ctl', [
    [3.2, 3.5],
    [3.5, 3.5],
  ]);
  expect(shapes().a!.adj!.adj).toBeGreaterThan(45000);
  expect(store.undoLabels()).toEqual(['Adjust Shape']);
});

test('a control handle keeps its place by a formula, and a guarded one stays', () => {
  const control = { name: 'Row_1', x: 1, y: 0.5, xCon: 2 };
  one({ controls: [control], fx: { 'Controls.Row_1.Y': 'GUARD(Height*0.5)' }, geom: { t: 'path', paths: [] } });
  dragHandle('ctl', [
    [4, 4],
    [3.75, 3.7],
  ]);
  // The drag goes 0.25 to the left, so x becomes 0.75. The guarded y stays at 0.5 although the
  // pointer also moved by 0.3 down the other axis.
  expect(shapes().a!.fx!['Controls.Row_1.X']).toBe('0.75 in');
  expect(shapes().a!.controls![0]).toMatchObject({ x: 0.75, y: 0.5 });
});

// For a size of 2 and a place of 0.5, behaviour 0 keeps the proportion 0.25, 3 the distance from
// the middle, 0.5 - 1, and 4 that from the far side, 0.5 - 2. An old BOUND has its first argument
// replaced and the rest kept, even where that argument holds a comma within its own brackets. A
// size of 0 gives a factor of 0 instead of a division by zero.
test.each([
  [0, 0.5, 2, undefined, 'Width*0.25'],
  [3, 0.5, 2, undefined, 'Width*0.5-0.5 in'],
  [4, 0.5, 2, undefined, 'Width-1.5 in'],
  [2, -0.125, 2, 'BOUND(1 in,0,FALSE,0,MAX(1,2))', 'BOUND(-0.125 in,0,FALSE,0,MAX(1,2))'],
  [2, 1, 2, 'bound( MAX(1,2), 0)', 'bound(1 in, 0)'],
  [0, 0.5, 0, undefined, 'Width*0'],
])('behaviour %i at %f of %f inches turns %s into %s', (behaviour, at, size, old, formula) => {
  expect(controlFormula(behaviour, at, size, 'Width', old)).toBe(formula);
});

test('the text block of a shape is moved and sized', () => {
  one();
  dragHandle('tbmove', [
    [4, 4],
    [5, 4],
  ]);
  // The text block is stored in fractions of the shape: 1 inch of the width of 2 is 0.5. The next
  // drag leaves it 1.5 wide and 1.5 high, thus 0.75 and 1.5.
  expect(shapes().a!.textBlock).toEqual({ x: 0.5, y: 0, w: 1, h: 1 });
  dragHandle('tbse', [
    [6, 4.5],
    [5.5, 5],
  ]);
  expect(shapes().a!.textBlock).toEqual({ x: 0.5, y: 0, w: 0.75, h: 1.5 });
});

test('a guide takes along what is glued to it', () => {
  open(drawing({ a: box(3, 3), b: box(6, 3) }, { guides: [{ id: 'g', vertical: true, pos: 3 }] }));
  store.exec('Glue', (_, page) => {
    page.shapes.a!.gg = { x: { g: 'g', at: 0.5 } };
  });
  store.select(['b']);
  dragHandle(
    'guideg',
    [
      [3, 1],
      [4, 1],
    ],
    ALT,
  );
  // The glued box moves with the guide while b stays, though b was the selected one.
  expect([boxOf('a')[0], boxOf('b')[0], store.docPage.guides[0]!.pos, store.guideSel]).toEqual([4, 6, 4, 'g']);
  // Delete means the guide now.
  expect(store.sel).toEqual([]);
  store.exec('Move', (_, page) => {
    page.shapes.a!.x += 1;
  });
  expect(shapes().a!.gg).toBeUndefined();
});

test('whatever puts a shape on a guide glues it there', () => {
  open(drawing({ a: box(3, 3) }, { guides: [{ id: 'g', vertical: true, pos: 5 }] }));
  const at = (x: number) => {
    store.exec('Move', (_, page) => {
      page.shapes.a!.x = x;
    });
    return shapes().a!.gg;
  };
  // The calls run in order on one shape, so the second also shows that leaving the guide removes
  // the glue. The box is 1 wide: at 5.5 its left side meets the guide, hence 0.
  expect([at(5), at(5.1), at(5.5)]).toEqual([{ x: { g: 'g', at: 0.5 } }, undefined, { x: { g: 'g', at: 0 } }]);
  store.exec('Drop', (doc, page) => [placeBasic(doc, page, 'rect', 4, 6, 2, 1).id]);
  expect(store.primary!.gg).toEqual({ x: { g: 'g', at: 1 } });
});

test('what a drag shows goes with its end', () => {
  one();
  press([5, 4.5], NO_KEYS, { handle: 'se' });
  move([6, 5]);
  // Both readings come before a release. At (7, 5) the width of 4 decides, and the height follows
  // to 2 to keep the proportions.
  expect(overlay.size).toEqual({ w: 3, h: 1.5 });
  move([7, 5]);
  expect(overlay.size).toEqual({ w: 4, h: 2 });
});
