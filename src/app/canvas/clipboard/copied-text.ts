import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { fieldContext } from '../../render/field-context.ts';
import { shownWords } from '../../render/shown-words.ts';
import { isTableCell } from '../text/table-cells.ts';
import { type ClipboardPayload, clipboardDoc } from './payload.ts';

/** Cells of one row differ less than this in height, in inches. */
const SAME_ROW = 0.01;

const quoted = (text: string): string => (/[\t\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** The texts of a table's cells in its rows and columns, as spreadsheets copy them. */
function tableText(cells: readonly Shape[]): string {
  const rows: Shape[][] = [];
  for (const cell of [...cells].sort((a, b) => a.y - b.y)) {
    const row = rows.at(-1);
    if (row && cell.y - row[0]!.y < SAME_ROW) row.push(cell);
    else rows.push([cell]);
  }
  const textsOf = (row: Shape[]) => row.sort((a, b) => a.x - b.x).map(cell => quoted(plainTextOf(cell)));
  return rows.map(row => textsOf(row).join('\t')).join('\n');
}

/** What is seen of the texts of copied shapes, for programs that take only text. */
export function copiedText(payload: ClipboardPayload): string {
  const { root, shapes } = payload;
  const copied = root.map(id => shapes[id]!);
  if (copied.length > 1 && copied.every(isTableCell)) return tableText(copied);
  const { doc, page } = clipboardDoc(payload);
  const fields = fieldContext(doc, page, store.fileName);
  const textsOf = (shape: Shape): string[] => [
    shownWords(doc, page, shape, fields),
    ...(shape.children ?? []).flatMap(id => (page.shapes[id] ? textsOf(page.shapes[id]) : [])),
  ];
  return copied
    .flatMap(textsOf)
    .filter(text => text !== '')
    .join('\n');
}
