/*
 * Turns one class of a small diagram and checks that no connector then runs through the texts at
 * the ends of another.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../model/bounds.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { isStruckBy } from './struck-texts.ts';

test('a line makes way for the multiplicities of another one whose class is turned', () => {
  const relation = (from: string, to: string) =>
    line(from, to, { style: { line: { endArrow: 0 } }, sol: { ends: { b: '1', e: '0..*' } } });
  const doc = drawing({
    loan: box(2.1, 1.8, 1.6, 0.9),
    reader: box(4.6, 1.6, 1.6, 0.9),
    book: box(2.1, 3.35, 1.6, 0.9),
    has: relation('loan', 'book'),
    likes: relation('book', 'reader'),
    writes: relation('reader', 'book'),
    of: relation('book', 'loan'),
    other: box(4.8, 3.45, 1.6, 0.9),
  });
  // Turned, the box of 1.6 by 0.9 reaches from y 1.0 to 2.6 instead of 1.35 to 2.25, so the gap
  // above `book` shrinks from 0.65 to 0.3.
  const page = edit(doc, (_, page) => Object.assign(page.shapes.loan!, { angle: 90 }));
  const lines = Object.values(page.shapes).filter(({ conn }) => conn);
  // Pairs are tried in both orders, as either line may strike the other's texts.
  const struck = lines.flatMap(one =>
    lines.filter(other => other !== one && isStruckBy(one, pageRoutePoints(page, one), pageRoutePoints(page, other))),
  );
  expect(struck).toEqual([]);
});
