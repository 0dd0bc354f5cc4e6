/*
 * Imports the external data tables of a drawing and links shapes to their rows. For each record
 * set the columns are read first, then the rows from the related part, with cells stored under
 * column labels, and last the row links. The pages must already be imported, since links are
 * resolved through their ID maps.
 */
import type { Doc, Recordset } from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { ROWSET_NS } from '../../../lib/namespaces.ts';
import type { PackageReader } from './package-reader.ts';
import type { PageImportState } from './page-state.ts';
import { relOf } from './raw-shape.ts';

/**
 * Finds descendants at any depth and in any namespace. An undefined root gives an empty list, so
 * an absent part leads to no rows or sources.
 */
const elements = (root: Element | undefined, name: string): Element[] =>
  root ? Array.from(root.getElementsByTagNameNS('*', name)) : [];

interface Column {
  id: string;
  name: string;
  label: string;
  /** What is shown in place of the name. */
  display: string;
  /**
   * False only for an explicit '0'; a column without the attribute is shown.
   */
  shown: boolean;
}

const columnOf = (element: Element): Column => {
  const value = (name: string) => element.getAttribute(name) ?? '';
  return {
    id: value('ColumnNameID'),
    name: value('Name'),
    label: value('OrigLabel') || value('Label') || value('Name'),
    display: value('Label'),
    shown: value('Visible') !== '0',
  };
};

/** The tables that shapes are linked to; `path` is the part that lists them, `connections` the one with their sources. */
export function readRecordsets(
  pkg: PackageReader,
  path: string,
  connections: string | undefined,
  doc: Doc,
  pages: ReadonlyMap<string, PageImportState>,
): void {
  const rels = pkg.rels(path);
  const sources = new Map(
    elements(connections === undefined ? undefined : pkg.xml(connections), 'DataConnection').map(element => [
      element.getAttribute('ID') ?? '',
      sourceOf(element),
    ]),
  );
  for (const element of elements(pkg.xml(path), 'DataRecordSet')) {
    const columns = elements(element, 'DataColumn').map(columnOf);
    // The first label becomes the key of the set, so there must be at least one column.
    if (!columns.length) continue;
    const part = rels.get(relOf(elements(element, 'Rel')[0]) ?? '')?.target;
    const labels = columns.map(({ label }) => label);
    const set: Recordset = {
      id: newId('rs'),
      name: element.getAttribute('Name') || `Data ${doc.recordsets.length + 1}`,
      source: sources.get(element.getAttribute('ConnectionID') ?? '') ?? '',
      columns: labels,
      key: labels[0]!,
      refreshed: new Date().toISOString(),
      rows: part === undefined ? [] : rowsOf(pkg.xml(part), columns),
    };
    // Only columns with something to add get an entry: label 'Cost' with display 'Price' gives
    // `Cost: { label: 'Price' }`, and a visible column displayed by its own label gives none.
    const cols = columns.flatMap(({ label, display, shown }) => {
      const more = { ...(display && display !== label && { label: display }), ...(!shown && { hidden: true }) };
      return Object.keys(more).length ? [[label, more] as const] : [];
    });
    if (cols.length) set.cols = Object.fromEntries(cols);
    doc.recordsets.push(set);
    for (const link of elements(element, 'RowMap')) linkShape(set, columns, link, pages);
  }
}

function sourceOf(connection: Element): string {
  // A quoted source may contain semicolons: from `Data Source="a;b";X=1` comes `a;b`, once the
  // quotes are off. Without a source the file name is used.
  const [, source] = /Data Source=("[^"]*"|[^;]*)/i.exec(connection.getAttribute('ConnectionString') ?? '') ?? [];
  return source?.replace(/^"|"$/g, '') || connection.getAttribute('FileName') || '';
}

function rowsOf(root: Element | undefined, columns: readonly Column[]): Recordset['rows'] {
  const names = new Map(
    elements(root, 'AttributeType').map(type => {
      const name = type.getAttribute('name') ?? '';
      // Rows use short attribute names; this finds the long name behind each, or falls back to the
      // short one.
      return [name, type.getAttributeNS(ROWSET_NS, 'name') ?? type.getAttribute('rs:name') ?? name];
    }),
  );
  const labelOf = (attribute: string): string | undefined => {
    const shown = names.get(attribute);
    // A match by column ID comes before one by label or displayed name.
    const column =
      columns.find(({ id }) => id === attribute) ??
      columns.find(({ label, display }) => shown !== undefined && (label === shown || display === shown));
    return column?.label;
  };
  // Unknown attributes are remembered too, as undefined, so the columns are searched once per
  // attribute name and not for each row.
  const labels = new Map<string, string | undefined>();
  return elements(root, 'row').map((row, i) => {
    const cells: [string, string][] = [];
    for (const { localName, value } of row.attributes) {
      if (!labels.has(localName)) labels.set(localName, labelOf(localName));
      const label = labels.get(localName);
      if (label !== undefined) cells.push([label, value]);
    }
    return { id: `r${i + 1}`, cells: Object.fromEntries(cells) };
  });
}

function linkShape(
  { id, rows }: Recordset,
  columns: readonly Column[],
  link: Element,
  pages: ReadonlyMap<string, PageImportState>,
): void {
  const state = pages.get(link.getAttribute('PageID') ?? '');
  const shape = state?.page.shapes[state.idMap.get(link.getAttribute('ShapeID') ?? '') ?? ''];
  // A missing or empty RowID must become NaN, as it would otherwise count as 0. NaN finds no row,
  // so the shape stays unlinked. RowID 1 is the first row, 'r1'.
  const number = Number(link.getAttribute('RowID') || Number.NaN);
  const row = rows[number - 1] ?? rows.find(other => other.id === `r${number}`);
  if (!shape || !row) return;
  shape.dlink = { rs: id, row: row.id };
  for (const field of shape.data ?? []) {
    const column = columns.find(({ name, label }) => name === field.key || label === field.key);
    if (column) field.label = column.display || column.label;
  }
}
