/*
 * Checks that a part wired between two boxes still has its pins on the same line after a half turn
 * or a mirroring. A case draws the boxes and the part, glues a line to each of two pins, notes
 * where the pins are, applies the turn through `edit` and compares. The imports without names run
 * for their side effects only.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { connPoints } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import './index.ts';

const turns = {
  'turned by half': page => rotateShapes(page, ['part'], 180),
  'mirrored across': page => flipShapes(page, ['part'], true),
  'mirrored upside down': page => flipShapes(page, ['part'], false),
} satisfies Record<string, (page: Page) => void>;

test.each<[master: string, how: keyof typeof turns, keepsSides: boolean]>([
  ['el.lamp', 'turned by half', true],
  ['semi.resistor', 'turned by half', true],
  ['xfmr.inductor', 'turned by half', true],
  ['pidv.control', 'turned by half', true],
  ['pidv.control', 'mirrored across', true],
  ['pidv.control', 'mirrored upside down', true],
  ['pidv.controlMotor', 'mirrored upside down', true],
  ['el.diode', 'turned by half', false],
  ['el.battery', 'mirrored across', false],
])('%s, %s, stays in its straight line', (master, how, keepsSides) => {
  const { w, h } = builtinMaster(master)!;
  const doc = drawing({
    left: box(1, 3),
    part: box(4, 3, w, h, { master, geom: undefined }),
    right: box(7, 3),
  });
  // The lines are glued to points 0 and 1, since the order of the pins is what tells a swap from a
  // part that kept its sides.
  const page = edit(doc, (draft, page) => {
    page.shapes.into = line('left', { shape: 'part', point: 0 })('into', page);
    page.shapes.out = line({ shape: 'part', point: 1 }, 'right')('out', page);
    page.root.push('into', 'out');
    void draft;
  });
  const pinsOn = (on: Page) => connPoints(doc, on, on.shapes.part!).map(({ p }) => p);
  const before = pinsOn(page);
  const after = pinsOn(edit({ ...doc, pages: [page] }, (_, draft) => turns[how](draft)));
  // For `el.diode` the order is [1, 0]: after the half turn pin 1 has to be where pin 0 was, and
  // pin 0 where pin 1 was.
  const [first, second] = keepsSides ? [0, 1] : [1, 0];
  expect(after[first]).toEqual({ x: expect.closeTo(before[0]!.x), y: expect.closeTo(before[0]!.y) });
  expect(after[second]).toEqual({ x: expect.closeTo(before[1]!.x), y: expect.closeTo(before[1]!.y) });
});
