/*
 * Checks that partitions that touch and are equally high grow together when one makes room for a
 * new member. Importing partition-rows.ts registers the hook that evens them out.
 */
import { expect, test } from 'vitest';
import { setContainer } from '../../core/pages/containers.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import './partition-rows.ts';

test('partitions side by side stay as high as each other when one grows for an action, others stay as they are', () => {
  const partition = (x: number, y = 4) =>
    box(x, y, 2, 4, {
      master: 'uml.act.partition',
      cont: { kind: 'container', members: [], heading: 'top', headingSize: 0.35, margin: 0.15, autoResize: 'expand' },
    });
  const doc = drawing({
    a: partition(2),
    b: partition(4),
    c: partition(6),
    lower: partition(8, 5),
    first: box(4, 2.3, 1, 0.6),
  });
  const page = edit(doc, (_, draft) => setContainer(draft, 'first', 'b'));
  const sides = ({ shapes }: Page) =>
    ['a', 'b', 'c', 'lower'].map(id => [shapes[id]!.y - shapes[id]!.h / 2, shapes[id]!.y + shapes[id]!.h / 2]);
  const [a, b, c, lower] = sides(page);
  // The action's top edge is at 2.3 - 0.3 = 2. The heading of 0.35 and the margin of 0.15 go above
  // it, which brings the top of b to about 1.5.
  expect(b![0]).toBeLessThan(1.6);
  expect([a, c]).toEqual([b, b].map(side => side!.map(at => expect.closeTo(at))));
  // It touches c, but its top is at 3 instead of 2, so it isn't in the row.
  expect(lower).toEqual([3, 7]);
});
