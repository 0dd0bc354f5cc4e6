import { thingsAlong } from '../../canvas/snap/corner-across.ts';
import { type Stretch, spotsOf, stretchesOf } from '../../canvas/snap/measurable.ts';
import { distanceToSegment } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { type DimensionLine, MARK_DECIMALS } from '../../render/dimension/dimension.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { type Ends, lineNow, placeNow } from './holds.ts';

type Axis = 'x' | 'y';

/** Where something on the way of a baseline dimension ends a measure along its axis. */
type Stop = (now: Page, axis: Axis, level: number) => number | undefined;

const other = { x: 'y', y: 'x' } as const;

/** Where a line meets a level; it may lean. */
function crossing({ a, b }: Stretch, axis: Axis, level: number): number {
  const across = other[axis];
  const lean = (b[axis] - a[axis]) / (b[across] - a[across]);
  return a[axis] + (Math.abs(lean) < 1e-6 ? 0 : lean * (level - a[across]));
}

/** The wall that a point of a dimension measures along an axis: the nearest one that stands across there, or ends there leaning. */
function wallStop(doc: Doc, before: Page, p: Point, axis: Axis): Stop | undefined {
  const across = other[axis];
  let best: { shape: string; was: Stretch } | undefined;
  let nearest = Infinity;
  for (const wall of Object.values(before.shapes)) {
    if (!isWall(wall) || !takesPart(before, wall)) continue;
    for (const was of stretchesOf(doc, before, wall)) {
      const lean = Math.abs(was.a[axis] - was.b[axis]);
      if (was.role === 'start' || was.role === 'finish' || lean > Math.abs(was.a[across] - was.b[across])) continue;
      const d = distanceToSegment(p, was.a, was.b);
      if (d >= nearest || (lean > 1e-4 && d > 3 * wallWidthOf(wall))) continue;
      if (Math.abs(crossing(was, axis, p[across]) - p[axis]) < 1e-3) [best, nearest] = [{ shape: wall.id, was }, d];
    }
  }
  return (
    best &&
    ((now, axis, level) => {
      const is = lineNow(doc, before, now, best!);
      return is && crossing(is, axis, level);
    })
  );
}

/** The corner or middle of a thing on the way of a dimension that a point of it measures. */
function thingStop(doc: Doc, before: Page, line: Shape, p: Point, axis: Axis): Stop | undefined {
  const found = thingsAlong(doc, before, line, 0.1)
    .flatMap(({ id: shape }) => spotsOf(doc, before, before.shapes[shape]!).map((at, spot) => ({ shape, spot, at })))
    .filter(({ at }) => Math.abs(at[axis] - p[axis]) < 1e-3);
  if (found.length === 0) return undefined;
  const best = found.reduce((a, b) => (pointDistance(b.at, p) < pointDistance(a.at, p) ? b : a));
  return (now, axis) => placeNow(doc, before, now, best)?.[axis];
}

/** A baseline dimension before and after an edit, with its ends on the page and the axis along which it measures. */
interface Baseline {
  line: DimensionLine;
  axis: Axis;
  ends: Ends;
}

/**
 * The points between the ends of a baseline dimension, which stay at what they measure. Where they measure nothing, they keep
 * their places on the page, but on one that was moved or turned they go along.
 */
export function movedMarks(
  { doc, before, now }: { doc: Doc; before: Page; now: Page },
  was: Baseline,
  is: Baseline,
  isOwn: boolean,
): number[] {
  const { axis, ends } = was;
  const [from, to] = [is.ends[0][is.axis], is.ends[1][is.axis]];
  const by = from - ends[0][axis];
  const isCarried = isOwn || is.axis !== axis || Math.abs(to - ends[1][axis] - by) < 1e-6;
  return (was.line.sol.dim.marks ?? []).map((mark, i) => {
    const p = lerpPoint(...ends, mark);
    const stop = wallStop(doc, before, p, axis) ?? thingStop(doc, before, was.line, p, axis);
    const at = stop?.(now, is.axis, is.ends[0][other[is.axis]]);
    if (at === undefined && isCarried) return is.line.sol.dim.marks?.[i] ?? mark;
    const moved = ((at ?? p[axis]) - from) / (to - from);
    return Math.abs(moved - mark) < 1e-9 || !(moved > 0 && moved < 1) ? mark : rounded(moved, MARK_DECIMALS);
  });
}
