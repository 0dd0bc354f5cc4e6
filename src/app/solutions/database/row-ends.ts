import { isEqual } from '../../core/equal.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { ConnEnd, Page } from '../../core/types/index.ts';
import { pageNow } from '../page-now.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isKey, referencedByName } from './page-sql.ts';
import { isOnRight, isTable, rowAt, rowPoint, type TableShape } from './table-rows.ts';

const relationships = shapesOfKind(
  ({ master = '', conn }) => master.startsWith('db.') && conn?.begin !== undefined && conn.end !== undefined,
);

/** Whether a line to another table sets out on the right, as both do between tables that stand one above the other. */
function looksRight(page: Page, table: string, other: string): boolean | undefined {
  const [a, b] = [table, other].map(id => page.shapes[id] && shapeBounds(page, page.shapes[id]));
  return a && b && ((a.x < b.x + b.w && b.x < a.x + a.w) || b.x >= a.x);
}

/** The row of a table that refers to another one by its name, and the row there. */
function reference(from: TableShape, to: TableShape): [number, number] | undefined {
  for (const [row, column] of from.sol.table.cols.entries()) {
    const found = isKey(column, 'FK') && referencedByName([to], from, column);
    if (found) return [row, to.sol.table.cols.indexOf(found[1])];
  }
  return undefined;
}

/** The rows that a new relationship between two whole tables is about. */
function rowsBetween(begin: TableShape, end: TableShape): { begin: number; end: number } | undefined {
  const [one, many] = [reference(end, begin), reference(begin, end)];
  if (one) return { begin: one[1], end: one[0] };
  return many && { begin: many[0], end: many[1] };
}

const isWhole = ({ point, rel }: ConnEnd) => point === undefined && rel === undefined;

const SIDES = [
  ['begin', 'end'],
  ['end', 'begin'],
] as const;

/** Relationships lead from row to row, on the sides that look to each other wherever the tables go. */
recalcHooks.add((_doc, before, page, changed, base) => {
  if (!before) return;
  const concerned = relationships(before, base, changed).filter(({ id, conn }) => {
    const [from, to] = [conn!.begin!.shape, conn!.end!.shape];
    return from !== to && [id, from, to].some(one => changed.has(one));
  });
  if (concerned.length === 0) return;
  const now = pageNow(base, page, changed);
  for (const { id } of concerned) {
    // What lost its shape has been let go by now.
    const { begin, end } = now.shapes[id]?.conn ?? {};
    if (!begin || !end) continue;
    const was = before.shapes[id]?.conn;
    const tables = { begin: now.shapes[begin.shape], end: now.shapes[end.shape] };
    if (!isTable(tables.begin) || !isTable(tables.end)) continue;
    const isNew = !isEqual([was?.begin, was?.end], [begin, end]);
    const rows = isNew && isWhole(begin) && isWhole(end) ? rowsBetween(tables.begin, tables.end) : undefined;
    if (isNew && !rows) continue;
    for (const [side, opposite] of SIDES) {
      const [table, other] = [tables[side] as TableShape, tables[opposite] as TableShape];
      const { point } = { begin, end }[side];
      const count = table.sol.table.cols.length;
      const row = rows?.[side] ?? rowAt(point, count);
      // A side that somebody chose stays.
      if (row === undefined || (!rows && looksRight(before, table.id, other.id) !== isOnRight(point!, count))) continue;
      const place = rowPoint(row, count, looksRight(now, table.id, other.id)!);
      if (place === point) continue;
      page.shapes[id]!.conn![side] = { shape: table.id, point: place };
      changed.add(id);
    }
  }
});
