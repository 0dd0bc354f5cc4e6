/*
 * Checks how the lines at a decision share its sides, by routing small flowcharts and either
 * counting the crossings of two answers or comparing the points where lines begin. Answers are
 * connectors with a text, and line factories can be reused in several drawings since they make
 * their shape when they get an id and a page.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../../model/bounds.ts';
import { textOf } from '../../model/rich-text.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import type { Page } from '../../types/index.ts';
import { areCrossing, legsOf } from '../reading/legs.ts';

const decision = (x: number, y: number) => box(x, y, 1, 0.75, { master: 'flow.decision' });
const answer = (from: string, to: string, text: string) => line(from, to, { text: textOf(text) });

function crossings(page: Page, a: string, b: string): number {
  const [legs, others] = [a, b].map(id => legsOf(page.shapes[id]!, pageRoutePoints(page, page.shapes[id]!)));
  // Counts legs of a that cross b, so one leg that crosses b twice counts once. The result is zero
  // exactly when no legs cross.
  return legs!.filter(leg => others!.some(other => areCrossing(leg, other))).length;
}

test('two answers of a decision change sides rather than cross, whichever was drawn first', () => {
  const shapes = { ok: decision(3, 1), next: box(5, 2.4), behind: box(5, 3.8) };
  const [yes, no] = [answer('ok', 'next', 'Yes'), answer('ok', 'behind', 'No')];
  for (const lines of [
    { yes, no },
    { no, yes },
  ])
    expect(crossings(drawing({ ...shapes, ...lines }).pages[0]!, 'yes', 'no')).toBe(0);
  // One that is drawn later too.
  const page = edit(drawing({ ...shapes, yes }), (_, page) => {
    // Here yes has its way already when no comes in, unlike above, where both are in the drawing
    // from the start. The shape also has to go into the root list.
    page.shapes.no = no('no', page);
    page.root.push('no');
  });
  expect(crossings(page, 'yes', 'no')).toBe(0);
});

test('a line that leads back to a decision leaves the side to an answer that would cross another one else', () => {
  const shapes = { start: box(5, 1), ok: decision(5, 2.4), next: box(5, 3.8), retry: box(2.8, 2.65) };
  const answers = { yes: answer('ok', 'next', 'Yes'), no: answer('ok', 'retry', 'No') };
  // The line again stands before the answers and leads from retry to the decision, so it competes
  // with no for the side that faces retry.
  const doc = drawing({ ...shapes, again: line('retry', 'ok'), ...answers, first: line('start', 'ok') });
  expect(crossings(doc.pages[0]!, 'yes', 'no')).toBe(0);
  // What runs straight stays.
  expect(doc.pages[0]!.shapes.first!.route).toHaveLength(2);
});

test.each([
  [5, 4.6],
  [4.4, 5.5],
])('a connector without a text leaves a decision elsewhere than its answers, also to (%d, %d)', (x, y) => {
  // The answers lead straight down to next and straight right to beside. The other box lies below
  // and to the right, so either of their sides would suit the plain line too.
  const shapes = { ok: decision(3, 1), next: box(3, 3), other: box(x, y), beside: box(5, 1) };
  const lines = { yes: answer('ok', 'next', 'Yes'), no: answer('ok', 'beside', 'No'), plain: line('ok', 'other') };
  const { yes, no, plain } = drawing({ ...shapes, ...lines }).pages[0]!.shapes;
  // Route points are compared by value, so a shared begin is found although the points are
  // different objects.
  expect([yes!.route![0], no!.route![0]]).not.toContainEqual(plain!.route![0]);
});
