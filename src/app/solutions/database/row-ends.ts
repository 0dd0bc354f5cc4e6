import { isEqual } from '../../core/equal.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { glueRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Page } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { pageTables, relationshipsOf } from './references.ts';
import { isOnRight, isTable, rowAt, rowPoint, type TableShape } from './table-rows.ts';

const relationships = shapesOfKind(
  ({ master = '', conn }) => master.startsWith('db.') && conn?.begin !== undefined && conn.end !== undefined,
);

/** Inches between a table and one further down in which several lines find room to turn. */
const TURN = 0.6;

/** Whether a line to another table sets out on the right, as both do between tables that stand one above the other. */
export function looksRight(page: Page, table: string, other: string): boolean | undefined {
  const [a, b] = [table, other].map(id => page.shapes[id] && shapeBounds(page, page.shapes[id]));
  if (!a || !b) return undefined;
  const room = a.y < b.y + b.h && b.y < a.y + a.h ? 0 : TURN;
  return b.x >= a.x || (a.x < b.x + b.w + room && b.x < a.x + a.w + room);
}

const isWhole = ({ point, rel }: ConnEnd) => point === undefined && rel === undefined;

/** Where a relationship of a table with itself stands as long as no column says it: a loop at the corner. */
const LOOP = { begin: 1, end: 2 } as const;

const isLoop = ({ begin, end }: ConnEnds) =>
  begin.shape === end.shape && begin.point === LOOP.begin && end.point === LOOP.end;

interface ConnEnds {
  begin: ConnEnd;
  end: ConnEnd;
}

const SIDES = [
  ['begin', 'end'],
  ['end', 'begin'],
] as const;

/** At the sides of a table the rows take lines: the middle of a side lies between two of them, and would say nothing. */
glueRules.push((page, shape, point, radius) => {
  if (!isTable(shape)) return undefined;
  const count = shape.sol.table.cols.length;
  const [nearest] = connPoints(store.doc, page, shape)
    .filter(({ idx }) => rowAt(idx, count) !== undefined)
    .map(({ p, idx }) => ({ glue: { shape: shape.id, point: idx }, at: p, way: pointDistance(p, point) }))
    .filter(({ way }) => way < radius)
    .sort((a, b) => a.way - b.way);
  return nearest && { glue: nearest.glue, at: nearest.at };
});

/** Relationships lead from row to row, on the sides that look to each other wherever the tables go. */
recalcHooks.add(edit => {
  const { before, page, changed, base } = edit;
  if (!before) return;
  const concerned = relationships(before, base, changed).filter(({ id, conn }) => {
    const [from, to] = [conn!.begin!.shape, conn!.end!.shape];
    return [id, from, to].some(one => changed.has(one));
  });
  if (concerned.length === 0) return;
  const now = edit.now();
  let said: ReturnType<typeof relationshipsOf> | undefined;
  for (const { id } of concerned) {
    // What lost its shape has been let go by now.
    const { begin, end } = now.shapes[id]?.conn ?? {};
    if (!begin || !end) continue;
    const was = before.shapes[id]?.conn;
    const tables = { begin: now.shapes[begin.shape], end: now.shapes[end.shape] };
    if (!isTable(tables.begin) || !isTable(tables.end)) continue;
    const isEdited = [begin, end].some(
      ({ shape }) => before.shapes[shape]?.sol?.table !== now.shapes[shape]?.sol?.table,
    );
    const isOpen = isWhole(begin) || isWhole(end) || isLoop({ begin, end });
    // A column that became a key later may be the one that the line is about.
    const isNew = !isEqual([was?.begin, was?.end], [begin, end]) || (isEdited && isOpen);
    if (isNew) said ??= relationshipsOf(now, pageTables(now));
    const [reference] = (isNew && said?.get(id)) || [];
    for (const [side, opposite] of SIDES) {
      const [table, other] = [tables[side] as TableShape, tables[opposite] as TableShape];
      const glue = { begin, end }[side];
      const { cols } = table.sol.table;
      const count = cols.length;
      // What somebody has drawn to the whole table goes to the row that it is about. A side that somebody chose stays.
      const isGiven = isNew
        ? !isWhole(glue) && !isLoop({ begin, end })
        : looksRight(before, table.id, other.id) !== isOnRight(glue.point ?? 0, count);
      const isAtKey = reference?.from !== table || (table === other && side === 'begin');
      const about = isAtKey ? reference?.key : reference?.column;
      const row = isNew ? cols.findIndex(({ name }) => name === about?.name) : rowAt(glue.point, count);
      if (row === undefined || isGiven) continue;
      if (row < 0 && (table !== other || !isWhole(glue))) continue;
      const place = row < 0 ? LOOP[side] : rowPoint(row, count, looksRight(now, table.id, other.id)!);
      if (place === glue.point) continue;
      page.shapes[id]!.conn![side] = { shape: table.id, point: place };
      changed.add(id);
    }
  }
});
