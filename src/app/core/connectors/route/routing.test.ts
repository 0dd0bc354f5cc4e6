/*
 * Checks connector routes at two levels. Most cases build a small document with scene, pass it to
 * routeConnector through routed, and compare the rounded points or a property such as length or
 * crosses. The others hand ports, obstacles and occupied lines straight to searchRoute, with no
 * document behind them. Expected numbers follow from the boxes, so moving a box means working its
 * route out again. Documents are built afresh in each test; the one piece of shared state a test
 * changes is slots.dataBoxes, which it removes afterwards.
 */
import { expect, test } from 'vitest';
import { placeBasic } from '../../masters/place.ts';
import { newDoc } from '../../model/create.ts';
import { shapeBounds } from '../../model/frame.ts';
import { slots } from '../../slots.ts';
import type { Conn, ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { update } from '../../update.ts';
import { searchRoute } from './ortho.ts';
import { routeConnector } from './route.ts';

/**
 * Here x and y are the middle, while the Rect that crosses and searchRoute take starts at its
 * corner: [1, 1, 1, 1] spans 0.5 to 1.5 both ways.
 */
type Box = [x: number, y: number, w: number, h: number];

/** Boxes s1, s2 … by centre and size, and a connector "line". */
function scene(boxes: Box[], conn: Partial<Conn>, line: Partial<Shape> = {}): Doc {
  return update(newDoc(), doc => {
    const page = doc.pages[0]!;
    // The order of the boxes decides their ids, and so which one to('s1') or to('s2') means.
    for (const [x, y, w, h] of boxes) placeBasic(doc, page, 'rect', x, y, w, h);
    const record = { id: 'line', kind: 'line' as const, name: 'line', x: 0, y: 0, w: 0, h: 0 };
    // Later spreads win: conn can replace the default style and dynamic flag, and line can replace
    // any field of the record, such as its ends or its route.
    page.shapes.line = { ...record, conn: { route: 'rightAngle', dynamic: true, ...conn }, ...line };
    // The line goes in last, so root without its last entry is just the boxes; a test below relies
    // on this.
    page.root.push('line');
  });
}

/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart. Four decimals hide the
 * rounding of the geometry.
 */
const round = (n: number) => Math.round(n * 1e4) / 1e4 + 0;
/**
 * Null means that routeConnector gave no result, which is how the test of hand-shaped routes sees
 * that a route is left alone.
 */
const routed = (doc: Doc): number[][] | null => {
  const page = doc.pages[0]!;
  return routeConnector(doc, page, page.shapes.line!)?.route.map(({ x, y }) => [round(x), round(y)]) ?? null;
};
/** Connection points of a box. */
const [TOP, LEFT, BOTTOM, RIGHT] = [0, 1, 2, 3];
/**
 * Without a point the end is glued to the shape as a whole and the router picks the place; with
 * one it is held at that connection point.
 */
const to = (shape: string, point?: number): ConnEnd => (point === undefined ? { shape } : { shape, point });

/** Whether a route runs through the inside of a rectangle. */
function crosses(route: number[][], { x, y, w, h }: Rect): boolean {
  // Dropping the first point shifts the index by one, so route[i] is where the stretch starts that
  // ends at the current point.
  return route.slice(1).some(([bx, by], i) => {
    const [ax, ay] = route[i]!;
    // Running along an edge counts as outside, with a tolerance of 1e-6, so a connector may touch
    // the side it ends on.
    const isBeside = (p: number, q: number, lo: number, hi: number) =>
      Math.max(p, q) <= lo + 1e-6 || Math.min(p, q) >= hi - 1e-6;
    // Compares the extent of the stretch on both axes. That is exact for level and upright
    // stretches; a slanted one may be reported although it just passes a corner.
    return !isBeside(ax!, bx!, x, x + w) && !isBeside(ay!, by!, y, y + h);
  });
}
const boundsOf = (page: Page, id: string) => shapeBounds(page, page.shapes[id]!);

test('a connector between two shapes takes the nearest sides and goes round what stands between', () => {
  const facing = scene(
    [
      [1, 1, 1, 1],
      [5, 1, 1, 1],
    ],
    { begin: to('s1'), end: to('s2') },
  );
  expect(routed(facing)).toEqual([
    [1.5, 1],
    [4.5, 1],
  ]);
  const blocked = scene(
    [
      [1, 1, 1, 1],
      [5, 1, 1, 1],
      [3, 1.2, 1, 1],
    ],
    { begin: to('s1', RIGHT), end: to('s2', LEFT) },
  );
  const route = routed(blocked)!;
  expect(route[0]).toEqual([1.5, 1]);
  expect(route.at(-1)).toEqual([4.5, 1]);
  // The obstacle spans 0.7 to 1.7 in height. Passing 0.12 above it gives 0.58, a detour of 0.42
  // from the height of the ends, where passing below would take more.
  expect(Math.min(...route.map(([, y]) => y!))).toBe(0.58);
  expect(crosses(route, boundsOf(blocked.pages[0]!, 's3'))).toBe(false);
});

// Each row gives the two connection points and the boxes after s1, of which the first is s2. In
// the last row s3 ends at 4.35, leaving 0.15 before the side of s2 at 4.5.
test.each<[string, number, number, Box[]]>([
  ['its ends look away from each other', LEFT, RIGHT, [[5, 1, 1, 1]]],
  ['one of them stands higher', LEFT, RIGHT, [[5, 1.3, 1, 1]]],
  ['only one end looks away', RIGHT, RIGHT, [[5, 1, 1, 1]]],
  [
    'another shape stands close before the end',
    RIGHT,
    LEFT,
    [
      [5, 1, 1, 1],
      [3.85, 1, 1, 1],
    ],
  ],
])('a connector runs through no shape, also when %s', (_, begin, end, others) => {
  const doc = scene([[1, 1, 1, 1], ...others], { begin: to('s1', begin), end: to('s2', end) });
  const route = routed(doc)!;
  // The connected shapes are checked too, since an end that looks away tempts the line back
  // through its own box. The id names the culprit when this fails.
  for (const id of doc.pages[0]!.root.slice(0, -1)) expect(crosses(route, boundsOf(doc.pages[0]!, id)), id).toBe(false);
  // A route could keep clear of the boxes by ending on another side, so the x of both ends is
  // pinned to the side asked for.
  expect([route[0]![0], route.at(-1)![0]]).toEqual([begin === LEFT ? 0.5 : 1.5, end === LEFT ? 4.5 : 5.5]);
});

test('from a point well inside its box a connector runs around its own shape', () => {
  const triangle = (page: Page) => Object.assign(page.shapes.s1!, { geom: { t: 'preset', p: 'triangle' } });
  const doc = update(
    scene(
      [
        [3, 3, 2, 2],
        [0, 3.6, 1, 1],
      ],
      // The middle of the right side, half an inch from the edge of the box.
      { begin: to('s1', 5), end: to('s2', RIGHT) },
    ),
    ({ pages }) => triangle(pages[0]!),
  );
  const route = routed(doc)!;
  expect(route[0]).toEqual([3.5, 3]);
  // The first stretch has to be left out: it starts inside the box, at x 3.5 of a box that reaches
  // to 4.
  expect(crosses(route.slice(1), boundsOf(doc.pages[0]!, 's1'))).toBe(false);
});

test.each(['rightAngle', 'straight', 'flowchart', 'centerToCenter'] as const)(
  'a connector from a shape to itself loops round its corner (%s)',
  style => {
    const doc = scene([[3, 3, 2, 1]], { route: style, begin: to('s1'), end: to('s1') });
    const route = routed(doc)!;
    const box = boundsOf(doc.pages[0]!, 's1');
    // Five points make four stretches: out of one side, round the corner and back into the
    // adjoining side.
    expect([route.length, crosses(route, box)]).toEqual([5, false]);
    const [begin, end] = [route[0]!, route.at(-1)!];
    // Half the width of 2 and half the height of 1 lie between the ends, which puts them at the
    // middles of two adjoining sides.
    expect([Math.abs(begin[0]! - end[0]!), Math.abs(begin[1]! - end[1]!)]).toEqual([1, 0.5]);
  },
);

test('between close neighbours a connector does not double back', () => {
  const close = (y: number) =>
    scene(
      [
        [1, 1, 1, 1],
        [2.3, y, 1, 1],
      ],
      { begin: to('s1', RIGHT), end: to('s2', LEFT) },
    );
  expect(routed(close(1))).toHaveLength(2);
  // The gap runs from 1.5 to 1.8, too narrow for a full stretch out of both sides, so the single
  // step stands in its middle at 1.65.
  expect(routed(close(1.2))).toEqual([
    [1.5, 1],
    [1.65, 1],
    [1.65, 1.2],
    [1.8, 1.2],
  ]);
});

test('a wire to a supply rail turns well before it, not close beside', () => {
  const [lamp, dot] = [
    { x: -0.6, y: -0.3, w: 0.6, h: 0.6 },
    { x: 2.26, y: -1.04, w: 0.08, h: 0.08 },
  ];
  const from = { p: { x: 0, y: 0 }, dir: { x: 1, y: 0 } };
  // Hides the helper of the same name within this test. The end lies on the rail itself, at the
  // centre of the dot, and is reached from below.
  const to = { p: { x: 2.3, y: -1 }, dir: { x: 0, y: 1 } };
  // For an upright line, at is its x, and from and to are the heights it spans.
  const rail = { isLevel: false, at: 2.3, from: -3, to: 1 };
  const way = searchRoute(from, to, [lamp, dot], { taken: [rail] })!;
  // The first turn must stay more than 0.3 before the rail at 2.3, or the wire would look like a
  // second rail.
  expect(way[1]!.x).toBeLessThan(2);
});

test('between two lines in a narrow gap a connector never runs back over itself', () => {
  const [a, b] = [
    { p: { x: 0, y: 1.1 }, dir: { x: 1, y: 0 } },
    { p: { x: 0.425, y: 0 }, dir: { x: -1, y: 0 } },
  ];
  const taken = [0.15, 0.2].map(at => ({ isLevel: false, at, from: -1, to: 2 }));
  const way = searchRoute(a, b, [], { taken })!;
  // Takes each three points in a row and multiplies their two stretches as vectors: a right angle
  // gives 0, going on gives more, and turning back gives less than 0.
  const isBack = way.slice(2).some(({ x, y }, i) => {
    const [from, tip] = way.slice(i) as [Point, Point];
    return (tip.x - from.x) * (x - tip.x) + (tip.y - from.y) * (y - tip.y) < -1e-6;
  });
  // Four points allow one upright stretch between two level ones, so the narrow gap adds no extra
  // steps.
  expect([way.length, isBack]).toEqual([4, false]);
});

test('between shapes that touch a connector does not run along their sides', () => {
  const beside: Box[] = [
    [3.4, 3.55, 1.6, 0.9],
    [5, 4, 1.6, 0.9],
  ];
  const [first, next] = routed(scene(beside, { begin: to('s1'), end: to('s2') }))!;
  // The boxes share the edge at x 4.2. If the first two points both had that x, the line would be
  // hidden along it.
  expect([first![0], next![0]]).not.toEqual([4.2, 4.2]);
});

test('a drawn line keeps its bends while its ends follow their glue; a plain or arched one is straight', () => {
  const bends = [
    [0, 0],
    [2, 3],
    [4, 3],
    [6, 0],
  ].map(([x, y]): Point => ({ x: x!, y: y! }));
  // The last bend is (6, 0) but the end is (7, 1), so the expected routes show that the end
  // replaces the last point while the bends between stay.
  const ends = { begin: bends[0]!, end: { x: 7, y: 1 }, route: bends };
  const still: Partial<Conn> = { route: 'straight', dynamic: false };
  expect(routed(scene([], still, ends))).toEqual([
    [0, 0],
    [2, 3],
    [4, 3],
    [7, 1],
  ]);
  // Seen from the last free bend at (4, 3), the nearest side of the box is its top, at 5 - 0.5 =
  // 4.5.
  expect(routed(scene([[4, 5, 1, 1]], { ...still, end: to('s1') }, ends))).toEqual([
    [0, 0],
    [2, 3],
    [4, 3],
    [4, 4.5],
  ]);
  expect(routed(scene([], still, { ...ends, arc: 0.5 }))).toEqual([
    [0, 0],
    [7, 1],
  ]);
  // With dynamic left at the true that scene sets, the stored bends are dropped.
  expect(routed(scene([], { route: 'straight' }, ends))).toEqual([
    [0, 0],
    [7, 1],
  ]);
});

test('a route shaped by hand stays while both its ends are held where they were', () => {
  const route = [
    [1.5, 1],
    [1.8, 1],
    [1.8, 3],
    [4.5, 3],
    [4.5, 1],
  ].map(([x, y]): Point => ({ x: x!, y: y! }));
  // The same points serve as the manual route and as the line's current one. They start and end on
  // the sides of s1 and s2 when both boxes stand at height 1.
  const conn = { begin: to('s1', RIGHT), end: to('s2', LEFT), manual: route };
  expect(
    routed(
      scene(
        [
          [1, 1, 1, 1],
          [5, 1, 1, 1],
        ],
        conn,
        { route },
      ),
    ),
  ).toBeNull();
  // Moving s2 down by 0.5 puts its left side at (4.5, 1.5), away from the last manual point, so a
  // new route is due.
  expect(
    routed(
      scene(
        [
          [1, 1, 1, 1],
          [5, 1.5, 1, 1],
        ],
        conn,
        { route },
      ),
    ),
  ).not.toBeNull();
  // Nothing has moved here, but an end without a connection point is not held in place, so the
  // manual bends give way to the straight line.
  expect(
    routed(
      scene(
        [
          [1, 1, 1, 1],
          [5, 1, 1, 1],
        ],
        { ...conn, end: to('s2') },
        { route },
      ),
    ),
  ).toHaveLength(2);
});

// The boxes face each other across 1.5 to 3.5. A tree bends halfway, at 2.5; org bends 0.25 after
// the first box, at 1.75; a flowchart bends 0.2 before the second, at 3.3. Simple has one bend and
// enters by an adjoining side, and centerToCenter cuts the line between the middles where it
// leaves the boxes.
test.each([
  [
    'tree',
    'tb',
    [
      [1, 1.5],
      [1, 2.5],
      [4, 2.5],
      [4, 3.5],
    ],
  ],
  [
    'org',
    'tb',
    [
      [1, 1.5],
      [1, 1.75],
      [4, 1.75],
      [4, 3.5],
    ],
  ],
  [
    'tree',
    'lr',
    [
      [1.5, 1],
      [2.5, 1],
      [2.5, 4],
      [3.5, 4],
    ],
  ],
  [
    'simple',
    'tb',
    [
      [1, 1.5],
      [1, 4],
      [3.5, 4],
    ],
  ],
  [
    'simple',
    'lr',
    [
      [1.5, 1],
      [4, 1],
      [4, 3.5],
    ],
  ],
  [
    'flowchart',
    'tb',
    [
      [1, 1.5],
      [1, 3.3],
      [4, 3.3],
      [4, 3.5],
    ],
  ],
  [
    'centerToCenter',
    'tb',
    [
      [1.5, 1.5],
      [3.5, 3.5],
    ],
  ],
] as const)('%s routes on a page that flows %s follow from the places of the shapes', (route, routeDir, expected) => {
  const doc = scene(
    [
      [1, 1, 1, 1],
      [4, 4, 1, 1],
    ],
    { route, begin: to('s1'), end: to('s2') },
  );
  expect(routed(update(doc, ({ pages }) => Object.assign(pages[0]!.layout, { routeDir })))).toEqual(expected);
});

test.each(['tree', 'org', 'simple', 'flowchart'] as const)(
  '%s routes against the flow run through neither shape',
  route => {
    // The begin stands below the end, so leaving by its lower side would lead back up through it.
    // The expected line joins the sides that face each other, at 3.5 and 1.5.
    const doc = scene(
      [
        [1, 4, 1, 1],
        [1, 1, 1, 1],
      ],
      { route, begin: to('s1'), end: to('s2') },
    );
    expect(routed(doc)).toEqual([
      [1, 3.5],
      [1, 1.5],
    ]);
  },
);

test('a curved connector swings evenly from one shape to the other', () => {
  const boxes: Box[] = [
    [1, 1, 1, 1],
    [3, 4, 1, 1],
  ];
  const conn: Partial<Conn> = { route: 'curved', begin: to('s1', BOTTOM), end: to('s2', TOP) };
  const heights = (doc: Doc) => routed(doc)?.map(([, y]) => y);
  // Both middle points lie at (1.5 + 3.5) / 2 = 2.5, which makes the swing even.
  expect(heights(scene(boxes, conn))).toEqual([1.5, 2.5, 2.5, 3.5]);
  // The added box spans 2.4 to 2.6, right where the even swing would pass, so the route must give
  // up that height.
  expect(heights(scene([...boxes, [2, 2.5, 0.5, 0.2]], conn))).not.toContain(2.5);
});

test('routes that follow from the places of the shapes reach outlines that lie within their boxes', () => {
  const doc = scene(
    [
      [1, 1, 1, 1],
      [4, 4, 1, 1],
    ],
    { route: 'simple', begin: to('s1'), end: to('s2') },
  );
  const endAt = (p: string) =>
    routed(update(doc, ({ pages }) => Object.assign(pages[0]!.shapes.s2!, { geom: { t: 'preset', p } })))?.at(-1);
  // The box starts at x 3.5, but at half height the slanted side of the triangle has come in by
  // 0.25 and that of the parallelogram by 0.125.
  expect(endAt('triangle')).toEqual([3.75, 4]);
  expect(endAt('parallelogram')).toEqual([3.625, 4]);
});

test('a connector whose ends lie in one place still has two', () => {
  const at = { x: 3, y: 3 };
  const end = [3, 3];
  expect(routed(scene([], {}, { begin: at, end: at }))).toEqual([end, end]);
});

test('a connector inside a turned group is routed as it lies on the page', () => {
  const doc = update(
    scene(
      [
        [1, 1, 1, 1],
        [5, 2, 1, 1],
      ],
      { begin: to('s1', RIGHT), end: to('s2', LEFT) },
    ),
    ({ pages }) => {
      const { shapes } = pages[0]!;
      shapes.group = {
        id: 'group',
        kind: 'group',
        name: 'group',
        x: 3,
        y: 3,
        w: 2,
        h: 2,
        angle: 90,
        children: ['line'],
      };
      // Membership is stated on both sides: the group lists the line as a child and the line names
      // its parent. The boxes stay on the page, so the route has to be worked out there and turned
      // into the group's terms.
      shapes.line!.parent = 'group';
    },
  );
  // A quarter turn takes (x, y) of the page to (4 - y, x - 2) of the group's box.
  expect(routed(doc)).toEqual(
    [
      [1.5, 1],
      [4.3, 1],
      [4.3, 2],
      [4.5, 2],
    ].map(([x, y]) => [4 - y!, x! - 2]),
  );
});

test('an end or a shape that lies nowhere does not keep the search going', () => {
  // Besides values that are no finite number, -1e17 is finite but so large that adding an inch to
  // it changes nothing, which could stall a search that moves on in small steps.
  const places = [NaN, Infinity, -Infinity, -1e17, 5];
  for (const x of places) {
    for (const y of places) {
      const obstacles = [
        { x: 2, y: 0, w: 1, h: 1 },
        { x, y: 0, w: y, h: 1 },
      ];
      const far = searchRoute({ p: { x, y }, dir: { x: 1, y: 0 } }, { p: { x: -1e17, y: 1 }, dir: null }, obstacles);
      // The sum is finite only if both are, and infinities of opposite sign add up to NaN, so one
      // check covers the start point.
      if (!Number.isFinite(x + y)) expect(far).toBeNull();
      const near = searchRoute({ p: { x: 0, y: 0.5 }, dir: null }, { p: { x: 5, y: 0.5 }, dir: null }, obstacles);
      // The first obstacle stands between the ends at x 2 to 3, so a detour is needed whatever the
      // second one holds: a bad rectangle must not make the good one be forgotten.
      expect(near!.length).toBeGreaterThan(2);
    }
  }
});

test('the room of a plan that both ends stand in is no obstacle', () => {
  const doc = scene(
    [
      [2, 3, 0.5, 0.5],
      [8, 3, 0.5, 0.5],
      [5, 3, 8, 5],
    ],
    { begin: to('s1'), end: to('s2') },
  );
  // The room spans 1 to 9 by 0.5 to 5.5 and so holds both ends. Taken as an obstacle it could not
  // be avoided.
  const withRoom = update(doc, ({ pages }) => {
    pages[0]!.shapes.s3!.sol = { space: true };
  });
  expect(routed(withRoom)).toEqual([
    [2.25, 3],
    [7.75, 3],
  ]);
});

test('a straight line takes the nearest sides between which no shape stands', () => {
  const ends: Box[] = [
    [4, 1, 1, 0.75],
    [8, 2.5, 1, 0.75],
  ];
  const conn: Partial<Conn> = { route: 'straight', begin: to('s1'), end: to('s2') };
  expect(routed(scene(ends, conn))).toEqual([
    [4.5, 1],
    [7.5, 2.5],
  ]);
  // The first choice rises by half an inch per inch and is at height 2 when x is 6.5, inside the
  // new box, which starts at 1.925. Going to the top of s2 instead passes there at about 1.64.
  expect(routed(scene([...ends, [6, 2.3, 1, 0.75]], conn))).toEqual([
    [4.5, 1],
    [8, 2.125],
  ]);
});

test('a straight line keeps off what its shapes and others show beside them, where it can', () => {
  const ends: Box[] = [
    [4, 1, 1, 0.75],
    [8, 2.5, 1, 0.75],
  ];
  const doc = scene(ends, { route: 'straight', begin: to('s1'), end: to('s2') });
  const data = ({ id, x, y }: Shape) => (id === 's1' ? [{ x: x + 0.55, y: y - 0.4, w: 0.8, h: 0.8 }] : []);
  // Puts a box from 4.55 to 5.35 right beside s1, at the height where the line would leave by the
  // right side. The line therefore starts from the bottom, at 1.375.
  slots.dataBoxes = (_, __, shape) => data(shape);
  try {
    expect(routed(doc)).toEqual([
      [4, 1.375],
      [7.5, 2.5],
    ]);
  } finally {
    // The slot is shared by the whole module, so it must go even when the expectation fails, or
    // later tests would route round this box.
    delete slots.dataBoxes;
  }
});

test('a line through a gap beside its shape turns into it, and not only behind it', () => {
  const [under, own] = [
    { x: -5, y: 0.26, w: 4.8, h: 2 },
    { x: -1, y: -0.6, w: 2, h: 0.6 },
  ];
  const out = { x: 0, y: 1 };
  const way = searchRoute({ p: { x: 0, y: 0 }, dir: out }, { p: { x: -3, y: -1 }, dir: out }, [under, own])!;
  // The gap lies between own, ending at height 0, and under, starting at 0.26. Turning at 0.12
  // uses it, where going round under would lead below 2.26.
  expect(way.map(({ x, y }) => [round(x), round(y)])).toEqual([
    [0, 0],
    [0, 0.12],
    [-3, 0.12],
    [-3, -1],
  ]);
});

test('a line leaves its shape straight also into what stands right beside it', () => {
  // But for rounding the ends lie on the edge of it.
  const edge = 0.1 + 0.2;
  const [a, b] = [1, 2].map(y => ({ p: { x: edge, y }, dir: { x: -1, y: 0 } }));
  const way = searchRoute(a!, b!, [{ x: 0, y: 0, w: 0.3, h: 3 }], { isStrict: true });
  // Two points would be a line straight along the edge, ignoring that both ends leave to the left.
  // No route at all is accepted too.
  expect(way?.length).not.toBe(2);
});

test('a wire between a pin and a place that all but touch does not go out and come back', () => {
  const conn = { begin: to('s1', LEFT) };
  // The pin is at x 2 and looks left, while the free end lies to its right, so obeying the
  // direction means going out and coming back.
  const at = (x: number) => routed(scene([[2.5, 2, 1, 1]], conn, { end: { x, y: 2 } }))!;
  expect(at(2.02)).toEqual([
    [2, 2],
    [2.02, 2],
  ]);
  // At 0.2 from the pin the detour is worth drawing again, whereas at 0.02 it would be far longer
  // than the wire itself.
  expect(at(2.2).length).toBeGreaterThan(2);
});
