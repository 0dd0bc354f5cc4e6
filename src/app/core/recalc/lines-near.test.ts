/*
 * Moves a box onto the connector between two others and checks that the new route avoids it, on
 * the bare page and within a group.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { routeHitsObstacle } from '../routing/ortho.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test.each<[string, string[]]>([
  ['on the page', []],
  ['in a group', ['a', 'b', 'c', 'l']],
])('a connector makes way for a shape that is moved onto it %s', (_, members) => {
  const shapes = { a: box(1, 1), b: box(7, 1), c: box(4, 4), l: line('a', 'b') };
  // The group is 8 by 6 about (4, 3), so its corner is at (0, 0) and the members' numbers mean the
  // same places in both cases.
  const doc = drawing({ ...shapes, ...(members.length > 0 && { g: group(4, 3, 8, 6, members) }) });
  const page = edit(doc, (_, { shapes }) => {
    shapes.c!.y = 1;
  });
  const { c, l } = page.shapes;
  expect(routeHitsObstacle(pageRoutePoints(page, l!), [shapeBounds(page, c!)])).toBe(false);
});
