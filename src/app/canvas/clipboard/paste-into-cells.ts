import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { isTableCell } from '../text/table-cells.ts';
import type { ClipboardContents } from './system-clipboard.ts';

/** Whether a shape shows one line, as the cells of charts do. */
const isLine = (shape: Shape | undefined): boolean => shape?.beh?.oneLine !== undefined;

/**
 * Puts a copied text, or the texts of copied cells, into the selected cells; gives whether it did. As many lines or cells
 * as are selected go into one each; from a single cell of a table, several spread over its rows and columns.
 */
export function pasteIntoCells({ shapes, text }: Pick<ClipboardContents, 'shapes' | 'text'>): boolean {
  const cells = store.selShapes;
  if (cells.length === 0 || !cells.every(cell => cell.parent !== undefined && isLine(cell))) return false;
  const copied = shapes?.root.map(id => shapes.shapes[id]);
  if (copied ? !copied.every(isLine) : !text.trim()) return false;
  // The numbers of tasks stand for these, which go to the row that is selected.
  if (copied?.every(cell => cell?.sol?.copiedTasks)) return false;
  const rows = text.replace(/\r\n?/g, '\n').replace(/\n$/, '');
  const whole = rows.trim();
  const lines = whole.split('\n');
  const isSpread = cells.length === 1 || (!copied && lines.length !== cells.length);
  if (isSpread && copied?.length !== 1 && /[\t\n]/.test(whole) && isTableCell(cells[0])) {
    store.exec('Paste', (_, page) => void Object.assign(page.shapes[cells[0]!.id]!, { text: textOf(rows) }));
    return true;
  }
  const texts = copied?.map(shape => plainTextOf(shape)) ?? (lines.length === cells.length ? lines : [whole]);
  store.exec('Paste', (_, page) => {
    for (const [i, { id, beh }] of cells.entries()) {
      const next = texts[i % texts.length]!;
      page.shapes[id]!.text = textOf(beh?.oneLine === 'only' ? next.replace(/\s*\n\s*/g, ' ') : next);
    }
  });
  return true;
}
