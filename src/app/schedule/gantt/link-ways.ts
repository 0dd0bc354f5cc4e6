import type { Point } from '../../core/types/index.ts';
import type { GanttDef, LinkType } from './definition.ts';
import type { Bar, GanttLayout } from './layout.ts';

/** How far lines of links keep off the bars. */
export const GAP = 0.07;
/** How far they keep off each other: a click on one doesn't reach the next. */
export const APART = 0.06;

/** How far off the middle of a bar's side a line leaves it, and reaches the other one. */
export interface Ports {
  leaves: number;
  arrives: number;
}

const MIDDLES: Ports = { leaves: 0, arrives: 0 };

/** How often a line is moved by `APART` until it has no other places. */
const TRIES = [0, 1, 2, 3, 4];

const isMilestone = ({ kind }: Bar): boolean => kind === 'ms';

/** Where the side of a bar is at a port. A milestone has tips there. */
function sideOf(bar: Bar, side: string, port: number): Point {
  const inwards = isMilestone(bar) ? Math.abs(port) : 0;
  return { x: side === 'S' ? bar.x + inwards : bar.x + bar.w - inwards, y: bar.middle + port };
}

/** Whether a line can go down from the end of one bar and straight into the next. */
export const isStraight = ({ opts }: Pick<GanttDef, 'opts'>, from: Bar, to: Bar, type: LinkType): boolean =>
  type === 'FS' && opts.links === 'c' && to.x >= from.x + from.w - GAP / 2;

/** The ways that the line of a link can take from the task that comes before, by their corners; the usual one comes first. */
export function* waysOf(
  def: Pick<GanttDef, 'opts'>,
  from: Bar,
  to: Bar,
  { rowH, x: left }: Pick<GanttLayout, 'rowH' | 'x'>,
  type: LinkType,
  ports = MIDDLES,
): Generator<Point[]> {
  const down = to.middle >= from.middle ? 1 : -1;
  const right = from.x + from.w;
  const [leaves, arrives] = [sideOf(from, type[0]!, ports.leaves), sideOf(to, type[1]!, ports.arrives)];
  const out = type[0] === 'S' ? -1 : 1;
  const back = type[1] === 'S' ? -1 : 1;
  /** Between the rows, next to the first bar or to the last. */
  const between = [
    ...[0, APART, -APART].map(by => from.middle + (down * rowH) / 2 + by),
    ...[0, APART, -APART].map(by => to.middle - (down * rowH) / 2 + by),
  ];
  const below = (x: number): Point => ({ x, y: from.middle + (down * from.h) / 2 });
  const into = (x: number): Point[] => [{ x, y: arrives.y }, arrives];

  // Where a bar is left from below: in its second half, which is its end.
  const feet = isMilestone(from)
    ? [from.x + from.w / 2]
    : TRIES.map(by => Math.max(from.x + from.w / 2, right - 0.05 - by * APART)).filter((x, i, all) => x !== all[i - 1]);
  if (type === 'FS') {
    const middle = to.x + to.w / 2;
    // A milestone stands on the day on which the task before it ends.
    if (isMilestone(to) && from.x <= middle && middle <= right)
      yield [below(middle), { x: middle, y: to.middle - (down * to.h) / 2 }];
    // Before a bar at the beginning of the timescale there is only the table.
    const foot = from.x + from.w / 2;
    if (isMilestone(from) && to.x - GAP < left && to.x < foot && foot < to.x + to.w)
      yield [below(foot), { x: foot, y: to.middle - (down * to.h) / 2 }];
    if (isStraight(def, from, to, type)) {
      for (const x of feet) {
        const end = { x: Math.max(arrives.x, x + 0.04), y: arrives.y };
        yield [below(x), { x, y: end.y }, end];
      }
    }
  } else if (type !== 'SF') {
    // At the beginning of the timescale the usual way would lead through the table.
    const start = isMilestone(from) ? from.x + from.w / 2 : Math.max(from.x, to.x) + 0.035;
    const isOver = ({ x, w }: Bar) => x < start && start < x + w;
    if (type === 'SS' && Math.min(leaves.x, arrives.x) - GAP < left && isOver(from) && isOver(to))
      yield [below(start), { x: start, y: to.middle - (down * to.h) / 2 }];
    const bar = back < 0 && out < 0 ? (from.x < to.x ? from : to) : undefined;
    if (bar && bar.x - GAP < left) {
      // The one at the beginning is left from below, or reached from above, close to its start.
      const x = isMilestone(bar) ? bar.x + bar.w / 2 : bar.x + 0.035;
      if (bar === from && x < to.x) yield [below(x), ...into(x)];
      if (bar === to && x < from.x) yield [leaves, { x, y: leaves.y }, { x, y: to.middle - (down * to.h) / 2 }];
    }
    const furthest = type === 'SS' ? Math.min(leaves.x, arrives.x) : Math.max(leaves.x, arrives.x);
    for (const by of TRIES) {
      const x = furthest + out * (GAP + by * APART);
      if (by > 0 && x < left) break;
      yield [leaves, { x, y: leaves.y }, ...into(x)];
    }
  }
  // Left of a bar at the beginning of the timescale is the table.
  const isFirst = out < 0 && from.x - GAP < left;
  const across = (start: Point[], y: number, x: number): Point[] => [
    ...start,
    { x: start.at(-1)!.x, y },
    { x, y },
    ...into(x),
  ];
  for (const by of TRIES) {
    for (const y of between) {
      for (const further of TRIES.slice(0, 3)) {
        const x = arrives.x + back * (GAP + further * APART);
        const side = { x: leaves.x + out * (GAP + by * APART), y: leaves.y };
        // Left of the timescale lines would run through the texts of the table.
        if ((further > 0 && x < left) || (by > 0 && !isFirst && side.x < left)) continue;
        const start = isMilestone(from) ? from.x + from.w / 2 : from.x + Math.min(0.035 + by * APART, from.w / 2);
        // The date of a milestone stands where the line would leave it.
        if (type !== 'FS' || !isMilestone(from)) yield across(isFirst ? [below(start)] : [leaves, side], y, x);
        if ((type === 'FS' || isMilestone(from)) && feet[by] !== undefined) yield across([below(feet[by])], y, x);
      }
    }
  }
}

/** A way that begins at what is drawn of its bar: summaries are thin, and lie in the upper half of theirs. */
export function fromDrawn({ kind, middle, h }: Bar, way: readonly Point[]): Point[] {
  const [start, next, ...rest] = way as [Point, Point, ...Point[]];
  if (kind !== 'sum' || start.x !== next.x) return [...way];
  return [{ x: start.x, y: middle + (next.y < start.y ? -0.4 : 0.02) * h }, next, ...rest];
}

/** The usual way of the line of a link, where nothing else is. */
export const linkRoute = (def: GanttDef, from: Bar, to: Bar, layout: GanttLayout, type: LinkType): Point[] =>
  waysOf(def, from, to, layout, type).next().value!;
