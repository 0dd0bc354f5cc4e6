import { compared, inShort } from '../../../data/recordsets/auto-link.ts';
import type { OrgColumns } from './columns.ts';
import { likeliestManager, sharedCells } from './namesakes.ts';
import { ringsOf } from './rings.ts';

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
  /** The column by which people name their managers. */
  idColumn: number;
  /** The rows with a name. */
  people: readonly Row[];
  /** The place of each one's manager among them. */
  managers: readonly (number | undefined)[];
  /** Who is named as a manager, but has no row, by the places of the reports. */
  missing: ReadonlyMap<number, string>;
  /** Among whom the manager was chosen, where several are called so. */
  namesakes: ReadonlyMap<number, readonly number[]>;
  /** People who are named as each other's managers, from report to manager. The first of each ring goes without. */
  rings: readonly (readonly number[])[];
}

/** The places of people by what names them; several may be called the same. */
type Index = ReadonlyMap<string, readonly number[]>;

function indexOf(people: readonly Row[], keyOf: (row: Row) => string): Index {
  const index = new Map<string, number[]>();
  for (const [at, row] of people.entries()) {
    const key = keyOf(row);
    if (key) index.set(key, [...(index.get(key) ?? []), at]);
  }
  return index;
}

/** Who the people of a table are, and to whom they report; the rows are those below its header. */
export function staffOf(rows: readonly Row[], columns: OrgColumns): Staff {
  const people = rows.filter(row => cellOf(row, columns.name) !== '');
  const idColumn = columns.id ?? managersColumn(people, columns);
  const nameOf = (row: Row) => compared(cellOf(row, columns.name));
  const indices: readonly (readonly [Index, (named: string) => string])[] = [
    [indexOf(people, row => compared(cellOf(row, idColumn)) || nameOf(row)), compared],
    [indexOf(people, nameOf), compared],
    // Workbooks may have the people's numbers as texts with zeros, and those of the managers without.
    [indexOf(people, row => inShort(cellOf(row, idColumn))), inShort],
  ];
  const named = people.map(row => cellOf(row, columns.reportsTo));
  const found = named.map(name => indices.map(([index, keyOf]) => index.get(keyOf(name))).find(Boolean) ?? []);

  const told = [columns.name, columns.reportsTo, idColumn];
  const sayings = people.map(row => row.map((cell, column) => (told.includes(column) ? '' : compared(cell))));
  const shared = sharedCells(
    found.flatMap(([first, second], at) =>
      first === undefined || second !== undefined || first === at ? [] : [[sayings[at]!, sayings[first]!] as const],
    ),
  );
  const duties = [columns.title, columns.type].filter(column => column !== undefined);
  const leavesOut = named.some(name => !name || NOBODY.test(name));
  const evidence = { sayingsOf: (at: number) => sayings[at]!, shared, duties, leavesOut };
  /** Who stands in a table twice, such as with two posts, is one person. */
  const isSame = (a: number, b: number) =>
    idColumn !== columns.name &&
    cellOf(people[a]!, idColumn) !== '' &&
    cellOf(people[a]!, idColumn) === cellOf(people[b]!, idColumn);
  const missing = new Map<number, string>();
  const several = new Map<number, readonly number[]>();
  const managers = found.map((namesakes, at) => {
    const name = named[at]!;
    const [first] = namesakes;
    if (first === undefined && name && !NOBODY.test(name)) missing.set(at, name);
    const isClear = first === undefined || namesakes.every(one => one === first || isSame(one, first));
    const manager = isClear ? first : likeliestManager(at, namesakes, evidence);
    if (!isClear) several.set(at, namesakes);
    return manager === at ? undefined : manager;
  });
  const rings = ringsOf(managers);
  for (const [first] of rings) managers[first!] = undefined;
  return { idColumn, people, managers, missing, namesakes: several, rings };
}
