import type { LinkMatch, Recordset, Shape } from '../../core/types/index.ts';
import { compared, SHAPE_TEXT, saidBy } from './auto-link.ts';
import { rowsById } from './recordset.ts';

/** Columns that say what a row's own thing is called; others, such as its room, may name what a shape stands for. */
const OWN_NAME = /^(?:(?:host|device|network|computer|server|machine|asset|display|full)[\s_-]*)?name$/i;

/** Whether a column says what the rows of a table are called. */
export const namesRows = ({ key }: Pick<Recordset, 'key'>, column: string): boolean =>
  column === key || OWN_NAME.test(column);

/**
 * The column whose cell a linked shape says, and where it says it: as its row was found, or as it can be seen when the row
 * was put on the shape by hand, or the column has another name now. For plain records only.
 */
export function matchOf(recordset: Recordset, shape: Shape): LinkMatch | undefined {
  const { dlink, sol } = shape;
  const { columns, key, gone } = recordset;
  const match = dlink?.match;
  if (match && columns.includes(match.column)) return match;
  // Cards of people have names of their own for all that they say.
  if (!dlink || sol?.org) return undefined;
  const row = rowsById(recordset).get(dlink.row) ?? gone?.find(({ id }) => id === dlink.row);
  const field = match?.field ?? SHAPE_TEXT;
  const said = saidBy(shape, field);
  const column = [key, ...columns].find(
    name => (match || namesRows(recordset, name)) && said !== '' && compared(row?.cells[name]) === said,
  );
  return column === undefined ? undefined : { column, field };
}
