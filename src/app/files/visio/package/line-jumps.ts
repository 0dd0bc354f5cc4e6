import { pointDistance } from '../../../core/geometry/rect.ts';
import type { Point, Segment, Segments } from '../../../core/types/index.ts';

/** A jump has no more parts than one with six sides. */
const MOST_PARTS = 7;

const endOf = (seg: Segment): Point => ({ x: seg.at(-2)!, y: seg.at(-1)! });

/** Whether two ways have one direction. */
function runOn(from: Point, to: Point, from2: Point, to2: Point): boolean {
  const [a, b] = [
    { x: to.x - from.x, y: to.y - from.y },
    { x: to2.x - from2.x, y: to2.y - from2.y },
  ];
  const most = Math.hypot(a.x, a.y) * Math.hypot(b.x, b.y);
  return most > 0 && a.x * b.x + a.y * b.y > 0 && Math.abs(a.x * b.y - a.y * b.x) < 0.01 * most;
}

/**
 * The way of a connector without its jumps over others, which the page draws anew: arcs, gaps and corners, at most `width`
 * wide, after which a leg goes on as it came.
 */
export function withoutJumps(segs: Segments, width: number): Segments {
  const found: Segment[] = segs.slice(0, 1);
  for (let i = 1; i < segs.length; i++) {
    const from = endOf(found.at(-1)!);
    const before = found.length > 1 && found.at(-1)![0] === 1 ? endOf(found.at(-2)!) : undefined;
    const last = jumpEnd(segs, i, from, before, width);
    if (last < 0) {
      found.push(segs[i]!);
      continue;
    }
    const end = endOf(segs[last]!);
    // The leg goes on.
    if (before && runOn(before, from, from, end)) found.pop();
    found.push([1, end.x, end.y]);
    const [next, after] = [segs[last + 1], found.at(-2)!];
    if (next?.[0] === 1 && runOn(endOf(after), end, end, endOf(next))) found.pop();
    i = last;
  }
  return found;
}

/** The last segment of a jump that begins with one; -1 when none does. */
function jumpEnd(segs: Segments, first: number, from: Point, before: Point | undefined, width: number): number {
  for (let last = Math.min(first + MOST_PARTS, segs.length) - 1; last >= first; last--) {
    const parts = segs.slice(first, last + 1);
    const [seg, next] = [segs[last]!, segs[last + 1]];
    if (parts.some(([type]) => type === 3) || (last === first && seg[0] === 1)) continue;
    const end = endOf(seg);
    const isNear = parts.every(part => pointDistance(from, endOf(part)) <= width);
    const isAside = parts.some(part => part[0] !== 1 || !runOn(from, end, from, endOf(part)));
    const goesOn =
      (before && runOn(before, from, from, end)) || (next?.[0] === 1 && runOn(from, end, end, endOf(next)));
    if (isNear && isAside && goesOn) return last;
  }
  return -1;
}
