import { recalcHooks } from '../../core/registries/hooks.ts';
import type { DataField, DataLink, DataRow, Doc, Recordset, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { compared, saidBy } from './auto-link.ts';
import { fieldPlaces, linkedFields } from './link-row.ts';
import { columnsOf, rowsById } from './recordset.ts';

const indexes = new WeakMap<readonly DataRow[], Map<string, Map<string, DataRow>>>();

/** The first row whose cell in a column says something; for plain records only. */
export function rowSaying({ rows }: Pick<Recordset, 'rows'>, column: string, said: string): DataRow | undefined {
  let columns = indexes.get(rows);
  if (!columns) {
    columns = new Map();
    indexes.set(rows, columns);
  }
  let index = columns.get(column);
  if (!index) {
    index = new Map(rows.toReversed().map(row => [compared(row.cells[column]), row]));
    columns.set(column, index);
  }
  return index.get(said);
}

/** What a shape is to have: fields, and a link or none. */
export interface Relinked {
  data: readonly DataField[];
  dlink?: DataLink;
}

/** The link of a shape to another row of the same table. */
export const linkedTo = ({ data }: Shape, recordset: Recordset, row: DataRow, dlink: DataLink): Relinked => ({
  data: linkedFields(data, recordset, row),
  dlink: { ...dlink, row: row.id },
});

/** A shape without its row: values that came from there go, but for what the shape says itself. */
export function released(shape: Shape, { match }: DataLink, recordset: Recordset, row: DataRow | undefined): Relinked {
  const said = match && saidBy(shape, match.field);
  const data = shape.data ?? [];
  const columns = columnsOf(recordset);
  const cells = new Map(fieldPlaces(columns, data).map((at, i) => [at, row?.cells[columns[i]?.name ?? '']]));
  const isOfRow = ({ value }: DataField, at: number) => value === cells.get(at) && compared(value) !== said;
  return { data: data.map((field, at) => (isOfRow(field, at) ? { ...field, value: '' } : field)) };
}

/** Whether other shapes of a drawing stand for a row that was linked to this one, too. */
const hasOther = (doc: Doc, { id, dlink }: Shape, said: string): boolean =>
  doc.pages.some(({ shapes }) =>
    Object.values(shapes).some(
      other =>
        other.id !== id &&
        other.dlink?.rs === dlink?.rs &&
        other.dlink?.row === dlink?.row &&
        saidBy(other, dlink?.match?.field ?? '') === said,
    ),
  );

/**
 * A shape that says something else now, such as a room of a copied floor, shows the row that says the same. Where there is
 * none, a copy shows nothing; the only shape of a row keeps it.
 */
function matchAgain(doc: Doc, shape: Shape): Relinked | undefined {
  const { dlink } = shape;
  const recordset = doc.recordsets.find(({ id }) => id === dlink?.rs);
  if (!dlink?.match || !recordset?.columns.includes(dlink.match.column)) return undefined;
  const { column, field } = dlink.match;
  const said = saidBy(shape, field);
  const row = rowsById(recordset).get(dlink.row);
  const says = compared(row?.cells[column]);
  if (says === said) return undefined;
  const other = rowSaying(recordset, column, said);
  if (other) return linkedTo(shape, recordset, other, dlink);
  return hasOther(doc, shape, says) ? released(shape, dlink, recordset, row) : undefined;
}

recalcHooks.add((draft, before, page, changed, base, isGoingOn) => {
  if (!before || isGoingOn) return;
  for (const id of changed) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was || !now?.dlink?.match || (was.text === now.text && was.data === now.data)) continue;
    const { field } = now.dlink.match;
    if (saidBy(was, field) === saidBy(now, field)) continue;
    const relinked = matchAgain(original(draft), now);
    if (relinked) relink(page.shapes[id]!, relinked);
  }
});

/** A recordset before and after its table was read again. */
export interface Renewed {
  old: Recordset;
  now: Recordset;
}

/** The row that a shape was linked to before a refresh. */
export const rowBefore = ({ old }: Renewed, id: string): DataRow | undefined =>
  rowsById(old).get(id) ?? old.gone?.find(row => row.id === id);

/**
 * What becomes of a shape whose row was found by what it says, once the table was read again: the row may have gone to
 * another shape, as people do who move to another room. Nothing as long as it says the same, or can't be told.
 */
export function followed(doc: Doc, renewed: Renewed, shape: Shape): Relinked | 'differs' | undefined {
  const { old, now } = renewed;
  const { dlink } = shape;
  if (!dlink?.match || !now.columns.includes(dlink.match.column)) return undefined;
  const { column, field } = dlink.match;
  const said = saidBy(shape, field);
  const [before, row] = [rowBefore(renewed, dlink.row), rowsById(now).get(dlink.row)];
  const says = compared(row?.cells[column]);
  if (row && (says === said || says === compared(before?.cells[column]))) return undefined;
  const other = rowSaying(now, column, said);
  if (other) return linkedTo(shape, now, other, dlink);
  if (!row) return undefined;
  const isElsewhere = doc.pages.some(({ shapes }) => Object.values(shapes).some(one => saidBy(one, field) === says));
  return isElsewhere ? released(shape, dlink, old, before) : 'differs';
}

/** The shapes without a link that say what a new or changed row does, where rows were found so before. */
export function newcomers(doc: Doc, { old, now }: Renewed): { page: number; id: string; relinked: Relinked }[] {
  const links = doc.pages.flatMap(({ shapes }) => Object.values(shapes).flatMap(({ dlink }) => dlink ?? []));
  const matches = new Map(
    links.flatMap(({ rs, match }) =>
      match && rs === now.id
        ? [
            [
              `${match.column}
${match.field}`,
              match,
            ],
          ]
        : [],
    ),
  );
  return [...matches.values()].flatMap(match => {
    const isNew = ({ id, cells }: DataRow) =>
      compared(rowsById(old).get(id)?.cells[match.column]) !== compared(cells[match.column]);
    return doc.pages.flatMap(({ shapes }, page) =>
      Object.values(shapes).flatMap(shape => {
        const said = shape.dlink || shape.kind === 'line' ? '' : saidBy(shape, match.field);
        const row = said ? rowSaying(now, match.column, said) : undefined;
        const link = { rs: now.id, row: '', match };
        return row && isNew(row) ? { page, id: shape.id, relinked: linkedTo(shape, now, row, link) } : [];
      }),
    );
  });
}

/** Gives a draft shape its other row. */
export function relink(shape: Shape, { data, dlink }: Relinked): void {
  shape.data = data as DataField[];
  if (dlink) shape.dlink = dlink;
  else delete shape.dlink;
}
