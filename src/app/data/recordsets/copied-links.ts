import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, LinkMatch, Page, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { canBeLinked, compared, SHAPE_TEXT, saidBy } from './auto-link.ts';
import { fieldPlaces } from './link-row.ts';
import { columnsOf, rowsById } from './recordset.ts';
import { linkedTo, type Relinked, released, relink, rowSaying } from './relink.ts';
import { matchOf } from './row-names.ts';

const numbersIn = (name: string) => (name.match(/\d+/g) ?? []).join(' ');

/**
 * Whether a shape that has another name now is a copy of one that stands for the row. A thing that is shown on several pages
 * may be called otherwise on one of them, as long as the numbers in its name stay: "srv-101 (Backup)" is srv-101.
 */
function isCopy(doc: Doc, page: string, { id, dlink }: Shape, field: string, was: string, is: string): boolean {
  const mayBeElsewhere = numbersIn(was) !== numbersIn(is);
  const isOriginal = (other: Shape) =>
    other.dlink?.rs === dlink?.rs && other.dlink?.row === dlink?.row && saidBy(other, field) === was;
  return doc.pages.some(({ id: at, shapes }) =>
    at === page
      ? Object.values(shapes).some(other => other.id !== id && isOriginal(other))
      : mayBeElsewhere && Object.values(shapes).some(isOriginal),
  );
}

/**
 * A shape that says something else now, such as a room of a copied floor, shows the row that says the same. Where there is
 * none, a copy shows nothing; the only shape of a row keeps it.
 */
function matchAgain(doc: Doc, page: string, was: Shape, shape: Shape): Relinked | undefined {
  const recordset = doc.recordsets.find(({ id }) => id === shape.dlink?.rs);
  const match = recordset && was.dlink?.rs === recordset.id && matchOf(recordset, was);
  if (!match) return undefined;
  const { column, field } = match;
  const said = saidBy(shape, field);
  if (saidBy(was, field) === said) return undefined;
  const dlink = { ...shape.dlink!, match };
  const row = rowsById(recordset).get(dlink.row);
  const says = compared(row?.cells[column]);
  if (says === said) return undefined;
  const other = rowSaying(recordset, column, said);
  if (other) return linkedTo(shape, recordset, other, dlink);
  return isCopy(doc, page, shape, field, says, said) ? released(shape, dlink, recordset, row) : undefined;
}

/** How shapes of a drawing say their rows of a table. */
function usualMatch({ pages, recordsets }: Doc, rs: string): LinkMatch | undefined {
  const recordset = recordsets.find(({ id }) => id === rs)!;
  for (const { shapes } of pages) {
    for (const shape of Object.values(shapes)) {
      const match = shape.dlink?.rs === rs ? matchOf(recordset, shape) : undefined;
      if (match) return match;
    }
  }
  return undefined;
}

/** The row of a shape whose values went with its old name, once it is called like a row again. */
function foundAgain(doc: Doc, was: Shape, shape: Shape): Relinked | undefined {
  const { data = [], sol, text } = shape;
  if (text === was.text || data.length === 0 || sol?.org || !canBeLinked(shape)) return undefined;
  const old = saidBy(was, SHAPE_TEXT);
  for (const recordset of doc.recordsets) {
    const places = fieldPlaces(columnsOf(recordset), data);
    if (!places.every(at => data[at] && (!data[at].value || compared(data[at].value) === old))) continue;
    const match = usualMatch(doc, recordset.id);
    const row = match && rowSaying(recordset, match.column, saidBy(shape, match.field));
    if (row) return linkedTo(shape, recordset, row, { rs: recordset.id, row: row.id, match });
  }
  return undefined;
}

const relinkedOn = (doc: Doc, { id }: Page, was: Shape, now: Shape): Relinked | undefined =>
  now.dlink ? was.dlink && matchAgain(doc, id, was, now) : was.dlink ? undefined : foundAgain(doc, was, now);

recalcHooks.add(({ doc: draft, before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn || draft.recordsets.length === 0) return;
  for (const id of changed) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was || !now || (was.text === now.text && was.data === now.data)) continue;
    const relinked = relinkedOn(original(draft), base, was, now);
    if (relinked) relink(page.shapes[id]!, relinked);
  }
});
