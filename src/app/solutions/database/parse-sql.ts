import type { DbTable, TableColumn } from '../../generators/business/db-table.ts';
import { atOnce, type Pieces } from '../../lib/pieces.ts';
import { readColumnType } from './column-type.ts';
import { exactly, type Name, partsOf, SqlReader } from './sql-reader.ts';
import { sqlTokens, type Token } from './sql-tokens.ts';

/** Columns of a table that name a row of another one. */
export interface ForeignKey {
  cols: string[];
  /** The other table. */
  ref: string;
  /** Its columns; its primary key when there are none. */
  refCols: string[];
  /** No two rows have the same values in them, which no column says alone. */
  isUnique?: true;
}

export interface SqlTable extends DbTable {
  fks: ForeignKey[];
}

export const sameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

interface Draft extends Name {
  cols: TableColumn[];
  primary: string[];
  /** Columns that have no values twice, alone or together. */
  unique: string[][];
  fks: { cols: string[]; ref: Name; refCols: string[] }[];
}

function references(reader: SqlReader, table: Draft, cols: string[]): void {
  const ref = reader.name();
  if (ref && cols.length > 0) table.fks.push({ cols, ref, refCols: reader.columns() });
}

/** The columns in the next parentheses, whatever stands before them. */
function columnsAhead(reader: SqlReader): string[] {
  while (reader.next && !reader.isSign('(')) reader.skip();
  return reader.columns();
}

/** Reads a constraint of a table; false when a column comes instead. */
function readConstraint(reader: SqlReader, table: Draft): boolean {
  const isNamed = reader.take('CONSTRAINT');
  // Some servers let it have no name.
  if (isNamed && !['PRIMARY', 'FOREIGN', 'UNIQUE', 'CHECK'].some(word => reader.isNext(word))) reader.name();
  if (reader.take('PRIMARY', 'KEY')) {
    table.primary.push(...columnsAhead(reader));
    return true;
  }
  if (reader.take('FOREIGN', 'KEY')) {
    if (!reader.isSign('(')) reader.name();
    const cols = reader.columns();
    if (reader.take('REFERENCES')) references(reader, table, cols);
    return true;
  }
  if (reader.take('UNIQUE')) {
    table.unique.push(columnsAhead(reader));
    return true;
  }
  return isNamed || reader.take('CHECK') || isIndex(new SqlReader(reader.rest));
}

/** Columns may be called like an index; that one goes on with a list of columns. */
function isIndex(reader: SqlReader): boolean {
  if (!reader.takeOneOf('FULLTEXT', 'SPATIAL', 'EXCLUDE', 'INDEX', 'KEY')) return false;
  reader.takeOneOf('INDEX', 'KEY');
  let isUsing = reader.take('USING');
  if (!isUsing && !reader.isSign('(')) {
    reader.name();
    isUsing = reader.take('USING');
  }
  if (isUsing) reader.name();
  reader.takeOneOf('CLUSTERED', 'NONCLUSTERED');
  if (!reader.isSign('(')) return false;
  reader.skip();
  const { kind } = reader.next ?? {};
  return reader.isSign('(') || ((kind === 'word' || kind === 'name') && !reader.take('MAX'));
}

function readColumn(reader: SqlReader, table: Draft, types: OwnTypes): void {
  const { next } = reader;
  if (next?.kind !== 'word' && next?.kind !== 'name') return;
  const { text: name } = next;
  reader.skip();
  const column: TableColumn = { name, nullable: true, ...exactly(next) };
  const type = readColumnType(reader.rest);
  if (type) {
    column.type = type.type.replace(/^[^[]+/, name => types.get(name.toLowerCase()) ?? name);
    reader.skip(type.length);
  }
  while (reader.next) {
    if (reader.take('NOT', 'NULL')) column.nullable = false;
    else if (reader.take('PRIMARY', 'KEY')) table.primary.push(name);
    else if (reader.take('UNIQUE')) table.unique.push([name]);
    else if (reader.take('REFERENCES')) references(reader, table, [name]);
    else if (!reader.list()) reader.skip();
  }
  table.cols.push(column);
}

/** Whether two names can mean one table: where both state a schema, that is the same. */
const mayBeSame = (a: readonly string[], b: readonly string[]): boolean => {
  const length = Math.min(a.length, b.length);
  return isSamePath(a.slice(-length), b.slice(-length));
};

const isSamePath = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((part, i) => sameName(part, b[i] ?? ''));

/** The table that a name means, in a schema of its own first. */
function tableOf(tables: readonly Draft[], path: readonly string[], schema: readonly string[] = []): Draft | undefined {
  const whole = [...schema, ...path];
  return (
    tables.find(table => isSamePath(table.path, path)) ??
    tables.find(table => isSamePath(table.path, whole)) ??
    tables.find(table => mayBeSame(table.path, path))
  );
}

/** Schemas that every server has by itself. */
export const isUsualSchema = (name: string): boolean => /^(?:public|dbo|main)$/i.test(name);

/** Tables as they are drawn: called by their names alone, with the schema only where several share one. */
function finished(tables: readonly Draft[]): SqlTable[] {
  const named = new Map<string, number>();
  const alone = ({ path }: Name) => path.at(-1) ?? '';
  for (const table of tables) {
    const name = alone(table).toLowerCase();
    named.set(name, (named.get(name) ?? 0) + 1);
  }
  const nameOf = (table: Name) =>
    (named.get(alone(table).toLowerCase()) ?? 0) > 1 ? table.path.join('.') : alone(table);
  const isIn = (names: readonly string[], column: string) => names.some(other => sameName(other, column));

  return tables.map(table => {
    const { cols, primary, unique, path, exact } = table;
    const foreign = table.fks.flatMap(fk => fk.cols);
    const fks = new Map<string, ForeignKey>();
    for (const { cols, ref, refCols } of table.fks) {
      const to = tableOf(tables, ref.path, path.slice(0, -1));
      const key = [cols, to ? nameOf(to) : ref.path.join('.'), refCols.length > 0 ? refCols : (to?.primary ?? [])];
      const stated = JSON.stringify(key).toLowerCase();
      const isUnique = unique.some(set => set.length > 1 && set.every(column => isIn(cols, column)));
      if (!fks.has(stated)) fks.set(stated, { cols, ref: nameOf(to ?? ref), refCols, ...(isUnique && { isUnique }) });
    }
    const schema = path.at(-2);
    const sets = unique.filter(set => set.length > 1 && !isSamePath(set.toSorted(), primary.toSorted()));
    // Keys come first as a table shows them, in the order that the script gives them.
    const placeOf = ({ name }: TableColumn) => {
      const at = primary.findIndex(other => sameName(other, name));
      return at < 0 ? primary.length : at;
    };
    const nameIn = (column: string) => cols.find(({ name }) => sameName(name, column))?.name ?? column;
    return {
      name: nameOf(table),
      ...(schema && nameOf(table) === alone(table) && !isUsualSchema(schema) && { schema }),
      ...(sets.length > 0 && { unique: sets.map(set => set.map(nameIn)) }),
      ...(exact && { exact }),
      ...(alone(table).includes('.') && { isDotted: true }),
      cols: cols
        .toSorted((a, b) => placeOf(a) - placeOf(b))
        .map(column => {
          const isPrimary = isIn(primary, column.name);
          const isUnique = !isPrimary && unique.some(set => set.length === 1 && isIn(set, column.name));
          const key = [isPrimary && 'PK', isIn(foreign, column.name) && 'FK', isUnique && 'UK']
            .filter(Boolean)
            .join(',');
          return { ...column, ...(key && { key }), ...(isPrimary && { nullable: false }) };
        }),
      fks: [...fks.values()],
    };
  });
}

/** Statements that make or change something, from that word on; nothing now and then while it reads over rows. */
function* statements(script: string): Generator<Token[] | undefined> {
  let statement: Token[] | undefined;
  let count = 0;
  for (const token of sqlTokens(script)) {
    if (++count % 1000 === 0) yield undefined;
    const begins = token.kind === 'word' && /^(CREATE|ALTER)$/i.test(token.text);
    if (begins || (token.kind === 'sign' && token.text === ';')) {
      if (statement) yield statement;
      statement = begins ? [] : undefined;
    }
    statement?.push(token);
  }
  if (statement) yield statement;
}

/** What columns have whose type the script makes itself: only there that type is known. */
type OwnTypes = Map<string, string>;

function createType(reader: SqlReader, types: OwnTypes, isDomain: boolean): void {
  const name = reader.name()?.path.at(-1);
  if (name === undefined) return;
  const isOther = reader.take('FROM') || isDomain;
  reader.take('AS');
  types.set(name.toLowerCase(), (isOther && readColumnType(reader.rest)?.type) || 'text');
}

/** Takes from an index that no column may have a value twice. */
function createUnique(reader: SqlReader, tables: readonly Draft[]): void {
  while (reader.next && !reader.take('ON')) reader.skip();
  reader.take('ONLY');
  const name = reader.name();
  const table = name && tableOf(tables, name.path);
  // One with a condition is only about some rows.
  const isAboutAll = !reader.rest.some(({ kind, text }) => kind === 'word' && /^where$/i.test(text));
  if (table && isAboutAll) table.unique.push(columnsAhead(reader));
}

/** Tables that a server keeps for itself. */
const isInternal = ({ path }: Name) => /^sqlite_/i.test(path.at(-1) ?? '');

/** Takes the table that a statement makes; false when its columns never end. */
function createTable(reader: SqlReader, tables: Draft[], types: OwnTypes): boolean {
  reader.take('IF', 'NOT', 'EXISTS');
  const name = reader.name();
  if (!name || !reader.isSign('(')) return true;
  const parts = reader.list();
  if (!parts) return false;
  if (isInternal(name)) return true;
  const table: Draft = { ...name, cols: [], fks: [], primary: [], unique: [] };
  for (const part of parts) {
    const inPart = new SqlReader(part);
    if (!readConstraint(inPart, table)) readColumn(inPart, table, types);
  }
  const old = tables.findIndex(other => isSamePath(other.path, name.path));
  if (old >= 0) tables.splice(old, 1);
  tables.push(table);
  return true;
}

function alterTable(reader: SqlReader, tables: readonly Draft[]): void {
  if (!reader.take('TABLE')) return;
  reader.take('IF', 'EXISTS');
  reader.take('ONLY');
  const name = reader.name();
  const table = name && tableOf(tables, name.path);
  if (!table) return;
  if (reader.take('WITH')) reader.skip();
  let adds = false;
  for (const part of partsOf(reader.rest)) {
    const inPart = new SqlReader(part);
    adds = inPart.take('ADD') || adds;
    if (adds) readConstraint(inPart, table);
  }
}

/** The tables that a script makes, with the keys that it gives them then or later. */
export function* scriptTables(script: string): Pieces<SqlTable[]> {
  const tables: Draft[] = [];
  const types: OwnTypes = new Map();
  for (const statement of statements(script)) {
    yield;
    if (!statement) continue;
    const reader = new SqlReader(statement);
    if (reader.take('ALTER')) {
      alterTable(reader, tables);
      continue;
    }
    reader.take('CREATE');
    reader.take('OR', 'REPLACE');
    reader.takeOneOf('GLOBAL', 'LOCAL');
    reader.takeOneOf('TEMP', 'TEMPORARY');
    if (reader.take('TABLE')) {
      if (!createTable(reader, tables, types)) break;
    } else if (reader.take('TYPE')) createType(reader, types, false);
    else if (reader.take('DOMAIN')) createType(reader, types, true);
    else if (reader.take('UNIQUE')) createUnique(reader, tables);
  }
  return finished(tables);
}

/** The same at once, for scripts that aren't long. */
export const parseSql = (script: string): SqlTable[] => atOnce(scriptTables(script));
