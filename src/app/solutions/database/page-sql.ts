import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import type { Page } from '../../core/types/index.ts';
import type { TableColumn } from '../../generators/business/db-table.ts';
import { isColumnType } from './column-type.ts';
import { sameName } from './parse-sql.ts';
import { referencedFirst } from './referenced-first.ts';
import { isTable, rowAt, type TableShape } from './table-rows.ts';

const RESERVED = new Set(
  `select from where group order by having insert update delete into values table column index key primary foreign
  references check default constraint user role grant all and or not null in like between case when then else end union
  join inner outer left right on as create drop alter limit offset desc asc distinct exists is unique view schema
  database trigger procedure function begin commit rollback transaction`.split(/\s+/),
);

const quoted = (name: string): string =>
  /^[a-z_][\w$]*$/i.test(name) && !RESERVED.has(name.toLowerCase()) ? name : `"${name.replaceAll('"', '""')}"`;

export const isKey = (column: TableColumn | undefined, key: 'PK' | 'FK'): boolean =>
  Boolean(column?.key?.includes(key));

/** Shapes that look like a table but are none of a database. */
const NO_ENTITIES = new Set(['db.view', 'wf.table']);

/** The tables of a page that its script has. */
export const pageTables = (page: Page): TableShape[] =>
  allIdsInOrder(page)
    .map(id => page.shapes[id]!)
    .filter(isTable)
    .filter(shape => !NO_ENTITIES.has(shape.master ?? '') && takesPart(page, shape));

interface Reference {
  from: TableShape;
  column: TableColumn;
  to: TableShape;
  /** The referenced column. */
  key: TableColumn;
}

const keyOf = ({ sol }: TableShape) => sol.table.cols.find(column => isKey(column, 'PK'));

/** What the connectors between tables say, then what the names of the other foreign keys do. */
function pageReferences(page: Page, tables: readonly TableShape[]): Reference[] {
  const byId = new Map(tables.map(table => [table.id, table]));
  const references: Reference[] = [];
  const add = (from: TableShape, column: TableColumn, to: TableShape, key: TableColumn | undefined) => {
    const isKnown = references.some(other => other.column === column && other.to === to);
    if (key && !isKnown && column !== key) references.push({ from, column, to, key });
  };
  const endAt = (glue: { shape: string; point?: number } | undefined) => {
    const table = byId.get(glue?.shape ?? '');
    const cols = table?.sol.table.cols ?? [];
    return table && { table, column: cols[rowAt(glue!.point, cols.length) ?? -1] };
  };
  for (const id of allIdsInOrder(page)) {
    const { conn, kind } = page.shapes[id]!;
    const ends = kind === 'line' ? [endAt(conn?.end), endAt(conn?.begin)] : [];
    // Where only one end is at a column and that is the table's key, the other table refers to it by none.
    const isBetweenColumns = ends.every(end => end?.column);
    const from =
      ends.find(end => isKey(end?.column, 'FK')) ??
      ends.find(end => end?.column && (isBetweenColumns || !isKey(end.column, 'PK')));
    const to = ends.find(end => end !== from);
    if (from?.column && to) add(from.table, from.column, to.table, to.column ?? keyOf(to.table));
  }

  for (const table of tables) {
    for (const column of table.sol.table.cols) {
      if (!isKey(column, 'FK') || references.some(other => other.column === column)) continue;
      const found = referencedByName(tables, table, column);
      if (found) add(table, column, ...found);
    }
  }
  return references;
}

/** Another table whose key is called like a column, or whose name and "id" are. */
export function referencedByName(
  tables: readonly TableShape[],
  table: TableShape,
  { name }: TableColumn,
): [TableShape, TableColumn] | undefined {
  const others = tables.filter(other => other !== table);
  for (const other of others) {
    const key = other.sol.table.cols.find(column => isKey(column, 'PK') && sameName(column.name, name));
    if (key) return [other, key];
  }
  for (const other of others) {
    const key = keyOf(other);
    if (key && ['id', '_id'].some(end => sameName(`${other.sol.table.name}${end}`, name))) return [other, key];
  }
  return undefined;
}

/** A foreign key of a script: references from one table that together name a row of another. */
type KeyReferences = [Reference, ...Reference[]];

/** References to all columns of a key belong together; each of the others stands alone. */
function foreignKeys(references: readonly Reference[]): KeyReferences[] {
  const taken = new Set<Reference>();
  return references.flatMap((reference): KeyReferences[] => {
    if (taken.has(reference)) return [];
    const { from, to } = reference;
    const keys = to.sol.table.cols.filter(column => isKey(column, 'PK'));
    const parts = keys.flatMap(
      key => references.find(other => other.from === from && other.to === to && other.key === key) ?? [],
    );
    const isWhole = keys.length > 1 && parts.length === keys.length && parts.includes(reference);
    if (!isWhole) return [[reference]];
    for (const part of parts) taken.add(part);
    return [parts as KeyReferences];
  });
}

function foreignKey(references: KeyReferences): string {
  const names = (columns: TableColumn[]) => columns.map(({ name }) => quoted(name)).join(', ');
  const [{ to }] = references;
  const own = names(references.map(({ column }) => column));
  return `FOREIGN KEY (${own}) REFERENCES ${quoted(to.sol.table.name)} (${names(references.map(({ key }) => key))})`;
}

/** A script that makes the tables of a page, those that others refer to first. */
export function pageSql(page: Page): string {
  const tables = pageTables(page);
  const references = pageReferences(page, tables);
  const ordered = referencedFirst(tables, table => references.filter(({ from }) => from === table).map(({ to }) => to));
  const places = new Map(ordered.map((table, place) => [table, place]));
  // In a ring one table has to be there before it can refer to another.
  const isLater = ([{ from, to }]: KeyReferences) => places.get(to)! > places.get(from)!;
  const keys = foreignKeys(references);

  const lines = [`-- Made with Orvandel from the page "${page.name.replace(/[\p{Cc}\u2028\u2029]+/gu, ' ')}"`, ''];
  for (const table of ordered) {
    const { name, cols } = table.sol.table;
    const primary = cols.filter(column => isKey(column, 'PK'));
    const parts = cols.map(column => {
      const type = column.type && isColumnType(column.type) ? column.type : 'varchar(255)';
      const isNeeded = !column.nullable || isKey(column, 'PK');
      return `  ${quoted(column.name)} ${type}${isNeeded ? ' NOT NULL' : ''}`;
    });
    if (primary.length > 0) parts.push(`  PRIMARY KEY (${primary.map(({ name }) => quoted(name)).join(', ')})`);
    for (const key of keys) if (key[0].from === table && !isLater(key)) parts.push(`  ${foreignKey(key)}`);
    lines.push(`CREATE TABLE ${quoted(name)} (`, parts.join(',\n'), ');', '');
  }
  const later = keys.filter(isLater);
  for (const key of later) lines.push(`ALTER TABLE ${quoted(key[0].from.sol.table.name)} ADD ${foreignKey(key)};`);
  if (later.length > 0) lines.push('');
  return lines.join('\n');
}
