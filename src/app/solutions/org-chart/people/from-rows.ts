import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { boundsOfIds } from '../../../core/model/bounds.ts';
import type { DataField, Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { fieldKey } from '../../../data/fields.ts';
import { inShort } from '../../../data/recordsets/auto-link.ts';
import { fieldPlaces } from '../../../data/recordsets/link-row.ts';
import { layoutOrgPage } from '../arranging/layout.ts';
import { cardText, withValue } from '../fields.ts';
import { directReports, managerOf, masterOfType, orgShapes, POSITION_TYPES } from '../positions.ts';
import { addReportLine, addSolution, putBehindCards } from '../reporting.ts';
import type { OrgColumns } from './columns.ts';
import { ownNumber } from './own-number.ts';
import { cellOf, staffOf } from './staff.ts';

/** The shape data of a row: the fields that the position has, and one for each other column. */
function rowData(fields: readonly DataField[], header: readonly string[], row: readonly string[]): DataField[] {
  const data = [...fields];
  const names = header.map(column => column.trim());
  const places = fieldPlaces(
    names.map(name => ({ name, key: fieldKey(name), label: name })),
    fields,
  );
  for (const [i, name] of names.entries()) {
    const value = row[i]?.trim() ?? '';
    const field = data[places[i]!];
    if (field) data[places[i]!] = { ...field, value };
    else if (name) data.push({ key: fieldKey(name), label: name, type: 'string', value });
  }
  return data;
}

/**
 * Where all the people at the ends of a chart don't fit on the page side by side, each of their teams becomes a column:
 * a company of a hundred would make a strip that nobody can read.
 */
function stackTeams(page: Page, ids: readonly string[]): void {
  const now = plain(page);
  const isLast = (id: string) => directReports(now, id).length === 0;
  const row = ids.filter(isLast).reduce((sum, id) => sum + now.shapes[id]!.w, 0);
  if (row <= (now.autoBase ?? now).w || (now.layout.org ?? 'h') !== 'h') return;
  for (const id of ids) {
    const team = directReports(now, id);
    if (team.length > 1 && team.every(isLast) && managerOf(now, id) !== undefined) {
      page.shapes[id]!.sol!.orgLayout = 'vr';
    }
  }
}

/** Notes which field of the cards on a draft page says who somebody is. */
function noteNumber(
  page: Page,
  header: readonly string[],
  people: readonly (readonly string[])[],
  named?: number,
): void {
  const at = named ?? ownNumber([...header.entries()], column => people.map(row => inShort(cellOf(row, column))));
  const name = header[at ?? -1]?.trim();
  if (name) page.layout.orgNumber = fieldKey(name);
}

/**
 * Makes an organization chart on a draft page, a position for each row with a name, and lays it out beside what is there;
 * gives the ids of the positions. The first row is the header.
 */
export function orgFromRows(
  doc: Doc,
  page: Page,
  [header = [], ...rows]: readonly (readonly string[])[],
  columns: OrgColumns,
): string[] {
  const now = plain(page);
  const old = boundsOfIds(now, orgShapes(now));
  const at = { x: old ? old.x + old.w + 1 : 1, y: old?.y ?? 1 };
  const { people, managers, idColumn } = staffOf(rows, columns);
  const ids = people.map(row => {
    const type =
      POSITION_TYPES.find(known => known.toLowerCase() === cellOf(row, columns.type).toLowerCase()) ?? 'Position';
    const shape = placeMaster(doc, page, builtinMaster(masterOfType(type))!, at.x, at.y);
    const name = cellOf(row, columns.name);
    const title = cellOf(row, columns.title);
    let data = withValue(withValue(rowData(shape.data ?? [], header, row), 'Name', name), 'Type', type);
    if (columns.title !== undefined) data = withValue(data, 'Title', title);
    shape.data = data;
    shape.text = cardText([name, title].filter(Boolean));
    return shape.id;
  });

  const lines = managers.flatMap((manager, i) =>
    manager === undefined ? [] : addReportLine(doc, page, ids[manager]!, ids[i]!).id,
  );
  noteNumber(page, header, people, columns.name === idColumn ? undefined : idColumn);
  putBehindCards(page, lines);
  addSolution(doc);
  stackTeams(page, ids);
  layoutOrgPage(doc, page, { fresh: ids });
  return ids;
}
