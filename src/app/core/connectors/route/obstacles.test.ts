/*
 * Checks which shapes a connector goes round and which it runs through. Small drawings put
 * something across the straight way between two boxes, and the finished route is tested against
 * its bounds or by its length, where two points mean a straight line. Edits of a page show that
 * routes follow when an obstacle comes and goes.
 */
import { expect, onTestFinished, test } from 'vitest';
import { pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { textOf } from '../../model/rich-text.ts';
import { slots } from '../../slots.ts';
import { box, drawing, group, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Container, Page } from '../../types/index.ts';
import { routeHitsObstacle } from './ortho.ts';

const node = (x: number, y: number, members: string[] = []) =>
  box(x, y, 2, 1.5, { cont: { kind: 'container', members } });

/**
 * The bounds are taken in by 0.01, so a leg along an edge doesn't count as running through.
 */
const runsThrough = ({ shapes }: Page, id: string, other: string) => {
  const route = shapes[id]!.route!;
  const r = shapeBounds({ shapes } as Page, shapes[other]!);
  return route.slice(1).some((p, i) => rectsIntersect(pointsBounds([route[i]!, p]), r, -0.01));
};

test('connectors go round a container that others lead to, such as a node, and not round a mere frame', () => {
  const shapes = {
    from: box(1, 3),
    node: node(4, 3, ['part']),
    part: box(4, 3.3, 0.8, 0.4, { memberOf: 'node' }),
    to: box(7, 3),
    past: line('from', 'to'),
    out: line('part', 'to'),
  };
  const frame = drawing(shapes).pages[0]!;
  // The line glued to the node is what makes it an obstacle. The part spans y 3.1 to 3.5, clear of
  // the level way at y 3, so it doesn't blur the result.
  const joined = drawing({ ...shapes, user: box(4, 6), uses: line('user', 'node'), again: line('from', 'to') })
    .pages[0]!;
  expect(runsThrough(frame, 'past', 'node')).toBe(true);
  expect(runsThrough(joined, 'again', 'node')).toBe(false);
  // The part lies on the node, so its own line may leave through it.
  expect(runsThrough(joined, 'out', 'node')).toBe(true);
});

test('a line makes way for a node that is dropped on it, and runs straight again when that leaves', () => {
  const doc = drawing({
    from: box(1, 3),
    to: box(7, 3),
    past: line('from', 'to'),
    node: node(4, 6),
    user: box(1, 6),
    uses: line('user', 'node'),
  });
  const there = edit(doc, (_, { shapes }) => Object.assign(shapes.node!, { y: 3 }));
  expect(runsThrough(there, 'past', 'node')).toBe(false);
  // This edit starts from the page with the bent route, so two points show that the bends are
  // dropped.
  const back = edit({ ...doc, pages: [there] }, (_, { shapes }) => Object.assign(shapes.node!, { y: 6 }));
  expect(back.shapes.past!.route).toHaveLength(2);
});

// The two groups differ in how much their members cover. In the first it is 1.5 of 14.6 square
// inches, less than half, so the members count singly and the line fits between. In the second it
// is 6 of 12, not less than half, so the whole box is in the way; the members alone would leave a
// way along their edges at y 3.
test.each<[string, Parameters<typeof drawing>[0], boolean]>([
  ['runs on below what is drawn by hand', { ring: box(4, 3, 1, 1, { sol: { ink: { pen: 'red', pts: [] } } }) }, true],
  ['runs through a door', { door: box(4, 3, 0.2, 1, { sol: { opening: 'door' } }) }, true],
  [
    'runs between shapes that are only grouped',
    { far: box(3, 0.4, 1, 0.75), low: box(1.5, 2.9, 1, 0.75), all: group(4, 3, 4, 3.65, ['far', 'low']) },
    true,
  ],
  [
    'goes round a figure of many parts',
    { far: box(1, 0.75, 2, 1.5), low: box(3, 2.25, 2, 1.5), all: group(4, 3, 4, 3, ['far', 'low']) },
    false,
  ],
])('a connector %s', (_, shapes, isStraight) => {
  const { l } = drawing({ ...shapes, a: box(0.8, 3), b: box(7.5, 3), l: line('a', 'b') }).pages[0]!.shapes;
  expect(l!.route!.length === 2).toBe(isStraight);
});

test('a connector goes round the title of a container, unless it ends there', () => {
  const title = { x: 3.2, y: 2, w: 1.6, h: 0.3 };
  slots.textBounds = (_, __, { id }) => (id === 'frame' ? title : null);
  // The slot is shared, so it is cleared even when the test fails.
  onTestFinished(() => {
    delete slots.textBounds;
  });
  const frame = box(4, 4, 6, 4, { text: textOf('Stores'), cont: { kind: 'container', members: [], heading: 'top' } });
  const { shapes } = drawing({ frame, a: box(4, 1), b: box(4, 4), l: line('a', 'b') }).pages[0]!;
  expect(routeHitsObstacle(shapes.l!.route!, [title])).toBe(false);
});

test('flows leave an event on the edge of an activity outwards', () => {
  const cont = { kind: 'container', members: ['step'], heading: 'none' } as unknown as Container;
  // The activity ends at x 6 and the task begins at 7.5, so the task is outside at each height,
  // even where the short way from the bottom edge would cross the activity.
  for (let y = 1; y <= 7; y += 0.5) {
    const page = drawing({
      check: box(4, 4, 4, 3, { cont, master: 'bpmn.expandedSub' }),
      step: box(4, 4, 1, 0.75, { memberOf: 'check' }),
      late: box(5, 5.5, 0.4, 0.4, { master: 'bpmn.timer' }),
      remind: box(8, y, 1, 0.75, { master: 'bpmn.task' }),
      l: line('late', 'remind'),
    }).pages[0]!;
    expect(runsThrough(page, 'l', 'check'), `to ${y}`).toBe(false);
  }
});
