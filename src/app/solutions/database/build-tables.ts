import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { gridOrder } from './grid-order.ts';
import { type SqlTable, sameName } from './parse-sql.ts';
import { rowPoint, tableHeight } from './table-rows.ts';

const WIDTH = 2.4;
/** Between columns of tables, for the relationships. */
const GAP_ACROSS = 1.1;
const GAP_DOWN = 0.8;
const MOST_COLUMNS = 5;
/** What the tables keep from the left edge of the page. */
const MARGIN = 0.6;

interface Placed {
  table: SqlTable;
  shape: Shape;
}

/** Draws tables on a draft page, their block below `at` and centred on it, and joins the rows that refer to each other. */
export function buildDbTables(
  doc: Doc,
  page: Page,
  tables: readonly SqlTable[],
  at: Point,
): { tables: string[]; relationships: number } {
  const named = (name: string) => tables.find(table => sameName(table.name, name));
  const columns = Math.min(MOST_COLUMNS, Math.max(1, Math.ceil(Math.sqrt(tables.length))));
  const ordered = gridOrder(tables, ({ fks }) => fks.flatMap(({ ref }) => named(ref) ?? []), columns);
  const left = Math.max(MARGIN, at.x - (columns * (WIDTH + GAP_ACROSS) - GAP_ACROSS) / 2);

  const placed: Placed[] = [];
  let top = at.y;
  for (let first = 0; first < ordered.length; first += columns) {
    const row = ordered.slice(first, first + columns);
    for (const [column, table] of row.entries()) {
      const h = tableHeight(table.cols.length);
      const x = left + column * (WIDTH + GAP_ACROSS) + WIDTH / 2;
      const shape = placeMaster(doc, page, builtinMaster('db.table')!, x, top + h / 2, { w: WIDTH, h });
      shape.sol = { ...shape.sol, table: { name: table.name, cols: table.cols } };
      placed.push({ table, shape });
    }
    top += Math.max(...row.map(({ cols }) => tableHeight(cols.length))) + GAP_DOWN;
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
    ...(row >= 0 && { point: rowPoint(row, at.table.cols.length, other.shape.x >= at.shape.x) }),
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
