import { textWidth } from '../../core/text/measure.ts';
import { type ColumnMap, nextOf, type StepRow } from './process-link.ts';

/** Between neighbouring steps; a label on the way has more. */
const GAP = 0.4;
/** So much more stands between steps where there is room. */
const MOST_MORE = 0.6;
/** Before and behind a label, which breaks into lines before it is very wide. */
const BESIDE_LABEL = 0.15;
const WIDEST_LABEL = 1.2;

/** What stands between two steps along a chart, given the label of the connector that joins them. */
export const roomFor = (label: string): number =>
  label ? Math.max(GAP, Math.min(WIDEST_LABEL, textWidth(label, { size: 8 }) / 72) + 2 * BESIDE_LABEL) : GAP;

interface Way {
  from: number;
  to: number;
  label: string;
}

/** The ways between rows, by their places. */
function waysBetween(rows: readonly StepRow[], map: ColumnMap): Way[] {
  const places = new Map(rows.map((row, i) => [row[map.id], i]));
  return rows.flatMap((row, from) =>
    nextOf(row, map).flatMap(({ id, label }) => {
      const to = places.get(id);
      return to === undefined ? [] : { from, to, label };
    }),
  );
}

/**
 * The columns of a chart that its steps stand in, as few as their order allows: a step stands behind those before it in its
 * lane, and never before one that leads to it. One in another lane may stand right above or below, if nothing is between
 * them. Each of `phases`, which hold the places of their rows, begins a column of its own.
 */
function columnsOf(ways: readonly Way[], lanes: readonly number[], phases: Iterable<readonly number[]>): number[] {
  const columns: number[] = [];
  const taken = new Set<string>();
  const free = new Map<number, number>();
  const between = (a: number, b: number) =>
    Array.from({ length: Math.max(0, Math.abs(a - b) - 1) }, (_, i) => Math.min(a, b) + 1 + i);
  let first = 0;
  for (const phase of phases) {
    let end = first;
    for (const i of phase) {
      const lane = lanes[i]!;
      const before = ways.filter(({ from, to }) => to === i && columns[from] !== undefined).map(({ from }) => from);
      const behind = before.map(from => {
        const column = columns[from]!;
        const isClear = lanes[from] !== lane && !between(lanes[from]!, lane).some(mid => taken.has(`${mid} ${column}`));
        return isClear ? column : column + 1;
      });
      const column = Math.max(first, free.get(lane) ?? 0, ...behind);
      columns[i] = column;
      end = Math.max(end, column + 1);
      const passed = before.filter(from => columns[from] === column).flatMap(from => between(lanes[from]!, lane));
      for (const held of [lane, ...passed]) {
        taken.add(`${held} ${column}`);
        free.set(held, Math.max(free.get(held) ?? 0, column + 1));
      }
    }
    first = end;
  }
  return columns;
}

/** Where steps stand along the lanes of their chart, from the beginning of the first one. */
export interface Along {
  /** The middle of each step. */
  middles: number[];
  /** Where a line may stand behind the column of each step. */
  ends: number[];
  length: number;
}

/** Spreads steps of given widths along their lanes, a little wider where the wanted length has room for it. */
export function spreadAlong(
  rows: readonly StepRow[],
  map: ColumnMap,
  lanes: readonly number[],
  phases: Iterable<readonly number[]>,
  widths: readonly number[],
  wanted: number,
): Along {
  const ways = waysBetween(rows, map);
  const columns = columnsOf(ways, lanes, phases);
  const count = Math.max(0, ...columns) + 1;
  const columnW = Array.from({ length: count }, () => 0);
  for (const [i, column] of columns.entries()) columnW[column] = Math.max(columnW[column]!, widths[i]!);
  const rooms = columnW.map((_, column): number => (column === 0 ? 0 : GAP));
  for (const { from, to, label } of ways) {
    const column = Math.max(columns[from]!, columns[to]!);
    if (columns[from] !== columns[to]) rooms[column] = Math.max(rooms[column]!, roomFor(label));
  }
  const least = [...columnW, ...rooms].reduce((sum, part) => sum + part, 0);
  const more = count > 1 ? Math.min(MOST_MORE, Math.max(0, wanted - least) / (count - 1)) : 0;
  const starts: number[] = [];
  let at = 0;
  for (const [column, width] of columnW.entries()) {
    if (column > 0) at += rooms[column]! + more;
    starts.push(at);
    at += width;
  }
  return {
    middles: columns.map(column => starts[column]! + columnW[column]! / 2),
    ends: columns.map(column => {
      const end = starts[column]! + columnW[column]!;
      // The connectors run in the middle.
      return column + 1 < count ? end + (starts[column + 1]! - end) / 4 : end;
    }),
    length: at,
  };
}
