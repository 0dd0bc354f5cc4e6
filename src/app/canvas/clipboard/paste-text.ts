import { placeBasic } from '../../core/masters/place.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Point, RichText, TabStop } from '../../core/types/index.ts';
import { freePlace } from '../../ui/view-area.ts';

/** The guess at a character's width and a line's height in inches, for text of 11 points. */
const CHARACTER = 0.085;
const LINE = 0.2;

/** The widest box, in inches; cells may have the whole page. */
const WIDEST = 6;

/** Puts a text box with the text on the page. */
export function pasteText(plain: string, given?: Point, rich?: RichText): void {
  const text = rich ?? textOf(plain.replace(/\r\n?/g, '\n'));
  const sizes = rich?.paras.flatMap(({ runs }) => runs.map(({ s }) => s?.size ?? 11)) ?? [];
  const scale = Math.max(1, ...sizes.map(size => size / 11));
  const rows = text.paras.map(({ runs }) =>
    runs
      .map(({ t }) => t)
      .join('')
      .split('\t'),
  );
  const columns = columnWidths(rows, CHARACTER * scale);
  const widest = columns.length > 1 ? store.docPage.w : WIDEST;
  const w = Math.min(
    widest,
    Math.max(
      1,
      columns.reduce((sum, width) => sum + width, 0),
    ),
  );
  const h = Math.max(0.3, rows.length * LINE * scale + 0.1);
  const tabs = stopsBetween(columns);
  const at = given ?? freePlace({ w, h }, true);
  store.exec('Paste', (doc, page) => {
    const box = placeBasic(doc, page, 'text', at.x, at.y, w, h);
    box.text = text;
    box.style = { ...box.style, para: { ...box.style?.para, align: 'left', ...(tabs.length > 0 && { tabs }) } };
    return [box.id];
  });
}

/** How wide the cells of each column are, in inches; one column for text without tabs. */
function columnWidths(rows: readonly string[][], character: number): number[] {
  const lengths: number[] = [];
  for (const row of rows) {
    for (const [i, cell] of row.entries()) lengths[i] = Math.max(lengths[i] ?? 0, cell.length);
  }
  const gap = lengths.length > 1 ? 1 : 0;
  return lengths.map(length => (length + gap) * character);
}

/** The places where the columns behind the first begin. */
function stopsBetween(columns: readonly number[]): TabStop[] {
  let pos = 0;
  return columns.slice(0, -1).map(width => {
    pos += 72 * width;
    return { pos, align: 'left' };
  });
}
