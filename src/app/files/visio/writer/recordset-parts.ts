/*
 * Writes the recordsets of a drawing as linked XML parts: a list with columns and shape links, one
 * rowset per table, and the connections to their source files. The parts find each other by
 * position alone. A recordset's place plus one is its ID, its relationship number and the number
 * in its file name, and a source's place plus one is its connection ID. All of them must therefore
 * be derived from the same array in the same order.
 */
import type { Doc, Page, Recordset } from '../../../core/types/index.ts';
import { base } from '../../../lib/file-name.ts';
import {
  ROWSET_DATATYPES_NS,
  ROWSET_NS,
  ROWSET_ROWS_NS,
  ROWSET_SCHEMA_NS,
  visioRelType,
} from '../../../lib/namespaces.ts';
import { rowNames } from '../row-names.ts';
import { NAMESPACES, PACKAGE_DECLARATION, VISIO_DECLARATION } from './namespaces.ts';
import type { Relationship } from './relationships.ts';
import { attributes } from './sheet.ts';

export interface RecordsetParts {
  /** The list of recordsets. */
  list: string;
  /**
   * Their ids are those that the Rel elements in the list name.
   */
  relationships: Relationship[];
  /** The tables themselves. */
  tables: string[];
  /** The files that they were read from. */
  connections?: string;
}

/** The tables that shapes are linked to; nothing without any. */
export function recordsetParts(
  { recordsets }: Doc,
  pages: readonly Page[],
  numbers: readonly ReadonlyMap<string, number>[],
): RecordsetParts | undefined {
  if (!recordsets.length) return undefined;
  // Each file once, in the order of first use; sets without a source add nothing. Sources a, none,
  // b, a give [a, b], and the lookups in the next line give 0, -1, 1, 0. With no source at all the
  // length 0 spreads to nothing below, so the result has no connections.
  const sources = [...new Set(recordsets.flatMap(({ source }) => source || []))];
  const sets = recordsets.map((set, i) => setXml(set, i + 1, sources.indexOf(set.source), pages, numbers));
  const ids = recordsets.map((_, i) => i + 1);
  // Three recordsets give NextID 4 and DataWindowOrder 1;2;3.
  const names = attributes({ NextID: recordsets.length + 1, ActiveRecordsetID: 1, DataWindowOrder: ids.join(';') });
  return {
    list: `${VISIO_DECLARATION}<DataRecordSets${names} ${NAMESPACES}>${sets.join('')}</DataRecordSets>`,
    relationships: ids.map(n => ({ id: `rId${n}`, type: visioRelType('recordset'), target: `recordset${n}.xml` })),
    tables: recordsets.map(tablePart),
    ...(sources.length && { connections: connectionsPart(sources) }),
  };
}

/**
 * One recordset's entry in the list. The source is an index from 0, or -1 without one; numbers
 * must run parallel to pages, as both are read by the same index.
 */
function setXml(
  { id, name, columns, rows, cols = {} }: Recordset,
  ID: number,
  source: number,
  pages: readonly Page[],
  numbers: readonly ReadonlyMap<string, number>[],
): string {
  const names = rowNames(columns, 'Column');
  const list = columns.map((OrigLabel, i) => {
    // The own-property check keeps a column called "constructor" from picking up what objects
    // inherit.
    const { label = OrigLabel, hidden = false } = Object.hasOwn(cols, OrigLabel) ? cols[OrigLabel]! : {};
    const values = { ColumnNameID: `c${i + 1}`, Name: names[i], Label: label, OrigLabel, Visible: !hidden };
    return `<DataColumn${attributes(values)}/>`;
  });
  // Rows are numbered from 1 by place, not by their own ids; of two rows with the same id the
  // later one counts.
  const rowNumbers = new Map(rows.map((row, i) => [row.id, i + 1]));
  const links = pages.flatMap(({ shapes }, PageID) =>
    [...numbers[PageID]!].flatMap(([shape, ShapeID]) => {
      // Every id in the numbering must be a shape of this page, or this fails.
      const { dlink } = shapes[shape]!;
      // A link to another recordset, or to a row that is gone, writes no RowMap.
      const RowID = dlink?.rs === id ? rowNumbers.get(dlink.row) : undefined;
      return RowID === undefined ? [] : [`<RowMap${attributes({ RowID, PageID, ShapeID })}/>`];
    }),
  );
  // Source 0 becomes ConnectionID 1; -1 leaves the attribute out.
  const head = {
    ID,
    ...(source >= 0 && { ConnectionID: source + 1 }),
    Name: name,
    RowOrder: 1,
    RefreshOverwriteAll: 1,
    Options: 1,
    NextRowID: rows.length + 1,
  };
  return `<DataRecordSet${attributes(head)}><Rel r:id='rId${ID}'/><DataColumns>${list.join('')}</DataColumns>${links.join('')}</DataRecordSet>`;
}

function connectionsPart(sources: readonly string[]): string {
  const list = sources.map((path, i) => {
    // A quotation mark in the path would end it too early; then the file's name alone says it.
    const text = path.includes('"') ? {} : { ConnectionString: `Data Source="${path}"` };
    // The name in c1, c2 and so on has no part here: connections are told apart by ID, which
    // setXml refers to.
    return `<DataConnection${attributes({ ID: i + 1, FileName: path, FriendlyName: base(path), ...text })}/>`;
  });
  return `${VISIO_DECLARATION}<DataConnections${attributes({ NextID: sources.length + 1 })} ${NAMESPACES}>${list.join('')}</DataConnections>`;
}

/** A table as a persisted rowset. */
function tablePart({ columns, rows, cols = {} }: Recordset): string {
  const types = columns.map((column, i) => {
    // An empty label falls back to the column's name, too.
    const label = (Object.hasOwn(cols, column) && cols[column]!.label) || column;
    const names = attributes({ name: `c${i + 1}`, 'rs:name': label, 'rs:number': i + 1 });
    return (
      `<s:AttributeType${names} rs:nullable='true' rs:maydefer='true' rs:write='true'>` +
      "<s:datatype dt:type='string' dt:maxLength='255' rs:precision='0'/></s:AttributeType>"
    );
  });
  const list = rows.map(({ cells }) => {
    // The keys c1, c2 are those of the attribute types above and of ColumnNameID in setXml; all
    // three count columns in the same order. A missing or empty cell becomes undefined, never an
    // inherited property.
    const values = columns.map((column, i) => [
      `c${i + 1}`,
      (Object.hasOwn(cells, column) && cells[column]) || undefined,
    ]);
    return `<z:row${attributes(Object.fromEntries(values))}/>`;
  });
  return (
    `${PACKAGE_DECLARATION}<xml xmlns:s='${ROWSET_SCHEMA_NS}' xmlns:dt='${ROWSET_DATATYPES_NS}' xmlns:rs='${ROWSET_NS}' ` +
    `xmlns:z='${ROWSET_ROWS_NS}'><s:Schema id='RowsetSchema'><s:ElementType name='row' content='eltOnly' ` +
    `rs:updatable='true'>${types.join('')}<s:extends type='rs:rowbase'/></s:ElementType></s:Schema>` +
    `<rs:data>${list.join('')}</rs:data></xml>`
  );
}
