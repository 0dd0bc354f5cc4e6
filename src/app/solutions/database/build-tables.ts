import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { tableWidth } from '../../generators/business/db-table.ts';
import { textWidth } from '../../generators/text-width.ts';
import { gridOrder } from './grid-order.ts';
import { areUnique } from './keys.ts';
import { ENDS, marksFor, setMark } from './marks.ts';
import { type ForeignKey, type SqlTable, sameName } from './parse-sql.ts';
import { keepColumns } from './references.ts';
import { putOnSide, sidesOf } from './row-sides.ts';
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

  const lines = placed.flatMap(from =>
    from.table.fks.flatMap(key => {
      const to = placed.find(({ table }) => sameName(table.name, key.ref));
      return (to && relate(doc, page, to, from, key)) ?? [];
    }),
  );
  const sides = sidesOf(plain(page), true);
  for (const id of lines) for (const end of ENDS) putOnSide(page, id, end, sides.get(id)?.[end]?.isRight);
  return { tables: placed.map(({ shape }) => shape.id), relationships: lines.length };
}

const keyOf = ({ cols }: SqlTable): string[] => cols.flatMap(({ name, key }) => (key?.includes('PK') ? name : []));

/**
 * Which columns of a key show what it joins: those by which it differs from the other keys of its table. Where every key has
 * the tenant in it, that one says nothing.
 */
function tellingColumn(from: SqlTable, to: SqlTable, key: ForeignKey, refCols: readonly string[]): number {
  const others = from.fks.filter(other => other !== key);
  const doubts = key.cols.map((column, i) => [
    from === to && sameName(column, refCols[i] ?? ''),
    others.filter(({ cols }) => cols.some(other => sameName(other, column))).length,
    sameName(column, refCols[i] ?? ''),
  ]);
  const order = doubts.map((doubt, i) => ({ doubt: doubt.map(Number), i }));
  order.sort((a, b) => {
    const at = a.doubt.findIndex((one, k) => one !== b.doubt[k]);
    return at < 0 ? 0 : a.doubt[at]! - b.doubt[at]!;
  });
  return refCols.length === key.cols.length ? (order[0]?.i ?? 0) : 0;
}

/** Draws the relationship from referenced columns, or their table, to the columns that refer to them. Gives its id. */
function relate(doc: Doc, page: Page, to: Placed, from: Placed, key: ForeignKey): string | undefined {
  const { cols, isUnique } = key;
  const refCols = key.refCols.length > 0 ? key.refCols : keyOf(to.table);
  const rowOf = ({ table }: Placed, name = '') => table.cols.findIndex(column => sameName(column.name, name));
  const columns = cols.map(name => rowOf(from, name));
  const telling = tellingColumn(from.table, to.table, key, refCols);
  const column = columns[telling];
  if (column === undefined || columns.includes(-1)) return undefined;
  const own = columns.map(row => from.table.cols[row]!);
  const master = isUnique || areUnique(from.table, own) ? 'db.oneToZeroOrOne' : 'db.oneToMany';
  const line = placeMaster(doc, page, builtinMaster(master)!, to.shape.x, to.shape.y);
  setMark(line, 'begin', marksFor(from.table, own).key);
  const glue = (at: Placed, row: number) => ({
    shape: at.shape.id,
    ...(row >= 0 && { point: rowPoint(row, at.table.cols.length, true) }),
  });
  const [begin, end] = [glue(to, rowOf(to, refCols[telling])), glue(from, column)];
  line.conn = { route: 'rightAngle', dynamic: true, jumps: true, begin, end };
  if (cols.length > 1 && cols.length === refCols.length) {
    keepColumns(
      line,
      cols.map((column, i) => ({ column, key: refCols[i]! })),
    );
  }
  return line.id;
}
