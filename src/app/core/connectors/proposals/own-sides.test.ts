/*
 * Divides a phase of a swimlane drawing in two and checks that a connector far from needing a
 * change keeps its route point for point.
 */
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';

test('a line that arrives on a side of its own stays there when a phase is divided above it', () => {
  const lane = (x: number, ...members: string[]) =>
    box(x, 8.47, 1.75, 14.57, {
      sol: { cff: 'lane', dir: 'v' },
      cont: { kind: 'swimlane', members, heading: 'top', headingSize: 0.4, margin: 0.1, autoResize: 'none' },
    });
  const step = (x: number, y: number, memberOf: string) => box(x, y, 1, 0.75, { memberOf });
  const doc = drawing({
    ...{ left: lane(5.16, 'over', 'a'), middle: lane(6.91, 'other'), right: lane(8.66, 'b', 'c') },
    phase: box(6, 10.365, 11, 10.77, { sol: { cff: 'phase', dir: 'v' } }),
    ...{ over: step(5.16, 7.89, 'left'), other: step(6.91, 9.04, 'middle') },
    ...{ a: step(5.16, 9.04, 'left'), b: step(8.66, 9.04, 'right'), c: step(8.66, 10.22, 'right') },
    ...{ yes: line('over', 'a'), no: line('other', 'a'), ab: line('a', 'b'), bc: line('b', 'c') },
  });
  const before = doc.pages[0]!.shapes.ab!.route;
  // The left edge of b: 8.66 less half its width of 1. This makes sure that the line had that side
  // before the edit, or the comparison below would prove little.
  expect(before!.at(-1)!.x).toBeCloseTo(8.16);
  const ended = edit(doc, (_, page) => {
    // The two phases cover what the one did, 4.98 to 15.75, and meet at 8.5. The steps a and b
    // begin at 8.665, so they stay below the divide.
    Object.assign(page.shapes.phase!, { y: 6.74, h: 3.52 });
    page.shapes.next = box(6, 12.125, 11, 7.25, { sol: { cff: 'phase', dir: 'v' } })('next', page);
    page.root.push('next');
  });
  expect(ended.shapes.ab!.route).toEqual(before);
});
