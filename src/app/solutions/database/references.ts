import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import type { TableColumn } from '../../generators/business/db-table.ts';
import { sameName } from './parse-sql.ts';
import { isTable, rowAt, type TableShape } from './table-rows.ts';

export const isKey = (column: TableColumn | undefined, key: 'PK' | 'FK' | 'UK'): boolean =>
  Boolean(column?.key?.includes(key));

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

const primaryKeys = ({ sol }: TableShape) => sol.table.cols.filter(column => isKey(column, 'PK'));

const singular = (name: string) => name.replace(/ies$/i, 'y').replace(/(?<=[^s])s$/i, '');

/** Whether a column is called like a table's "id", such as "customer_id". */
const isNamedFor = ({ sol }: TableShape, { name }: TableColumn) =>
  [sol.table.name, singular(sol.table.name)].some(table => sameName(`${table}id`, name.replace(/_(?=id$)/i, '')));

/** The key of a table that is called like a foreign key. An "id" alone tells nothing. */
const keyCalled = (to: TableShape, { name }: TableColumn) =>
  sameName(name, 'id') ? undefined : primaryKeys(to).find(key => sameName(key.name, name));

const keyNamedBy = (column: TableColumn, to: TableShape): TableColumn | undefined =>
  keyCalled(to, column) ?? (isNamedFor(to, column) ? primaryKeys(to)[0] : undefined);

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

/** Line ends that stand at the table whose rows refer to the other one. */
const MANY = new Set([10, 31, 32, 33]);

/** Whether a relationship says that many rows stand at one of its ends. */
function isMany({ style, master = '' }: Shape, arrow: 'beginArrow' | 'endArrow'): boolean {
  return MANY.has(style?.line?.[arrow] ?? builtinMaster(master)?.style?.line?.[arrow] ?? 0);
}

/** What a relationship says that ends at no row of the table that refers: by the names of its keys, else a free one. */
function referencesOfWhole(
  tables: readonly TableShape[],
  line: Shape,
  begin: RelationshipEnd,
  end: RelationshipEnd,
  isFree: (column: TableColumn) => boolean,
): Reference[] {
  const ways = [
    { from: end, to: begin, isMany: isMany(line, 'endArrow') },
    { from: begin, to: end, isMany: isMany(line, 'beginArrow') },
  ].filter(({ from }) => !from.column);
  const foreign = ({ table }: RelationshipEnd) =>
    table.sol.table.cols.filter(column => isKey(column, 'FK') && isFree(column));
  for (const { from, to } of ways) {
    const named = foreign(from).flatMap((column): Reference[] => {
      const key = keyNamedBy(column, to.table);
      return key && (!to.column || to.column === key) ? [{ from: from.table, column, to: to.table, key }] : [];
    });
    // A key of several columns takes as many to name it.
    const whole = primaryKeys(to.table).flatMap(key => named.find(reference => reference.key === key) ?? []);
    if (whole.length > 0) return whole;
  }
  const many = ways.filter(({ isMany }) => isMany);
  for (const { from, to } of many.length > 0 ? many : ways) {
    const key = to.column ?? primaryKeys(to.table)[0];
    // What names a third table is about that one.
    const isAbout = (column: TableColumn) =>
      key && mayRefer(column, key) && !referenceByName(tables, from.table, column);
    const column = foreign(from).find(isAbout);
    if (key && column) return [{ from: from.table, column, to: to.table, key }];
  }
  return [];
}

/** What a relationship between two tables says; nothing when no column is there to say it. */
function referencesOf(
  tables: readonly TableShape[],
  line: Shape,
  begin: RelationshipEnd,
  end: RelationshipEnd,
  isFree: (column: TableColumn) => boolean,
): Reference[] {
  const ends = [end, begin];
  // Where only one end is at a column and that is the table's key, the other table refers to it.
  const isBetweenColumns = ends.every(({ column }) => column);
  const from =
    ends.find(({ column }) => isKey(column, 'FK')) ??
    ends.find(({ column }) => column && (isBetweenColumns || !isKey(column, 'PK')));
  if (!from?.column) return referencesOfWhole(tables, line, begin, end, isFree);
  const to = from === end ? begin : end;
  const key = to.column ?? keyNamedBy(from.column, to.table) ?? primaryKeys(to.table)[0];
  return key && key !== from.column ? [{ from: from.table, column: from.column, to: to.table, key }] : [];
}

/** What each connector between tables says, by its id; an empty list where no column says it. */
export function relationshipsOf(page: Page, tables: readonly TableShape[]): Map<string, Reference[]> {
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

/** What the connectors between tables say, then what the names of the other foreign keys do. */
export function pageReferences(page: Page, tables: readonly TableShape[]): Reference[] {
  const references: Reference[] = [];
  const isKnown = ({ column, key }: Reference) =>
    references.some(other => other.column === column && other.key === key);
  for (const reference of [...relationshipsOf(page, tables).values()].flat())
    if (!isKnown(reference)) references.push(reference);
  const taken = new Set(references.map(({ column }) => column));
  for (const table of tables) {
    for (const column of table.sol.table.cols) {
      const found = isKey(column, 'FK') && !taken.has(column) && referenceByName(tables, table, column);
      if (found) references.push(found);
    }
  }
  return references;
}
