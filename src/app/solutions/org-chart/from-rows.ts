import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import type { DataField, Doc, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { fieldKey } from '../../data/fields.ts';
import { cardText, withValue } from './fields.ts';
import { layoutOrgPage } from './layout.ts';
import { directReports, managerOf, masterOfType, orgShapes, POSITION_TYPES } from './positions.ts';
import { addReportLine, addSolution } from './reporting.ts';

/** The columns of a table of people, by their places in its header. */
export interface OrgColumns {
  name: number;
  title?: number;
  type?: number;
  /** What others name this person by; found when missing. */
  id?: number;
  reportsTo?: number;
}

/** The shape data of a row: fields that the position has, whatever the case of their names, and one for each other column. */
function rowData(fields: readonly DataField[], header: readonly string[], row: readonly string[]): DataField[] {
  const data = [...fields];
  for (const [i, column] of header.entries()) {
    const wanted = column.trim().toLowerCase();
    const at = data.findIndex(({ key, label }) => key.toLowerCase() === wanted || label.toLowerCase() === wanted);
    const value = row[i]?.trim() ?? '';
    if (at >= 0) data[at] = { ...data[at]!, value };
    else if (wanted) data.push({ key: fieldKey(column.trim()), label: column.trim(), type: 'string', value });
  }
  return data;
}

const cellOf = (row: readonly string[], column: number | undefined): string =>
  column === undefined ? '' : (row[column]?.trim() ?? '');

/** The column by which people name their managers: the one in which most of these are found, each only once. */
function managersColumn(people: readonly (readonly string[])[], { name, reportsTo }: OrgColumns): number {
  const found = (column: number) => {
    const all = people.map(row => cellOf(row, column).toLowerCase()).filter(Boolean);
    const values = new Set(all);
    const isOwn = column === name || (column !== reportsTo && values.size === all.length);
    return isOwn ? people.filter(row => values.has(cellOf(row, reportsTo).toLowerCase())).length : -1;
  };
  const width = Math.max(0, ...people.map(({ length }) => length));
  const counts = Array.from({ length: width }, (_, column) => found(column));
  const most = Math.max(...counts);
  return counts[name] === most ? name : counts.indexOf(most);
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
  const people = rows.filter(row => cellOf(row, columns.name) !== '');
  const idColumn = columns.id ?? managersColumn(people, columns);
  const byName = new Map<string, string>();
  const byId = new Map<string, string>();
  const keep = (index: Map<string, string>, key: string, id: string) => {
    if (key && !index.has(key.toLowerCase())) index.set(key.toLowerCase(), id);
  };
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
    keep(byName, name, shape.id);
    keep(byId, cellOf(row, idColumn) || name, shape.id);
    return shape.id;
  });

  const lines: string[] = [];
  for (const [i, row] of people.entries()) {
    const wanted = cellOf(row, columns.reportsTo).toLowerCase();
    const manager = byId.get(wanted) ?? byName.get(wanted);
    if (manager && manager !== ids[i]) lines.push(addReportLine(doc, page, manager, ids[i]!).id);
  }
  const own = new Set(lines);
  page.root = [...lines, ...plain(page).root.filter(id => !own.has(id))];
  addSolution(doc);
  stackTeams(page, ids);
  layoutOrgPage(doc, page, { fresh: ids });
  return ids;
}
