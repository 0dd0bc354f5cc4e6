import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { compared, saidBy } from './auto-link.ts';
import { rowsById } from './recordset.ts';
import { linkedTo, type Relinked, released, relink, rowSaying } from './relink.ts';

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

recalcHooks.add(({ doc: draft, before, page, changed, base, isGoingOn }) => {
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
