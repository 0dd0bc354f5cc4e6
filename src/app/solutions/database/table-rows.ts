import { apply } from '../../core/geometry/matrix.ts';
import { localMatrix } from '../../core/model/frame.ts';
import { SIDE_CONNECTIONS } from '../../core/presets/path-kit.ts';
import { meantEndRules } from '../../core/registries/rules.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { type DbTable, tableScale } from '../../generators/business/db-table.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** A shape that stands for a table. */
export type TableShape = Shape & { sol: { table: DbTable } };

export function isTable(shape: Shape | undefined): shape is TableShape {
  const table: unknown = shape?.sol?.table;
  if (!isRecord(table) || typeof table.name !== 'string' || !Array.isArray(table.cols)) return false;
  return table.cols.every(column => isRecord(column) && typeof column.name === 'string');
}

/** Connection points before those of the rows. */
const FIRST = SIDE_CONNECTIONS.length;
export const [TOP, RIGHT, BOTTOM, LEFT] = [0, 1, 2, 3];

/** Inches, with letters of the usual size. */
export const tableHeight = (rows: number): number => Math.max(0.5, 0.36 + 0.19 * rows);

/** The connection point of a row on one side of its table. */
export const rowPoint = (row: number, rows: number, isRight: boolean): number => FIRST + row + (isRight ? rows : 0);

/** The row at a connection point; nothing for the table's sides. */
export const rowAt = (point: number | undefined, rows: number): number | undefined =>
  point === undefined || point < FIRST || rows === 0 ? undefined : (point - FIRST) % rows;

meantEndRules.push(({ shapes }, { shape, point = 0 }) => point >= FIRST && isTable(shapes[shape]));

/** Whether the connection point of a row lies on the right of its table. */
export const isOnRight = (point: number, rows: number): boolean => point >= FIRST + rows;

/**
 * Gives a table of a draft page other contents. `oldRows` says where each of its columns was before, and nothing for a
 * new one. What is glued to a row follows it; what was glued to one that is gone holds on to the table's side.
 */
export function setTable(page: Page, id: string, table: DbTable, oldRows: readonly (number | undefined)[]): void {
  const now = plain(page);
  const old = now.shapes[id]!;
  const shape = page.shapes[id]!;
  shape.sol = { ...old.sol, table };
  const h = tableScale(old) * tableHeight(table.cols.length);
  if (h !== old.h) {
    // The top edge stays.
    const [was, is] = [old, { ...old, h }].map(box => apply(localMatrix(box), { x: 0, y: 0 }));
    Object.assign(shape, { h, x: old.x + was!.x - is!.x, y: old.y + was!.y - is!.y });
  }
  if (isTable(old)) followRows(page, now, id, old.sol.table.cols.length, oldRows);
}

function followRows(
  page: Page,
  now: Page,
  table: string,
  before: number,
  oldRows: readonly (number | undefined)[],
): void {
  const movedPoint = (point: number): number => {
    const row = rowAt(point, before);
    if (row === undefined) return point;
    const isRight = isOnRight(point, before);
    const place = oldRows.indexOf(row);
    return place < 0 ? (isRight ? RIGHT : LEFT) : rowPoint(place, oldRows.length, isRight);
  };
  for (const { id, conn, oneD, glue2d } of Object.values(now.shapes)) {
    const glues = [conn?.begin, conn?.end, oneD?.begin, oneD?.end, glue2d];
    for (const [at, glue] of glues.entries()) {
      if (glue?.shape !== table || glue.point === undefined) continue;
      const point = movedPoint(glue.point);
      if (point === glue.point) continue;
      const shape = page.shapes[id]!;
      const held = [shape.conn?.begin, shape.conn?.end, shape.oneD?.begin, shape.oneD?.end, shape.glue2d][at];
      held!.point = point;
    }
  }
}
