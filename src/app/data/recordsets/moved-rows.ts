import type { DataRow, Doc, Page, Recordset, Shape } from '../../core/types/index.ts';
import { canBeLinked, compared, inShort, SHAPE_TEXT, saidBy } from './auto-link.ts';
import { rowsById } from './recordset.ts';
import { linkedTo, type Relinked, released, rowSaying } from './relink.ts';
import { matchOf } from './row-names.ts';

/** A recordset before and after its table was read again. */
export interface Renewed {
  old: Recordset;
  now: Recordset;
}

const sayings = new WeakMap<Page, Map<string, Set<string>>>();

/** All that shapes of a plain page say in a field. */
function sayingsOf(page: Page, field: string): ReadonlySet<string> {
  const known = sayings.get(page) ?? new Map<string, Set<string>>();
  sayings.set(page, known);
  const said = known.get(field) ?? new Set(Object.values(page.shapes).map(shape => saidBy(shape, field)));
  known.set(field, said);
  return said;
}

/** The row that a shape was linked to before a refresh. */
export const rowBefore = ({ old }: Renewed, id: string): DataRow | undefined =>
  rowsById(old).get(id) ?? old.gone?.find(row => row.id === id);

/**
 * A copy that is called like another row, but was left with the row of its original, gets its own. Who links a row to what
 * has another name means it, as long as no other shape stands for that row.
 */
function ownRow(doc: Doc, now: Recordset, shape: Shape): Relinked | undefined {
  const { dlink, sol } = shape;
  if (!dlink || sol?.org) return undefined;
  const match = matchOf(now, shape) ?? { column: now.key, field: SHAPE_TEXT };
  const said = saidBy(shape, match.field);
  const says = compared(rowsById(now).get(dlink.row)?.cells[match.column]);
  const own = said && says && said !== says ? rowSaying(now, match.column, said) : undefined;
  const isOriginal = (other: Shape) =>
    other.dlink?.rs === now.id && other.dlink.row === dlink.row && saidBy(other, match.field) === says;
  return own && doc.pages.some(({ shapes }) => Object.values(shapes).some(isOriginal))
    ? linkedTo(shape, now, own, { ...dlink, match })
    : undefined;
}

/** Whether a row is another one of the old table with a new number: those below a deleted row move up. */
function tookOver({ old }: Renewed, { id, cells }: DataRow, column: string): boolean {
  const was = /^\d+$/.test(cells[old.key] ?? '') ? rowSaying(old, column, compared(cells[column])) : undefined;
  return (
    Boolean(was) && was!.id !== id && old.columns.every(name => name === old.key || was!.cells[name] === cells[name])
  );
}

/**
 * What becomes of a shape whose row was found by what it says, once the table was read again: the row may have gone to
 * another shape, as people do who move to another room. Nothing as long as it says the same, or can't be told.
 */
export function followed(doc: Doc, renewed: Renewed, shape: Shape): Relinked | 'differs' | 'gone' | undefined {
  const { old, now } = renewed;
  const { dlink } = shape;
  const own = ownRow(doc, now, shape);
  if (own) return own;
  if (!dlink?.match || !now.columns.includes(dlink.match.column)) return undefined;
  const { column, field } = dlink.match;
  const said = saidBy(shape, field);
  const [before, row] = [rowBefore(renewed, dlink.row), rowsById(now).get(dlink.row)];
  const says = compared(row?.cells[column]);
  if (row && (inShort(says) === inShort(said) || says === compared(before?.cells[column]))) return undefined;
  const other = rowSaying(now, column, said);
  // One of several that said the same before is another shape's.
  const isOthers = other && other.id !== dlink.row && compared(rowsById(old).get(other.id)?.cells[column]) === said;
  if (isOthers && !row) return undefined;
  if (other && !isOthers) return linkedTo(shape, now, other, dlink);
  if (!row) return undefined;
  if (tookOver(renewed, row, column)) return 'gone';
  const isElsewhere = doc.pages.some(page => sayingsOf(page, field).has(says));
  return isElsewhere ? released(shape, dlink, old, before) : 'differs';
}

/** The shapes without a link that say what a new or changed row does, where linked ones say their rows so. */
export function newcomers(doc: Doc, { old, now }: Renewed): { page: number; id: string; relinked: Relinked }[] {
  const linked = doc.pages.flatMap(({ shapes }) => Object.values(shapes).filter(({ dlink }) => dlink?.rs === now.id));
  const matches = new Map(
    linked.flatMap(shape => {
      const match = matchOf(now, shape);
      return match ? [[JSON.stringify(match), match] as const] : [];
    }),
  );
  return [...matches.values()].flatMap(match => {
    const isNew = ({ id, cells }: DataRow) =>
      compared(rowsById(old).get(id)?.cells[match.column]) !== compared(cells[match.column]);
    return doc.pages.flatMap(({ shapes }, page) =>
      Object.values(shapes).flatMap(shape => {
        const said = shape.dlink || !canBeLinked(shape) ? '' : saidBy(shape, match.field);
        const row = said ? rowSaying(now, match.column, said) : undefined;
        const link = { rs: now.id, row: '', match };
        return row && isNew(row) ? { page, id: shape.id, relinked: linkedTo(shape, now, row, link) } : [];
      }),
    );
  });
}
