import type { Polyline, Segments } from '../types/index.ts';
import { flattenPath } from './path.ts';

/** Fills that lie against each other are one. */
const SEAM = 1e-3;

/** From where to where a fill reaches on a level. */
export type Span = readonly [left: number, right: number];

/** What the fill of an outline covers of a level, from left to right; its subpaths count as SVG counts them. */
function filledSpans(segs: Segments, y: number): Span[] {
  const crossings = flattenPath(segs, 0.02).flatMap(outline => crossingsOf(outline, y));
  crossings.sort((a, b) => a.x - b.x);
  const spans: Span[] = [];
  let turns = 0;
  let start = 0;
  for (const { x, way } of crossings) {
    if (turns === 0) start = x;
    turns += way;
    if (turns === 0) spans.push([start, x]);
  }
  return spans;
}

function crossingsOf({ pts }: Polyline, y: number): { x: number; way: 1 | -1 }[] {
  return pts.flatMap((a, i) => {
    const b = pts[(i + 1) % pts.length]!;
    if (a.y > y === b.y > y) return [];
    return { x: a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x), way: b.y > a.y ? 1 : -1 };
  });
}

/** The part of a level around a point that the fills of some outlines cover together. */
export function spanAt(outlines: readonly Segments[], x: number, y: number): Span | undefined {
  const spans = outlines.flatMap(segs => filledSpans(segs, y)).sort((a, b) => a[0] - b[0]);
  let [left, right] = [-Infinity, -Infinity];
  for (const span of spans) {
    if (span[0] > right + SEAM) {
      if (x < right) break;
      left = span[0];
    }
    right = Math.max(right, span[1]);
  }
  return x > left && x < right ? [left, right] : undefined;
}
