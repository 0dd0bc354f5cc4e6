/*
 * Routes connectors in small drawings and checks whether they cross a container. One that has a
 * connector glued to it is expected to be gone round, one without to be run through, and moving it
 * must reroute lines already drawn.
 */
import { expect, test } from 'vitest';
import { pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Page } from '../types/index.ts';

const node = (x: number, y: number, members: string[] = []) =>
  box(x, y, 2, 1.5, { cont: { kind: 'container', members } });

const runsThrough = ({ shapes }: Page, id: string, other: string) => {
  const route = shapes[id]!.route!;
  const r = shapeBounds({ shapes } as Page, shapes[other]!);
  // Dropping the first point shifts the index, so `route[i]` is the point before `p`. The box
  // round both is the leg itself only where that runs along an axis.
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
  const joined = drawing({ ...shapes, user: box(4, 6), uses: line('user', 'node'), again: line('from', 'to') })
    .pages[0]!;
  expect(runsThrough(frame, 'past', 'node')).toBe(true);
  expect(runsThrough(joined, 'again', 'node')).toBe(false);
  // `part` is a member of `node`, so its line has to cross the container to get out.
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
  // This edit starts from the page with the detour, so the line must be straightened again, not
  // just left alone.
  const back = edit({ ...doc, pages: [there] }, (_, { shapes }) => Object.assign(shapes.node!, { y: 6 }));
  expect(back.shapes.past!.route).toHaveLength(2);
});
