import { isEqual } from '../../core/equal.ts';
import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import type { ConnEnd, Page, Shape, SolutionData } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { TableColumn } from '../../generators/business/db-table.ts';
import { areUnique, isKey, isNamedFor, isRoleOf, keyCalled, keyNamedBy, primaryKeys } from './keys.ts';
import { manyAt } from './marks.ts';
import { sameName } from './parse-sql.ts';
import { isTable, rowAt, type TableShape } from './table-rows.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** What a relationship joins that stands for a key of several columns: each of them by name, with the one it refers to. */
    keyColumns?: { column: string; key: string }[];
  }
}

/** Notes in the draft of a relationship which columns it joins together, unless it does so already. */
export function keepColumns(line: Shape, keyColumns: SolutionData['keyColumns']): void {
  if (!isEqual(plain(line.sol?.keyColumns), keyColumns)) line.sol = { ...line.sol, keyColumns };
}

/** Shapes that look like a table but are none of a database. */
const NO_ENTITIES = new Set(['db.view', 'wf.table']);

/** The tables of a page that its script has. */
export const pageTables = (page: Page): TableShape[] =>
  allIdsInOrder(page)
    .map(id => page.shapes[id])
    .filter(isTable)
    .filter(shape => !NO_ENTITIES.has(shape.master ?? '') && takesPart(page, shape));

/** A column whose values name rows of a table by a column there. */
export interface Reference {
  from: TableShape;
  column: TableColumn;
  to: TableShape;
  key: TableColumn;
}

/** Where a relationship ends: at a row of a table, or at the whole. */
interface RelationshipEnd {
  table: TableShape;
  column?: TableColumn;
}

/** The reference that the name of a foreign key tells, where it can mean one table only. */
function referenceByName(tables: readonly TableShape[], from: TableShape, column: TableColumn): Reference | undefined {
  const others = tables.filter(to => to !== from && keyNamedBy(column, to));
  const named = others.filter(to => isNamedFor(to, column));
  // A key that refers further is that of a third table.
  const [to, ...more] = named.length > 0 ? named : others.filter(to => !isKey(keyCalled(to, column), 'FK'));
  const key = to && keyNamedBy(column, to);
  return key && more.length === 0 ? { from, column, to, key } : undefined;
}

/** Types that can refer to each other share this. */
function kindOfType({ type = '' }: TableColumn): string {
  if (/^(?:(?:big|small|tiny|medium)?(?:int|serial)|num|dec)(?!er)/i.test(type)) return 'number';
  return /char|text/i.test(type) ? 'text' : (/^\w+/.exec(type)?.[0].toLowerCase() ?? '');
}

const mayRefer = (column: TableColumn, key: TableColumn) =>
  column !== key && (!column.type || !key.type || kindOfType(column) === kindOfType(key));

/** One of the two ways to read a relationship: this table refers to that one. */
interface Reading {
  from: RelationshipEnd;
  to: RelationshipEnd;
  /** Above 0 when the marks at its ends say so, by 2 at least when it does with many rows; below 0 when they say the contrary. */
  many: number;
}

/** What a relationship says that ends at no row of the table that refers: by the names of its keys, else a free one. */
function referencesOfWhole(
  tables: readonly TableShape[],
  readings: readonly Reading[],
  isFree: (column: TableColumn) => boolean,
): Reference[] {
  // The table with the crow's foot refers, whatever the other's columns are called.
  const ways = readings.filter(({ from, many }) => !from.column && many >= 0);
  const foreign = ({ from, to, many }: Reading) => {
    const isOther = (column: TableColumn) => from.table !== to.table && many < 2 && isCopied(column, to.table, isFree);
    return from.table.sol.table.cols.filter(column => isKey(column, 'FK') && isFree(column) && !isOther(column));
  };
  for (const way of ways) {
    const { from, to } = way;
    const named = foreign(way).flatMap((column): Reference[] => {
      const key = keyNamedBy(column, to.table);
      return key && (!to.column || to.column === key) ? [{ from: from.table, column, to: to.table, key }] : [];
    });
    // A key of several columns takes as many to name it.
    const whole = primaryKeys(to.table).flatMap(key => named.find(reference => reference.key === key) ?? []);
    if (whole.length > 0) return whole;
  }
  for (const way of ways) {
    const { from, to, many } = way;
    const key = to.column ?? primaryKeys(to.table)[0];
    const maySay = (column: TableColumn) =>
      key &&
      mayRefer(column, key) &&
      (many > 1 || isRoleOf(to.table, column) || areUnique(from.table.sol.table, [column]));
    const fitting = foreign(way).filter(maySay);
    const isOther = (column: TableColumn) =>
      isAboutOthers(tables, from.table, column, to.table) ||
      (fitting.length > 1 && from.table !== to.table && isCopied(column, to.table, isFree));
    const column = fitting.find(column => isRoleOf(to.table, column)) ?? fitting.find(column => !isOther(column));
    if (key && column) return [{ from: from.table, column, to: to.table, key }];
  }
  return [];
}

/** Whether a foreign key is no answer to what joins two tables: it names a third one. */
const isAboutOthers = (tables: readonly TableShape[], from: TableShape, column: TableColumn, to: TableShape): boolean =>
  referenceByName(tables, from, column) !== undefined || tables.some(table => table !== to && isRoleOf(table, column));

/**
 * Whether a foreign key is there for the same as its namesake in another table, not for that table. Of two primary keys it is
 * for that one where the namesake leads on to a third.
 */
const isCopied = (column: TableColumn, to: TableShape, isFree: (column: TableColumn) => boolean): boolean =>
  to.sol.table.cols.some(
    other =>
      isKey(other, 'FK') &&
      !isKey(other, 'PK') &&
      sameName(other.name, column.name) &&
      (isFree(other) || !isKey(column, 'PK')),
  );

/** What speaks for a reading of a relationship that ends at two columns, the weightiest reason first. */
function reasonsFor({ from, to, many }: Reading): boolean[] {
  const [column, key] = [from.column!, to.column!];
  const isOnlyOneReferring = !isKey(key, 'FK') || !areUnique(from.table.sol.table, [column]);
  return [
    // The table that is referred to may have got another key since.
    isKey(column, 'FK') && many > 0 && isOnlyOneReferring,
    isKey(key, 'PK') || isKey(key, 'UK'),
    isKey(column, 'FK'),
    many > 1,
    areUnique(to.table.sol.table, [key]),
    isKey(key, 'PK'),
    !isKey(column, 'PK'),
    many > 0,
    keyNamedBy(column, to.table) === key,
  ];
}

/** The more convincing of two readings; the first when both are as good. */
function betterOf(one: Reading, other: Reading): Reading {
  const others = reasonsFor(other);
  const difference = reasonsFor(one).findIndex((reason, i) => reason !== others[i]);
  return others[difference] ? other : one;
}

/** What a relationship between two tables says; nothing when no column is there to say it. */
function referencesOf(
  tables: readonly TableShape[],
  line: Shape,
  begin: RelationshipEnd,
  end: RelationshipEnd,
  isFree: (column: TableColumn) => boolean,
): Reference[] {
  const many = manyAt(line, 'end') - manyAt(line, 'begin');
  const readings: [Reading, Reading] = [
    { from: end, to: begin, many },
    { from: begin, to: end, many: -many },
  ];
  // Where only one end is at a column and that is the table's key, the other table refers to it.
  const isReferring = ({ from: { column }, many }: Reading) =>
    column && (isKey(column, 'PK') ? isKey(column, 'FK') && many >= 0 : true);
  const reading = begin.column && end.column ? betterOf(...readings) : readings.find(isReferring);
  const { from, to } = reading ?? {};
  if (!from?.column || !to) return referencesOfWhole(tables, readings, isFree);
  const key = to.column ?? keyNamedBy(from.column, to.table) ?? primaryKeys(to.table)[0];
  const reference = key && key !== from.column && { from: from.table, column: from.column, to: to.table, key };
  return reference ? withOtherColumns(line, reference) : [];
}

/** What a relationship says beside what it joins: all columns of a key that has several. */
function withOtherColumns({ sol }: Shape, reference: Reference): Reference[] {
  const { from, to } = reference;
  const called = ({ sol }: TableShape, name: string) => sol.table.cols.find(column => sameName(column.name, name));
  const references = (sol?.keyColumns ?? []).flatMap((one): Reference[] => {
    const [column, key] = [called(from, one.column), called(to, one.key)];
    return column && key ? [{ from, column, to, key }] : [];
  });
  // They tell of the rows at which it ended once.
  const isShown = ({ column, key }: Reference) => column === reference.column && key === reference.key;
  return references.some(isShown) ? [reference, ...references.filter(other => !isShown(other))] : [reference];
}

type Relationships = ReadonlyMap<string, readonly Reference[]>;

/** What each connector between some tables says, by its id; an empty list where no column says it. */
export function relationshipsOf(page: Page, tables: readonly TableShape[]): Relationships {
  const byId = new Map(tables.map(table => [table.id, table]));
  const endAt = (glue: ConnEnd | undefined): RelationshipEnd | undefined => {
    const table = byId.get(glue?.shape ?? '');
    const cols = table?.sol.table.cols ?? [];
    return table && { table, column: cols[rowAt(glue?.point, cols.length) ?? -1] };
  };
  const lines = allIdsInOrder(page).flatMap(id => {
    const line = page.shapes[id];
    const [begin, end] = line?.kind === 'line' ? [endAt(line.conn?.begin), endAt(line.conn?.end)] : [];
    return line && begin && end ? [{ line, begin, end }] : [];
  });
  const taken = new Set<TableColumn>();
  const said = new Map<string, Reference[]>();
  // Those that end at their columns leave the others what they don't take.
  const isExact = ({ begin, end }: (typeof lines)[number]) => Boolean(begin.column && end.column);
  for (const { line, begin, end } of [...lines.filter(isExact), ...lines.filter(one => !isExact(one))]) {
    const found = referencesOf(tables, line, begin, end, column => !taken.has(column));
    for (const { column } of found) taken.add(column);
    said.set(line.id, found);
  }
  return said;
}

const known = new WeakMap<Page['shapes'], Relationships>();

/** The same for all tables of a plain page. */
export function relationshipsOn(page: Page): Relationships {
  const said = known.get(page.shapes) ?? relationshipsOf(page, pageTables(page));
  known.set(page.shapes, said);
  return said;
}

/** A foreign key: references from one table that together name a row of another. */
export type KeyReferences = [Reference, ...Reference[]];

const isSame = (a: Reference, b: Reference) => a.column === b.column && a.key === b.key;

/**
 * What the connectors between tables say, then what the names of the other foreign keys do. References that were drawn one by
 * one belong together where they name all columns of a key.
 */
export function pageKeys(page: Page, tables: readonly TableShape[]): KeyReferences[] {
  const drawn = [...relationshipsOf(page, tables).values()];
  const keys: KeyReferences[] = [];
  const isSaid = (references: readonly Reference[]) =>
    keys.some(key => references.every(reference => key.some(other => isSame(other, reference))));
  for (const references of drawn)
    if (references.length > 1 && !isSaid(references)) keys.push(references as KeyReferences);
  const alone = drawn.flatMap(references => (references.length === 1 && !isSaid(references) ? references : []));
  const singles = alone.filter((reference, i) => !alone.slice(0, i).some(other => isSame(other, reference)));

  const taken = new Set([...keys.flat(), ...singles].map(({ column }) => column));
  for (const table of tables) {
    for (const column of table.sol.table.cols) {
      const found = isKey(column, 'FK') && !taken.has(column) && referenceByName(tables, table, column);
      if (found) singles.push(found);
    }
  }
  return [...keys, ...joined(singles)].map(inOrder);
}

/** References to all columns of a key belong together; each of the others stands alone. */
function joined(references: readonly Reference[]): KeyReferences[] {
  const taken = new Set<Reference>();
  return references.flatMap((reference): KeyReferences[] => {
    if (taken.has(reference)) return [];
    const { from, to } = reference;
    const keys = primaryKeys(to);
    const isPart = (other: Reference) => other.from === from && other.to === to && !taken.has(other);
    const parts = keys.flatMap(key => references.find(other => isPart(other) && other.key === key) ?? []);
    const isWhole = keys.length > 1 && parts.length === keys.length && parts.includes(reference);
    if (!isWhole) return [[reference]];
    for (const part of parts) taken.add(part);
    return [parts as KeyReferences];
  });
}

/** The columns of a key as the table has them that they refer to. */
const inOrder = (references: KeyReferences): KeyReferences => {
  const { cols } = references[0].to.sol.table;
  return references.toSorted((a, b) => cols.indexOf(a.key) - cols.indexOf(b.key)) as KeyReferences;
};
