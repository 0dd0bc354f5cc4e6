/*
 * Fills org chart cards from the table row to which they have just been linked. A hook on
 * recalculation picks the changed shapes whose link is new or different, finds out which columns
 * hold name, title and type, and writes these to the card. It then lets keepInStep carry the data
 * into the card's text and its synchronized copies, and last sets type and size.
 */
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { recalcHooks } from '../../../core/registries/hooks.ts';
import type { DataRow, Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { rowsById } from '../../../data/recordsets/recordset.ts';
import { fieldOf, fieldsText, shownFields, withValue } from '../fields.ts';
import { setPositionType } from '../position-type.ts';
import { isOrgShape, orgPeople, POSITION_TYPES } from '../positions.ts';
import { sizeAlike } from '../sizes.ts';
import { ORG_ROLES, type OrgColumns } from './columns.ts';
import { keepInStep } from './keep-fields.ts';
import { namingsOf } from './naming.ts';
import { peopleColumns } from './people-columns.ts';

/** The columns that fill the cards of a page: as for the others there, else those that are called so. */
function columnsFor(doc: Doc, page: Page, rs: string) {
  const recordset = plain(doc).recordsets.find(({ id }) => id === rs);
  if (!recordset) return undefined;
  const rows = rowsById(recordset);
  const others = orgPeople(page).filter(id => page.shapes[id]!.dlink?.rs === rs);
  const people = new Map<string, DataRow>();
  for (const id of others) {
    const row = rows.get(page.shapes[id]!.dlink!.row);
    if (row) people.set(id, row);
  }
  const known = peopleColumns(page, people, recordset, namingsOf(page, others));
  const called = (role: keyof OrgColumns) =>
    recordset.columns.find(name => ORG_ROLES.find(one => one.role === role)!.header.test(name));
  // Cards already linked to the table come first. If they tell the name column but no title
  // column, the title stays undefined, so a column that is merely called a title isn't forced on
  // them.
  const columns = {
    name: known.name ?? called('name'),
    title: known.name ? known.title : called('title'),
    type: known.type ?? called('type'),
  };
  return { rows, key: recordset.key, columns, model: others[0], isKnown: known.name !== undefined };
}

// Who is linked to a row of people bears the name that stands there, whatever the column is called.
recalcHooks.add(({ doc, before, page, changed, base }) => {
  // Without a state before the edit there is nothing to compare links with.
  if (!before) return;
  const sources = new Map<string, ReturnType<typeof columnsFor>>();
  for (const id of [...changed]) {
    const { dlink } = base.shapes[id] ?? {};
    const old = before.shapes[id];
    if (!dlink || !isOrgShape(base.shapes[id]) || (old?.dlink?.rs === dlink.rs && old.dlink.row === dlink.row))
      continue;
    const shape = plain(page.shapes[id]!);
    // The state before the edit is read, so the cards being linked now don't count as examples.
    // The test is by has, because undefined is kept too, for a table that isn't found.
    if (!sources.has(dlink.rs)) sources.set(dlink.rs, columnsFor(doc, before, dlink.rs));
    const source = sources.get(dlink.rs);
    const cells = source?.rows.get(dlink.row)?.cells;
    if (!source || !cells) continue;
    // A row that becomes a shape shows what identifies it; a column may have filled the name by then.
    const isNew = !old && (!fieldOf(shape, 'Name') || plainTextOf(shape) === cells[source.key]);
    // A card that was there before is filled if it has no name, or if other cards showed which
    // column holds names. A shape that is new but not made from its row, such as one that already
    // bears another text and name, is left alone.
    if (!isNew && (!old || (fieldOf(shape, 'Name') && !source.isKnown))) continue;
    const said = (column: string | undefined) => cells[column ?? ''] ?? '';
    const { name, title, type } = source.columns;
    if (!said(name)) continue;
    let data = withValue(shape.data, 'Name', said(name));
    if (title) data = withValue(data, 'Title', said(title));
    const next = { ...shape, data };
    // The data must be on the page before keepInStep runs, since it compares and shares what the
    // page holds. It gets the card without the new data as the old state, and so sees a change of
    // fields and not of text.
    page.shapes[id]!.data = data;
    keepInStep(doc, page, shape, next, changed);
    // A new card may still show the row's key while its fields were filled already. keepInStep
    // then finds no changed field and leaves the text, so it is written here in any case.
    const text = isNew && fieldsText(next, shownFields(page));
    if (text) page.shapes[id]!.text = text;
    const position = POSITION_TYPES.find(one => one.toLowerCase() === said(type).toLowerCase());
    if (position && position !== shape.sol!.org) setPositionType(doc, page, id, position);
    if (isNew && source.model) sizeAlike(doc, page, before, source.model, [id]);
  }
});
