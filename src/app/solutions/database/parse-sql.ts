import type { TableColumn } from '../../generators/business/db-table.ts';
import { readColumnType } from './column-type.ts';
import { sqlTokens, type Token } from './sql-tokens.ts';

/** Columns of a table that name a row of another one. */
export interface ForeignKey {
  cols: string[];
  /** The other table. */
  ref: string;
  /** Its columns; its primary key when there are none. */
  refCols: string[];
}

export interface SqlTable {
  name: string;
  cols: TableColumn[];
  fks: ForeignKey[];
}

export const sameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

/** Reads on in a list of tokens. */
class Reader {
  private at = 0;
  constructor(private readonly tokens: readonly Token[]) {}

  private isWord(word: string, at: number): boolean {
    const token = this.tokens[at];
    return token?.kind === 'word' && token.text.toUpperCase() === word;
  }

  /** Goes over some words when they come next. */
  take(...words: string[]): boolean {
    if (!words.every((word, i) => this.isWord(word, this.at + i))) return false;
    this.at += words.length;
    return true;
  }

  takeOneOf(...words: string[]): boolean {
    return words.some(word => this.take(word));
  }

  isSign(sign: string): boolean {
    const { next } = this;
    return next?.kind === 'sign' && next.text === sign;
  }

  get next(): Token | undefined {
    return this.tokens[this.at];
  }

  get rest(): readonly Token[] {
    return this.tokens.slice(this.at);
  }

  skip(count = 1): void {
    this.at += count;
  }

  /** The last part of a name, which may name a schema first. */
  name(): string | undefined {
    const { next } = this;
    if (next?.kind !== 'word' && next?.kind !== 'name') return undefined;
    this.at++;
    if (!this.isSign('.')) return next.text;
    this.at++;
    return this.name() ?? next.text;
  }

  /** What stands between the parentheses that come next, parted at its commas; nothing when they aren't closed. */
  list(): Token[][] | undefined {
    if (!this.isSign('(')) return undefined;
    const parts: Token[][] = [[]];
    let depth = 0;
    for (let at = this.at; at < this.tokens.length; at++) {
      const token = this.tokens[at]!;
      const sign = token.kind === 'sign' ? token.text : '';
      if (sign === ')' && --depth === 0) {
        this.at = at + 1;
        return parts.filter(part => part.length > 0);
      }
      if (sign === ',' && depth === 1) parts.push([]);
      else if (depth > 0) parts.at(-1)!.push(token);
      if (sign === '(') depth++;
    }
    return undefined;
  }

  /** The columns in the next parentheses, without their order and length. */
  columns(): string[] {
    return this.list()?.map(([first]) => first!.text) ?? [];
  }
}

/** Splits a statement at its commas outside of parentheses. */
const partsOf = (tokens: readonly Token[]): Token[][] => {
  const sign = (text: string): Token => ({ kind: 'sign', text, spaced: false });
  return new Reader([sign('('), ...tokens, sign(')')]).list() ?? [];
};

interface Draft extends SqlTable {
  primary: string[];
}

function references(reader: Reader, table: Draft, cols: string[]): void {
  const ref = reader.name();
  if (ref !== undefined && cols.length > 0) table.fks.push({ cols, ref, refCols: reader.columns() });
}

/** Reads a constraint of a table; false when a column comes instead. */
function readConstraint(reader: Reader, table: Draft): boolean {
  const isNamed = reader.take('CONSTRAINT');
  if (isNamed) reader.name();
  if (reader.take('PRIMARY', 'KEY')) {
    while (reader.next && !reader.isSign('(')) reader.skip();
    table.primary.push(...reader.columns());
    return true;
  }
  if (reader.take('FOREIGN', 'KEY')) {
    if (!reader.isSign('(')) reader.name();
    const cols = reader.columns();
    if (reader.take('REFERENCES')) references(reader, table, cols);
    return true;
  }
  return isNamed || reader.take('CHECK') || reader.take('UNIQUE') || isIndex(new Reader(reader.rest));
}

/** Columns may be called like an index; that one goes on with a list of columns. */
function isIndex(reader: Reader): boolean {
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

function readColumn(reader: Reader, table: Draft): void {
  const { next } = reader;
  if (next?.kind !== 'word' && next?.kind !== 'name') return;
  const { text: name } = next;
  reader.skip();
  const column: TableColumn = { name, nullable: true };
  const type = readColumnType(reader.rest);
  if (type) {
    column.type = type.type;
    reader.skip(type.length);
  }
  while (reader.next) {
    if (reader.take('NOT', 'NULL')) column.nullable = false;
    else if (reader.take('PRIMARY', 'KEY')) table.primary.push(name);
    else if (reader.take('REFERENCES')) references(reader, table, [name]);
    else if (!reader.list()) reader.skip();
  }
  table.cols.push(column);
}

/** Says of each column what its table's keys make of it. */
function withKeys({ name, cols, fks, primary }: Draft): SqlTable {
  const isIn = (names: readonly string[], column: string) => names.some(other => sameName(other, column));
  const foreign = fks.flatMap(fk => fk.cols);
  return {
    name,
    cols: cols.map(column => {
      const isPrimary = isIn(primary, column.name);
      const key = [isPrimary && 'PK', isIn(foreign, column.name) && 'FK'].filter(Boolean).join(',');
      return { ...column, ...(key && { key }), ...(isPrimary && { nullable: false }) };
    }),
    fks,
  };
}

/** Statements that make or change something, from that word on. */
function* statements(script: string): Generator<Token[]> {
  let statement: Token[] | undefined;
  for (const token of sqlTokens(script)) {
    const begins = token.kind === 'word' && /^(CREATE|ALTER)$/i.test(token.text);
    if (begins || (token.kind === 'sign' && token.text === ';')) {
      if (statement) yield statement;
      statement = begins ? [] : undefined;
    }
    statement?.push(token);
  }
  if (statement) yield statement;
}

/** Takes the table that a statement makes; false when its columns never end. */
function createTable(reader: Reader, tables: Draft[]): boolean {
  reader.take('OR', 'REPLACE');
  reader.takeOneOf('GLOBAL', 'LOCAL');
  reader.takeOneOf('TEMP', 'TEMPORARY');
  if (!reader.take('TABLE')) return true;
  reader.take('IF', 'NOT', 'EXISTS');
  const name = reader.name();
  if (name === undefined || !reader.isSign('(')) return true;
  const parts = reader.list();
  if (!parts) return false;
  const table: Draft = { name, cols: [], fks: [], primary: [] };
  for (const part of parts) {
    const inPart = new Reader(part);
    if (!readConstraint(inPart, table)) readColumn(inPart, table);
  }
  const old = tables.findIndex(other => sameName(other.name, name));
  if (old >= 0) tables.splice(old, 1);
  tables.push(table);
  return true;
}

function alterTable(reader: Reader, tables: readonly Draft[]): void {
  if (!reader.take('TABLE')) return;
  reader.take('IF', 'EXISTS');
  reader.take('ONLY');
  const name = reader.name();
  const table = tables.find(other => name !== undefined && sameName(other.name, name));
  if (!table) return;
  if (reader.take('WITH')) reader.skip();
  let adds = false;
  for (const part of partsOf(reader.rest)) {
    const inPart = new Reader(part);
    adds = inPart.take('ADD') || adds;
    if (adds) readConstraint(inPart, table);
  }
}

/** The tables that a script makes, with the keys that it gives them then or later. */
export function parseSql(script: string): SqlTable[] {
  const tables: Draft[] = [];
  for (const statement of statements(script)) {
    const reader = new Reader(statement);
    if (reader.take('ALTER')) alterTable(reader, tables);
    else if (reader.take('CREATE') && !createTable(reader, tables)) break;
  }
  return tables.map(withKeys);
}
