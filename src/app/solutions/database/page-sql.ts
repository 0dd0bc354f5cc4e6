import type { Page } from '../../core/types/index.ts';
import { type DbTable, type TableColumn, uniqueSets } from '../../generators/business/db-table.ts';
import { isColumnType } from './column-type.ts';
import { areUnique, isKey } from './keys.ts';
import { ENDS, isOneAt } from './marks.ts';
import { isUsualSchema } from './parse-sql.ts';
import { quotedName, quotedPath } from './quoted-name.ts';
import { referencedFirst } from './referenced-first.ts';
import { type KeyReferences, pageKeys, pageTables, relationshipsOf } from './references.ts';
import { rowAt, type TableShape } from './table-rows.ts';

const quoted = ({ name, exact }: TableColumn): string => quotedName(name, exact);
/** The schema of a table, which its name may state. */
const schemaOf = ({ name, isDotted, schema }: DbTable): string | undefined =>
  !isDotted && name.includes('.') ? name.slice(0, name.lastIndexOf('.')) : schema;

const quotedTable = (table: DbTable): string => {
  const { name, exact, isDotted } = table;
  const schema = name.includes('.') && !isDotted ? undefined : table.schema;
  return `${schema ? `${quotedName(schema, exact)}.` : ''}${(isDotted ? quotedName : quotedPath)(name, exact)}`;
};

/** Types that only one kind of server has, which makes schemas in its own way. */
const OF_SQL_SERVER =
  /^(?:nvarchar|nchar|ntext|datetime2|datetimeoffset|smalldatetime|uniqueidentifier|rowversion|hierarchyid|sql_variant)\b/i;

/** Makes the schemas that tables are in; those that a server has by itself are there. */
function schemas(tables: readonly TableShape[]): string[] {
  const named = new Map(
    tables.flatMap(({ sol: { table } }) => {
      const name = schemaOf(table);
      return name && !isUsualSchema(name) ? [[name.toLowerCase(), quotedPath(name, table.exact)] as const] : [];
    }),
  );
  const isSqlServer = tables.some(({ sol: { table } }) =>
    table.cols.some(({ type = '' }) => OF_SQL_SERVER.test(type) && isColumnType(type)),
  );
  return [...named.values()].map(name =>
    isSqlServer ? `EXEC('CREATE SCHEMA ${name.replaceAll("'", "''")}');` : `CREATE SCHEMA IF NOT EXISTS ${name};`,
  );
}

/** Whether what a foreign key names can be only one row: servers refuse others. */
function namesOneRow(references: KeyReferences): boolean {
  const [{ to, key }, ...more] = references;
  if (more.length === 0 && isKey(key, 'UK')) return true;
  const sets = [to.sol.table.cols.filter(column => isKey(column, 'PK')), ...uniqueSets(to.sol.table)];
  return sets.some(set => set.length === references.length && references.every(({ key }) => set.includes(key)));
}

function foreignKey(references: KeyReferences): string {
  const names = (columns: TableColumn[]) => columns.map(quoted).join(', ');
  const [{ to }] = references;
  const own = names(references.map(({ column }) => column));
  return `FOREIGN KEY (${own}) REFERENCES ${quotedTable(to.sol.table)} (${names(references.map(({ key }) => key))})`;
}

/** Makes servers take names in double quotes that need to be told; a comment to all others. */
const ANSI_QUOTES = "/*!40101 SET SESSION sql_mode=CONCAT(@@sql_mode,',ANSI_QUOTES') */;";

/** Relationships between tables that no column says, by the names of these. */
function unsaidRelationships(page: Page, tables: readonly TableShape[]): string[] {
  const nameOf = (id = '') => tables.find(table => table.id === id)?.sol.table.name;
  return [...relationshipsOf(page, tables)].flatMap(([id, references]) => {
    const { conn, master = '' } = page.shapes[id] ?? {};
    const isMeant = references.length === 0 && /^(?:db|idef1x)\./.test(master);
    return isMeant ? `${nameOf(conn?.begin?.shape)} and ${nameOf(conn?.end?.shape)}` : [];
  });
}

/** The columns of keys that relationships say to be unique together, where none of them is alone. */
function uniqueTogether(page: Page, tables: readonly TableShape[]): { table: TableShape; columns: TableColumn[] }[] {
  return [...relationshipsOf(page, tables)].flatMap(([id, references]) => {
    const [first] = references;
    const columns = references.map(({ column }) => column);
    if (!first || columns.length < 2 || areUnique(first.from.sol.table, columns)) return [];
    const { from, column } = first;
    const { cols } = from.sol.table;
    const line = page.shapes[id]!;
    const end = ENDS.find(end => {
      const { shape, point } = line.conn![end]!;
      return shape === from.id && cols[rowAt(point, cols.length) ?? -1] === column;
    });
    return end && isOneAt(line, end) ? { table: from, columns } : [];
  });
}

/** Tables whose name another one has already, in words. */
function clashes(all: readonly TableShape[], written: readonly TableShape[]): string[] {
  const contents = ({ sol: { table } }: TableShape) => JSON.stringify(table.cols).toLowerCase();
  return written.flatMap(table => {
    const isNamesake = (other: TableShape) =>
      other !== table && quotedTable(other.sol.table).toLowerCase() === quotedTable(table.sol.table).toLowerCase();
    const others = all.filter(isNamesake);
    if (others.length === 0) return [];
    const isSame = others.every(other => contents(other) === contents(table));
    const which = isSame ? 'It is written once.' : 'They differ, and only the first is written.';
    return `${table.sol.table.name}: ${others.length + 1} tables have this name. ${which}`;
  });
}

export interface PageScript {
  sql: string;
  /** What the page says and the script doesn't, in words. */
  leftOut: string[];
}

/** A script that makes the tables of a page, those that others refer to first. */
export function pageScript(page: Page): PageScript {
  const all = pageTables(page);
  // A server makes only one table of a name.
  const names = new Map(all.toReversed().map(table => [quotedTable(table.sol.table).toLowerCase(), table]));
  const tables = all.filter(table => names.get(quotedTable(table.sol.table).toLowerCase()) === table);
  const said = pageKeys(page, tables);
  const references = said.flat();
  const keys = said.filter(namesOneRow);
  const stated = keys.flat();
  const ordered = referencedFirst(tables, table => stated.filter(({ from }) => from === table).map(({ to }) => to));
  const places = new Map(ordered.map((table, place) => [table, place]));
  // In a ring one table has to be there before it can refer to another.
  const isLater = ([{ from, to }]: KeyReferences) => places.get(to)! > places.get(from)!;
  const typeOf = (column: TableColumn): string => {
    const referenced = stated.find(reference => reference.column === column)?.key;
    return [column.type, referenced?.type].find(type => type && isColumnType(type)) ?? 'varchar(255)';
  };

  const sets = [
    ...tables.flatMap(table => uniqueSets(table.sol.table).map(columns => ({ table, columns }))),
    ...uniqueTogether(page, tables),
  ];
  const lines = schemas(ordered);
  if (lines.length > 0) lines.push('');
  for (const table of ordered) {
    const { cols } = table.sol.table;
    const primary = cols.filter(column => isKey(column, 'PK'));
    const parts = cols.map(column => {
      const isNeeded = !column.nullable || isKey(column, 'PK');
      return `  ${quoted(column)} ${typeOf(column)}${isNeeded ? ' NOT NULL' : ''}${isKey(column, 'UK') ? ' UNIQUE' : ''}`;
    });
    if (primary.length > 0) parts.push(`  PRIMARY KEY (${primary.map(quoted).join(', ')})`);
    for (const set of sets) if (set.table === table) parts.push(`  UNIQUE (${set.columns.map(quoted).join(', ')})`);
    for (const key of keys) if (key[0].from === table && !isLater(key)) parts.push(`  ${foreignKey(key)}`);
    lines.push(`CREATE TABLE ${quotedTable(table.sol.table)} (`, parts.join(',\n'), ');', '');
  }
  const later = keys.filter(isLater);
  for (const key of later) lines.push(`ALTER TABLE ${quotedTable(key[0].from.sol.table)} ADD ${foreignKey(key)};`);
  if (later.length > 0) lines.push('');

  const head = [`-- Made with Orvandel from the page "${page.name.replace(/[\p{Cc}\u2028\u2029]+/gu, ' ')}"`, ''];
  if (lines.some(line => line.includes('"'))) head.push(ANSI_QUOTES, '');
  const isStated = (column: TableColumn) => stated.some(reference => reference.column === column);
  const refers = (column: TableColumn) =>
    isKey(column, 'FK') || references.some(reference => reference.column === column);
  const lost = tables.flatMap(({ sol: { table } }) =>
    table.cols.filter(column => refers(column) && !isStated(column)).map(({ name }) => `${table.name}.${name}`),
  );
  return {
    sql: [...head, ...lines].join('\n'),
    leftOut: [
      ...clashes(all, tables),
      ...unsaidRelationships(page, tables).map(names => `${names}: no foreign key is free for their relationship.`),
      ...lost.map(name => `${name}: it refers to no key on this page.`),
    ],
  };
}

export const pageSql = (page: Page): string => pageScript(page).sql;
