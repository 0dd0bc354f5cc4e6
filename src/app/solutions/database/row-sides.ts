import { shapeBounds } from '../../core/model/frame.ts';
import type { Page } from '../../core/types/index.ts';
import { type End, markAt, opposite } from './marks.ts';
import { relationshipsOn } from './references.ts';
import { isOnRight, isTable, rowAt, rowPoint } from './table-rows.ts';

/** Inches between a table and one further down in which several lines find room to turn. */
const TURN = 0.6;

type Box = ReturnType<typeof shapeBounds>;

/** Whether two tables stand one above the other, so that a line between them leaves both on the same side. */
export function areStacked(page: Page, table: string, other: string): boolean {
  const [a, b] = [table, other].map(id => shapeBounds(page, page.shapes[id]!)) as [Box, Box];
  const room = a.y < b.y + b.h && b.y < a.y + a.h ? 0 : TURN;
  return a.x < b.x + b.w + room && b.x < a.x + a.w + room;
}

/** Whether a line to another table sets out on the right, as both do between tables that stand one above the other. */
export function looksRight(page: Page, table: string, other: string): boolean | undefined {
  const [a, b] = [table, other].map(id => page.shapes[id] && shapeBounds(page, page.shapes[id]));
  return a && b && (b.x >= a.x || areStacked(page, table, other));
}

/** Where a relationship leaves a row. */
interface RowEnd {
  line: string;
  end: End;
  table: string;
  other: string;
  /** The row names one of the other table; else it is named there. */
  isOut: boolean;
  /** What the line says there about the row. */
  mark: number;
  /** The side that looks to the other table. */
  near: boolean;
  /** The side at which it is. */
  now: boolean;
}

/** What it costs that a line sets out on the far side of its table, that it does so where both are as good, and that it changes sides. */
const [FAR, EITHER, CHANGE] = [1, 0.4, 0.3];

export interface Side {
  isRight: boolean;
  /** All lines at the row, where some of them must be on the other side. */
  parted?: readonly string[];
}

/** By the ids of lines, the sides of their ends that are at rows. */
type Sides = ReadonlyMap<string, Partial<Record<End, Side>>>;

/**
 * Which of the lines at a row must not share their beginning with the others. Where a key refers to another key itself,
 * what refers to this one would seem to refer to that; marks that differ would lie on each other.
 */
function apartAt(ends: readonly RowEnd[]): ((end: RowEnd) => boolean) | undefined {
  const { isOut, mark } = ends[0]!;
  if (ends.some(end => end.isOut !== isOut)) return end => end.isOut;
  return ends.some(end => end.mark !== mark) ? end => end.mark === mark : undefined;
}

/**
 * The sides on which relationships leave their rows: those that look to the other table, but for lines that part. Of new ones
 * the side that they have says nothing.
 */
export function sidesOf(page: Page, areNew = false): Sides {
  const rows = [...rowEnds(page).values()];
  const sides = new Map<string, Partial<Record<End, Side>>>();
  const put = ({ line, end }: RowEnd, side: Side) => sides.set(line, { ...sides.get(line), [end]: side });
  for (const ends of rows) {
    const isApart = apartAt(ends);
    if (!isApart) {
      for (const end of ends) put(end, { isRight: end.near });
      continue;
    }
    const cost = (apartRight: boolean) =>
      ends.reduce((sum, end) => {
        const { near, now, table, other } = end;
        const side = isApart(end) === apartRight;
        const far = side === near ? 0 : areStacked(page, table, other) ? EITHER : FAR;
        return sum + far + (side === now || areNew ? 0 : CHANGE);
      }, 0);
    const apartRight = cost(true) < cost(false);
    const parted = ends.map(({ line }) => line);
    for (const end of ends) put(end, { isRight: isApart(end) === apartRight, parted });
  }
  // Between tables that stand one above the other, the other end follows.
  for (const end of rows.flat()) {
    const { [end.end]: own, [opposite(end.end)]: other } = sides.get(end.line)!;
    if (!own!.parted && other?.parted && areStacked(page, end.table, end.other)) put(end, { isRight: other.isRight });
  }
  return sides;
}

/** The side of its table on which an end of a line is at a row; nothing where it isn't. */
export function sideAt({ shapes }: Page, id: string, end: End): boolean | undefined {
  const glue = shapes[id]?.conn?.[end];
  const table = shapes[glue?.shape ?? ''];
  const count = isTable(table) ? table.sol.table.cols.length : 0;
  return rowAt(glue?.point, count) === undefined ? undefined : isOnRight(glue!.point!, count);
}

/** Puts an end of a line of a draft page that is at a row on a side of its table, if one is given. */
export function putOnSide(page: Page, id: string, end: End, isRight: boolean | undefined): void {
  if (isRight === undefined || (sideAt(page, id, end) ?? isRight) === isRight) return;
  const glue = page.shapes[id]!.conn![end]!;
  const count = page.shapes[glue.shape]!.sol!.table!.cols.length;
  glue.point = rowPoint(rowAt(glue.point, count)!, count, isRight);
}

function rowEnds(page: Page): Map<string, RowEnd[]> {
  const rows = new Map<string, RowEnd[]>();
  for (const [line, [reference]] of relationshipsOn(page)) {
    const { conn } = page.shapes[line] ?? {};
    for (const end of ['begin', 'end'] as const) {
      const [glue, far] = [conn?.[end], conn?.[opposite(end)]];
      const table = page.shapes[glue?.shape ?? ''];
      const count = isTable(table) ? table.sol.table.cols.length : 0;
      const row = rowAt(glue?.point, count);
      if (!reference || !glue || !far || !isTable(table) || row === undefined) continue;
      const column = table.sol.table.cols[row]!;
      const one: RowEnd = {
        line,
        end,
        table: table.id,
        other: far.shape,
        isOut: reference.from === table && reference.column === column,
        mark: markAt(page.shapes[line]!, end),
        near: looksRight(page, table.id, far.shape) ?? true,
        now: isOnRight(glue.point!, count),
      };
      const key = `${table.id} ${row}`;
      const ends = rows.get(key);
      if (ends) ends.push(one);
      else rows.set(key, [one]);
    }
  }
  return rows;
}
