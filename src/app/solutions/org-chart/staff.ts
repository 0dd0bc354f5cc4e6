import { compared, inShort } from '../../data/recordsets/auto-link.ts';
import type { OrgColumns } from './columns.ts';

type Row = readonly string[];

export const cellOf = (row: Row, column: number | undefined): string =>
  column === undefined ? '' : (row[column]?.trim() ?? '');

/**
 * What names only one person in a column; nothing where most is shared, as departments are. Some may stand there twice, such
 * as who has two posts.
 */
export function ownValues(column: readonly string[]): ReadonlySet<string> {
  const times = new Map<string, number>();
  for (const value of column) if (value) times.set(value, (times.get(value) ?? 0) + 1);
  const own = [...times.keys()].filter(value => times.get(value) === 1);
  return new Set(own.length * 2 > column.filter(Boolean).length ? own : []);
}

/** The column by which people name their managers: the one in which most of these are found, each only once. */
function managersColumn(people: readonly Row[], { name, reportsTo }: OrgColumns): number {
  const found = (column: number) => {
    if (column === reportsTo) return -1;
    const all = people.map(row => inShort(cellOf(row, column)));
    const values = column === name ? new Set(all.filter(Boolean)) : ownValues(all);
    return people.filter(row => values.has(inShort(cellOf(row, reportsTo)))).length;
  };
  const width = Math.max(0, ...people.map(({ length }) => length));
  const counts = Array.from({ length: width }, (_, column) => found(column));
  const most = Math.max(...counts);
  return counts[name] === most ? name : counts.indexOf(most);
}

/** What tables say of those who have no manager. */
const NOBODY = /^([-–—.?0]+|none|no ?one|nobody|nil|null|n\/?a)$/i;

export interface Staff {
  /** The rows with a name. */
  people: readonly Row[];
  /** The place of each one's manager among them. */
  managers: readonly (number | undefined)[];
  /** Who is named as a manager, but has no row. */
  missing: readonly string[];
}

/** Who the people of a table are, and to whom they report; the rows are those below its header. */
export function staffOf(rows: readonly Row[], columns: OrgColumns): Staff {
  const people = rows.filter(row => cellOf(row, columns.name) !== '');
  const idColumn = columns.id ?? managersColumn(people, columns);
  const byName = new Map<string, number>();
  const byId = new Map<string, number>();
  // Workbooks may have the people's numbers as texts with zeros, and those of the managers without.
  const byNumber = new Map<string, number>();
  const keep = (index: Map<string, number>, key: string, at: number) => {
    if (key && !index.has(compared(key))) index.set(compared(key), at);
  };
  for (const [at, row] of people.entries()) {
    const name = cellOf(row, columns.name);
    keep(byName, name, at);
    keep(byId, cellOf(row, idColumn) || name, at);
    keep(byNumber, inShort(cellOf(row, idColumn)), at);
  }
  const missing = new Map<string, string>();
  const managers = people.map((row, at) => {
    const named = cellOf(row, columns.reportsTo);
    const wanted = compared(named);
    const manager = byId.get(wanted) ?? byName.get(wanted) ?? byNumber.get(inShort(named));
    const isMissing = manager === undefined && named && !NOBODY.test(named);
    if (isMissing && !missing.has(wanted)) missing.set(wanted, named);
    return manager === at ? undefined : manager;
  });
  return { people, managers, missing: [...missing.values()] };
}
