import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { tableWidth } from '../../generators/business/db-table.ts';
import { textWidth } from '../../generators/text-width.ts';
import { gridOrder } from './grid-order.ts';
import { type SqlTable, sameName } from './parse-sql.ts';
import { looksRight } from './row-ends.ts';
import { rowPoint, tableHeight } from './table-rows.ts';

const NARROWEST = 2.4;
/** Letters of a long type, such as a list of values, that make its table wider. */
const TYPE_LETTERS = 24;
/** Between columns of tables, for the relationships. */
const GAP_ACROSS = 1.1;
const GAP_DOWN = 0.8;
/** Every other column stands so much lower: one row and a half, so that no rows of neighbours look straight at each other. */
const LOWER = 0.285;
/** What the tables keep from the left edge of the page. */
const MARGIN = 0.6;

interface Placed {
  table: SqlTable;
  shape: Shape;
}

/** How wide a table has to be for its name and its rows. */
function widthOf({ name, cols }: SqlTable): number {
  const rows = cols.map(({ type, ...column }) => ({ ...column, type: type?.slice(0, TYPE_LETTERS) }));
  return Math.max(NARROWEST, tableWidth({ name, cols: rows }), textWidth(name, 9) + 0.1);
}

/** Columns in which tables form a block, not a strip. */
function columnsFor(sizes: readonly Pick<Rect, 'w' | 'h'>[]): number {
  const [across, down] = sizes.reduce(([w, h], size) => [w + size.w + GAP_ACROSS, h + size.h + GAP_DOWN], [1, 1]);
  return Math.max(1, Math.ceil(Math.sqrt(sizes.length * Math.max(1, down / across))));
}

/** Draws tables on a draft page, their block below `at` and centred on it, and joins the rows that refer to each other. */
export function buildDbTables(
  doc: Doc,
  page: Page,
  tables: readonly SqlTable[],
  at: Point,
): { tables: string[]; relationships: number } {
  const sizes = new Map(tables.map(table => [table, { w: widthOf(table), h: tableHeight(table.cols.length) }]));
  const named = (name: string) => tables.find(table => sameName(table.name, name));
  const columns = columnsFor([...sizes.values()]);
  const ordered = gridOrder(tables, ({ fks }) => fks.flatMap(({ ref }) => named(ref) ?? []), columns);
  const widths = Array.from({ length: Math.min(columns, tables.length) }, (_, column) =>
    Math.max(...ordered.filter((_, i) => i % columns === column).map(table => sizes.get(table)!.w)),
  );
  const width = widths.reduce((sum, w) => sum + w + GAP_ACROSS, -GAP_ACROSS);

  const placed: Placed[] = [];
  let top = at.y;
  for (let first = 0; first < ordered.length; first += columns) {
    const row = ordered.slice(first, first + columns);
    let left = Math.max(MARGIN, at.x - width / 2);
    for (const [column, table] of row.entries()) {
      const { w, h } = sizes.get(table)!;
      const y = top + h / 2 + (column % 2) * LOWER;
      const shape = placeMaster(doc, page, builtinMaster('db.table')!, left + w / 2, y, { w, h });
      const { fks: _, ...contents } = table;
      shape.sol = { ...shape.sol, table: contents };
      placed.push({ table, shape });
      left += widths[column]! + GAP_ACROSS;
    }
    top += Math.max(...row.map(table => sizes.get(table)!.h)) + GAP_DOWN;
  }

  let relationships = 0;
  for (const from of placed) {
    for (const { cols, ref, refCols } of from.table.fks) {
      const to = placed.find(({ table }) => sameName(table.name, ref));
      if (!to) continue;
      const keys = refCols.length > 0 ? refCols : keyOf(to.table);
      // One line for each column, or a key of several columns could not be told from the drawing.
      const lines = cols.map((col, i) => relate(doc, page, to, keys[i], from, col));
      if (lines.includes(true)) relationships++;
    }
  }
  return { tables: placed.map(({ shape }) => shape.id), relationships };
}

const keyOf = ({ cols }: SqlTable): string[] => cols.flatMap(({ name, key }) => (key?.includes('PK') ? name : []));

/** Draws the relationship from a referenced column, or its table, to the column that refers to it. */
function relate(doc: Doc, page: Page, to: Placed, refCol: string | undefined, from: Placed, col: string): boolean {
  const rowOf = ({ table }: Placed, name: string | undefined) =>
    table.cols.findIndex(column => name !== undefined && sameName(column.name, name));
  const referring = rowOf(from, col);
  if (referring < 0) return false;
  const line = placeMaster(doc, page, builtinMaster('db.oneToMany')!, to.shape.x, to.shape.y);
  const glue = (at: Placed, row: number, other: Placed) => ({
    shape: at.shape.id,
    ...(row >= 0 && { point: rowPoint(row, at.table.cols.length, looksRight(page, at.shape.id, other.shape.id)!) }),
  });
  line.conn = {
    route: 'rightAngle',
    dynamic: true,
    jumps: true,
    begin: glue(to, rowOf(to, refCol), from),
    end: glue(from, referring, to),
  };
  return true;
}
