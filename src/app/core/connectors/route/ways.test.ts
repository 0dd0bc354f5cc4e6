/*
 * Builds small drawings whose connectors are routed on the way, then checks the points of those
 * routes; one test calls `searchRoute` directly. Boxes are given by their centre and size, so the
 * expected figures follow from half a width or height. Names and data beside shapes come from
 * functions put in the shared `slots`. Each test that sets one removes it again even when it
 * fails, or later drawings would be routed round its texts.
 */
import { expect, onTestFinished, test } from 'vitest';
import { newDoc } from '../../model/create.ts';
import { shapeBounds } from '../../model/frame.ts';
import { slots } from '../../slots.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Geom, Shape } from '../../types/index.ts';
import { routeHitsObstacle, searchRoute } from './ortho.ts';

test.each([0.25, 0.4])('neighbours %s in apart stay joined straight when another connector arrives', gap => {
  const place = (column: number, row: number) => box(1 + column * (1 + gap), 1 + row * (0.75 + gap));
  const shapes = { a: place(0, 0), b: place(1, 0), between: place(0, 1), beside: place(1, 1), c: place(1, 2) };
  const page = edit(drawing({ ...shapes, ab: line('a', 'b') }), (_, page) => {
    page.shapes.ca = line('c', 'a')('ca', page);
    page.root.push('ca');
  });
  // Two points are the ends alone, so the line has no bend.
  expect(page.shapes.ab!.route).toHaveLength(2);
});

test('a line runs through the gap between its shape and another one beside its way', () => {
  const shapes = { a: box(7.3, 2.9, 1.1, 0.7), between: box(6.4, 3.85, 1.1, 0.7), b: box(5.3, 4.8, 1.1, 0.7) };
  const below = line({ shape: 'a', rel: { x: 0.5, y: 1 } }, { shape: 'b', rel: { x: 0.5, y: 0 } });
  const { route } = drawing({ ...shapes, below }).pages[0]!.shapes.below!;
  // The first box ends at 2.9 + 0.35 = 3.25 and the one between starts at 3.85 - 0.35 = 3.5. The
  // turn lies halfway, at 3.375, and the way ends on top of the last box at 4.8 - 0.35 = 4.45.
  expect(route!.map(({ y }) => y)).toEqual([3.25, 3.375, 3.375, 4.45].map(y => expect.closeTo(y)));
});

test('a device with aerials beside the middle of its top is entered from above', () => {
  const at = (x: number, y: number, dx: number, dy: number) => ({ x, y, dir: { x: dx, y: dy } });
  // Only the lower place lies on a side of the box, so `onSides` keeps all four instead of
  // dropping the upper one. That one is at 2.27 + 0.55 * 0.6 = 2.6, inside the box, where the
  // route has to end.
  const conns = [at(0.5, 0.55, 0, -1), at(0.9, 0.8, 1, 0), at(0.5, 1, 0, 1), at(0.1, 0.8, -1, 0)];
  const shapes = { a: box(1.4, 1, 1.4, 0.3), b: box(1.8, 2.57, 0.8, 0.6, { conns }), ab: line('a', 'b') };
  const { route } = drawing(shapes).pages[0]!.shapes.ab!;
  expect(route!.map(({ y }) => y)).toEqual([1.15, 1.75, 1.75, 2.6].map(y => expect.closeTo(y)));
});

test('between neighbours that leave little room a connector runs through the gap, not through one of them', () => {
  const devices = { a: box(2.55, 1, 0.6, 1), below: box(2.55, 2, 0.6, 1), beside: box(1.2, 1, 1.5, 0.44) };
  const { route } = drawing({ ...devices, b: box(1.2, 2, 0.6, 1), ab: line('a', 'b') }).pages[0]!.shapes.ab!;
  const [begin, turn, , end] = route!;
  expect([begin!.x, end!.x]).toEqual([2.25, 1.5].map(x => expect.closeTo(x)));
  // The box beside ends at 1.2 + 0.75 = 1.95 and the line sets out at 2.25. The turn must fit into
  // these 0.3 inches and stay more than 0.03 off the box.
  expect(turn!.x).toBeGreaterThan(1.98);
});

test('a connector that goes round the shape that it ends at keeps a distance that one sees', () => {
  const at = (x: number) => ({ x, y: 0.75, dir: { x: x ? 1 : -1, y: 0 } });
  const valve = box(1.8, 2.3, 0.6, 0.6, { conns: [at(0), at(1)] });
  const { route } = drawing({ tank: box(2, 1, 1, 0.6), valve, pipe: line('tank', 'valve') }).pages[0]!.shapes.pipe!;
  // The top of the valve is at 2.3 - 0.3 = 2, and 0.09 above it is 1.91, the distance that
  // `BESIDE` asks for.
  expect(route![1]!.y).toBeLessThan(1.91);
});

test('a connector keeps off an address that reaches far from its device', () => {
  // It spans 1.6 to 4.8 across, so a straight line down from a to b at 4.5 would cross it, though
  // its own shape ends at 1.5.
  const address = { x: 1.6, y: 2.9, w: 3.2, h: 0.2 };
  slots.besideBounds = (_, __, { id }) => (id === 'far' ? address : null);
  try {
    const shapes = { far: box(1, 3), a: box(4.5, 1), b: box(4.5, 5), ab: line('a', 'b') };
    const { route } = drawing(shapes).pages[0]!.shapes.ab!;
    expect(routeHitsObstacle(route!, [address])).toBe(false);
  } finally {
    delete slots.besideBounds;
  }
});

test('a connector that sets out beside its device doesn’t lead back under the name of that', () => {
  const name = { x: 1.72, y: 1.23, w: 0.56, h: 0.13 };
  const address = { x: 2.65, y: 0.85, w: 1.2, h: 0.2 };
  slots.nameBounds = (_, __, { id }) => (id === 'a' ? name : null);
  slots.dataBoxes = (_, __, { id }) => (id === 'a' ? [address] : []);
  try {
    const at = (x: number, y: number, dx: number, dy: number) => ({ x, y, dir: { x: dx, y: dy } });
    const conns = [at(0.6, 0, 0, -1), at(1.2, 0.2, 1, 0), at(0.6, 0.6, 0, 1), at(0, 0.2, -1, 0)];
    const shapes = { a: box(2, 1, 1.2, 0.4, { conns }), b: box(4.6, 1.37, 1.2, 0.4), ab: line('a', 'b') };
    const { route } = drawing(shapes).pages[0]!.shapes.ab!;
    // The first leg is left out, since it may have to pass the name on its way out of the shape.
    expect(routeHitsObstacle(route!.slice(1), [name], 0.02)).toBe(false);
  } finally {
    delete slots.nameBounds;
    delete slots.dataBoxes;
  }
});

test('a cable leaves its device where that shows neither its address nor its load', () => {
  const dataOf = ({ x, y }: Shape) => [
    { x: x + 0.73, y: y - 0.15, w: 0.73, h: 0.25 },
    { x: x - 0.66, y: y + 0.37, w: 1.32, h: 0.33 },
  ];
  slots.dataBoxes = (_, __, shape) => dataOf(shape);
  onTestFinished(() => {
    delete slots.dataBoxes;
  });
  const { a, ab } = drawing({ a: box(2, 2, 1.4, 0.3), b: box(4.25, 2, 1.4, 0.3), ab: line('a', 'b') }).pages[0]!.shapes;
  expect(routeHitsObstacle(ab!.route!, dataOf(a!))).toBe(false);
});

test('a wire from a pin at the far side of its chip goes round it, and not along its edge to a pin level with that', () => {
  const chips = { a: box(2, 2, 1.2, 1.5), b: box(5.5, 2, 1.2, 1.7) };
  // The second pin is at 1.15 + 0.0625 * 1.7, about 1.256, while the top of the first chip is at
  // 1.25. A level leg straight to that pin would run along this edge, so the route has to rise
  // above 1.2.
  const wire = line({ shape: 'a', rel: { x: 0, y: 0.8 } }, { shape: 'b', rel: { x: 0, y: 0.0625 } });
  const { route } = drawing({ ...chips, wire }).pages[0]!.shapes.wire!;
  expect(Math.min(...route!.map(({ y }) => y))).toBeLessThan(1.2);
});

test('no connector among photos leaves one through the name below it', () => {
  slots.nameBounds = (_, page, shape) => {
    const { x, y, w, h } = shapeBounds(page, shape);
    // Connectors get no name; a photo's is centred 0.05 below its box.
    return shape.kind === 'line' ? null : { x: x + w / 2 - 0.35, y: y + h + 0.05, w: 0.7, h: 0.2 };
  };
  try {
    const at = { a: [2, 1.5], b: [5, 1.2], c: [8, 2], d: [2.4, 5], e: [5.4, 4.6], f: [8.6, 6] };
    const photos = Object.entries(at).map(([id, [x, y]]) => [id, box(x!, y!, 1, 1.2)]);
    const lines = ['ab', 'bc', 'ad', 'be', 'cf', 'de', 'ef', 'ae', 'ce', 'bd'].map(id => [id, line(id[0]!, id[1]!)]);
    const { pages } = drawing(Object.fromEntries([...photos, ...lines]));
    // The finder doesn't read its first argument, so an empty document will do.
    const names = Object.keys(at).map(id => slots.nameBounds!(newDoc(), pages[0]!, pages[0]!.shapes[id]!)!);
    for (const [id] of lines) expect(routeHitsObstacle(pages[0]!.shapes[id as string]!.route!, names)).toBe(false);
  } finally {
    delete slots.nameBounds;
  }
});

test('a pipe that all but meets a valve runs straight to the end of it, not to its corner', () => {
  // The actuator above it makes its box higher.
  const geom: Geom = {
    t: 'path',
    paths: [
      { segs: [[0, 0, 0.5], [1, 0.5, 0.75], [1, 0, 1], [3]], fill: true },
      { segs: [[0, 1, 0.5], [1, 0.5, 0.75], [1, 1, 1], [3]], fill: true },
    ],
  };
  // The figure fills only the lower half of its box, from 0.5 to 1, so the middle of its ends is
  // at 0.75.
  const ends = [0, 1].map(x => ({ x, y: 0.75, dir: { x: x ? 1 : -1, y: 0 } }));
  const { pipe } = drawing({
    valve: box(2, 2, 0.4, 0.44, { geom, conns: ends }),
    vessel: box(3.5, 2, 1.2, 0.6),
    pipe: line('vessel', 'valve'),
  }).pages[0]!.shapes;
  expect(pipe!.route).toHaveLength(2);
  // The valve's box starts at 2 - 0.22 = 1.78, and 1.78 + 0.75 * 0.44 = 2.11. The vessel's middle
  // is at 2, so the line must shift to stay straight.
  expect(pipe!.route![1]!.y).toBeCloseTo(2.11, 6);
});

test('a way that leads far round one shape does not run through the next one there', () => {
  const right = { x: 1, y: 0 };
  // The first one ends at 1.9 and the next starts at 1.95. A way just round the first would land
  // in the second.
  const obstacles = [
    { x: -6, y: 2, w: 7.9, h: 6 },
    { x: 1.95, y: 4, w: 2, h: 2 },
  ];
  const way = searchRoute({ p: { x: 0, y: 0 }, dir: right }, { p: { x: 0, y: 10 }, dir: right }, obstacles);
  expect(routeHitsObstacle(way!, obstacles)).toBe(false);
});

test('a wire to the upper pin of a lamp turns up before the name beside that', () => {
  // It lies across the level of the resistor's pin, which is at 2, and starts at 4.35. The wire
  // leaves at 3.85 and has half an inch to turn up.
  const name = { x: 4.35, y: 1.93, w: 0.4, h: 0.14 };
  slots.nameBounds = (_, __, { id }) => (id === 'lamp' ? name : null);
  try {
    const symbols = { resistor: box(3.6, 2, 0.5, 0.2), lamp: box(5, 2, 0.4, 0.4) };
    const wire = line({ shape: 'resistor', rel: { x: 1, y: 0.5 } }, { shape: 'lamp', rel: { x: 0.5, y: 0 } });
    const { route } = drawing({ ...symbols, wire }).pages[0]!.shapes.wire!;
    expect(routeHitsObstacle(route!, [name])).toBe(false);
  } finally {
    delete slots.nameBounds;
  }
});

test.each([0.15, 0.5, 0.85])('a message doesn’t reach an activity beside the timer at %s of its edge', at => {
  const task = { master: 'bpmn.task' };
  const timer = box(2.5 + at, 2.375, 0.35, 0.35, { master: 'bpmn.timer' });
  const { m } = drawing({ t: box(3, 2, 1, 0.75, task), v: box(3, 5, 1, 0.75, task), timer, m: line('v', 't') })
    .pages[0]!.shapes;
  // The middle of the task's side is at 2, its lower edge at 2.375. For a timer at 0.15 the lower
  // place is 0.35 away, less than 1.5 * 0.35 = 0.525, so `eventCost` makes it dearer than a side.
  expect(m!.route!.at(-1)!.y).toBe(2);
});
