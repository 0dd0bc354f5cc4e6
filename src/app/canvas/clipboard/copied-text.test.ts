/*
 * Runs copied text through the store and the clipboard payload, once as a table that is pasted
 * back and once as nested groups.
 */
import { expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { parseDelimited } from '../../lib/tables/delimited.ts';
import { tableCells } from '../text/table-cells.ts';
import { copiedText } from './copied-text.ts';
import { pasteIntoCells } from './paste-into-cells.ts';
import { parsePayload, selectionPayload } from './payload.ts';

test('cells of a table are copied in rows and columns, and spread from the cell into which they are pasted', () => {
  // Without this predicate the cells would not count as a table's, and their texts would be joined
  // by line breaks alone.
  tableCells.push(({ beh }) => beh?.oneLine !== undefined);
  const cell = (x: number, y: number, text: string) =>
    box(x, y, 1, 0.2, { beh: { oneLine: 'only' }, text: textOf(text) });
  // Heights 0.5 and 0.7 differ by more than the 0.01 tolerance, so these make two rows.
  const cells = {
    a: cell(0.5, 0.5, 'Plan'),
    b: cell(1.5, 0.5, '"2d"'),
    c: cell(0.5, 0.7, ''),
    d: cell(1.5, 0.7, '3d'),
  };
  store.setDoc(drawing({ ...cells, chart: group(3, 3, 2, 1, Object.keys(cells)) }));
  // Selected out of order, so that rows and columns must come from positions.
  store.select(['d', 'a', 'b', 'c']);
  const payload = selectionPayload()!;
  const text = copiedText(payload);
  const rows = [
    ['Plan', '"2d"'],
    ['', '3d'],
  ];
  // Quotes are doubled on copying, "2d" becoming """2d""", and the empty cell keeps its column.
  expect(parseDelimited(text, '\t')).toEqual(rows);
  store.select(['c']);
  // With one cell selected, the whole delimited text goes into it.
  pasteIntoCells({ shapes: parsePayload(JSON.stringify(payload)), text });
  expect(parseDelimited(plainTextOf(store.docPage.shapes.c), '\t')).toEqual(rows);
});

test('a group is copied with the texts of its members', () => {
  const shapes = { a: box(1, 1, 1, 1, 'first'), b: box(3, 1, 1, 1, 'second'), c: box(5, 1, 1, 1, 'third') };
  store.setDoc(drawing({ ...shapes, inner: group(2, 1, 3, 1, ['a', 'b']), outer: group(3, 1, 5, 1, ['inner', 'c']) }));
  store.select(['outer']);
  // Groups add no blank lines, as empty texts are dropped.
  expect(copiedText(selectionPayload()!)).toBe('first\nsecond\nthird');
});
