import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Recordset, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { atOnce, type Pieces } from '../../lib/pieces.ts';
import { dataValue } from '../fields.ts';
import { linkRow } from './link-row.ts';

/** Stands for the text of shapes where a field of theirs is named. */
export const SHAPE_TEXT = '#text';

export const compared = (text = ''): string => text.trim().toLowerCase();

/** What a shape says in a field, as it is compared with the cells of rows. */
export const saidBy = (shape: Shape, field: string): string =>
  compared(field === SHAPE_TEXT ? plainTextOf(shape) : dataValue(shape, field));

export const canBeLinked = ({ kind, sol }: Shape): boolean => kind !== 'line' && kind !== 'guide' && !sol?.background;

/** The shapes of a page that rows of a recordset can be linked to, by what stands in a field of theirs. */
function shapesByValue(page: Page, rs: string, field: string, ids?: readonly string[]): Map<string, Shape[]> {
  const found = new Map<string, Shape[]>();
  const among = ids && new Set(ids);
  for (const shape of Object.values(page.shapes)) {
    if (!canBeLinked(shape) || among?.has(shape.id) === false) continue;
    const value = saidBy(shape, field);
    // What shows the rows of another table goes on doing so.
    if (!value || (shape.dlink && shape.dlink.rs !== rs)) continue;
    const same = found.get(value);
    if (same) same.push(shape);
    else found.set(value, [shape]);
  }
  return found;
}

/** The first row for each of the wanted values. */
function* rowsOf(
  recordset: Recordset,
  column: string,
  wanted: ReadonlyMap<string, unknown>,
): Pieces<Map<string, string>> {
  const rows = new Map<string, string>();
  for (const [at, { id, cells }] of recordset.rows.entries()) {
    const value = compared(cells[column] ?? '');
    if (wanted.has(value) && !rows.has(value)) rows.set(value, id);
    if (at % 1000 === 0) yield;
  }
  return rows;
}

/** The column whose values stand on the most shapes of a page; nothing when none has one there. */
export function* bestMatch(page: Page, recordset: Recordset, field: string): Pieces<string | undefined> {
  const shapes = shapesByValue(page, recordset.id, field);
  if (shapes.size === 0) return undefined;
  const { key, columns } = recordset;
  let best: string | undefined;
  let most = 0;
  for (const column of new Set([key, ...columns])) {
    const rows = yield* rowsOf(recordset, column, shapes);
    const count = [...rows.keys()].reduce((sum, value) => sum + shapes.get(value)!.length, 0);
    if (count <= most) continue;
    most = count;
    best = column;
  }
  return best;
}

/** Links the shapes of a draft page whose text or field equals a cell of the column; gives their ids. */
export function autoLinkShapes(
  page: Page,
  recordset: Recordset,
  column: string,
  field = SHAPE_TEXT,
  ids?: readonly string[],
): string[] {
  const shapes = shapesByValue(original(page), recordset.id, field, ids);
  const rows = atOnce(rowsOf(original(recordset), column, shapes));
  const linked: string[] = [];
  for (const [value, row] of rows) {
    for (const { id } of shapes.get(value)!)
      if (linkRow(page.shapes[id]!, recordset, row, { column, field })) linked.push(id);
  }
  return linked;
}

/** How many of the shapes are linked to a recordset now: protected ones stayed as they were. */
export const countLinked = ({ shapes }: Page, rs: string, ids: readonly string[]): number =>
  ids.filter(id => shapes[id]?.dlink?.rs === rs).length;
