/*
 * Checks how shapes are numbered for the file and how formulas, style sheets and tab stops are
 * written with such numbers. Everything runs on small drawings in memory, without writing a file.
 */
import { expect, test } from 'vitest';
import { box, drawing, group } from '../../../core/testing/drawing.ts';
import { renumberSheetRefs, styleAttrs, tabCells, visioShapeIds } from './shape-cells.ts';

test('formulas follow the shapes to their new numbers', () => {
  const tank = { name: 'Tank' };
  const shapes = {
    s7: box(1, 1),
    s8: box(2, 1, 1, 1, tank),
    s9: group(1, 1, 2, 2, ['s7', 's8']),
    s3: box(5, 5, 1, 1, tank),
  };
  const page = drawing(shapes).pages[0]!;
  const numbers = visioShapeIds(page);
  // The group comes first though it was declared after its members, and s3 follows once they are
  // done.
  expect([...numbers]).toEqual([
    ['s9', 1],
    ['s7', 2],
    ['s8', 3],
    ['s3', 4],
  ]);
  // The ids s7 and s3 have the numbers 2 and 4. Sheet.99 names no shape and stays, as does the
  // text in quotation marks.
  expect(renumberSheetRefs('Sheet.7!Width+Box.3!PinX+Sheet.99!PinY+"Sheet.7!"', page, numbers)).toBe(
    'Sheet.2!Width+Sheet.4!PinX+Sheet.99!PinY+"Sheet.7!"',
  );
  // Both are called so; the first is meant, as on the page.
  expect(renumberSheetRefs("Tank!Width+'Tank'!Height+ThePage!PageWidth", page, numbers)).toBe(
    'Sheet.3!Width+Sheet.3!Height+ThePage!PageWidth',
  );
});

test('shapes name their style sheets behind those that every file has', () => {
  const doc = drawing({ a: box(1, 1, 1, 1, { styleRefs: { line: 'y', text: 'gone' } }) });
  doc.styles = ['x', 'y'].map(id => ({ id, name: id, includes: {}, style: {} }));
  // Style y has index 1 behind four standard sheets: 4 + 1 = 5. The unknown text style and the
  // missing fill fall back to 2.
  expect(styleAttrs(doc, doc.pages[0]!.shapes.a!, 2)).toEqual({ LineStyle: 5, FillStyle: 2, TextStyle: 2 });
});

test('tab stops are numbered cells', () => {
  // 36 points are 36/72 = 0.5 inches, and decimal is the fourth alignment, counted from 0.
  expect(tabCells([{ pos: 36, align: 'decimal' }])).toEqual([
    { n: 'Position1', v: 0.5, u: 'IN' },
    { n: 'Alignment1', v: 3 },
  ]);
});
