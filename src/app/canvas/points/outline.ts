import { drawnPaths } from '../../core/cells/vgeom.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, PathSpec, Point, Segment, Segments, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';

/*
 * An outline as Edit Points changes it: paths in fractions of the box. Each figure of a path begins with a move; a closed
 * one ends with a segment back to its start, then the close.
 */

/** Where a segment ends; a close has no end of its own. */
export function endOf(seg: Segment | undefined): Point | undefined {
  if (!seg || seg[0] === 3) return undefined;
  return seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] };
}

export const isSamePoint = (p: Point | undefined, q: Point | undefined): boolean =>
  Boolean(p && q) && Math.abs(p!.x - q!.x) < 1e-9 && Math.abs(p!.y - q!.y) < 1e-9;

/** Whether a segment is a line or a curve. */
export const isDrawn = (seg: Segment | undefined): boolean => seg?.[0] === 1 || seg?.[0] === 2;

/** The first and the last segment of the figure that a segment belongs to, its close left out. */
export function figureAt(segs: Segments, i: number): { first: number; last: number; isClosed: boolean } {
  let first = i;
  while (first > 0 && segs[first]![0] !== 0) first--;
  let last = i;
  while (isDrawn(segs[last + 1])) last++;
  return { first, last, isClosed: last > first && isSamePoint(endOf(segs[last]), endOf(segs[first])) };
}

/** A copy of the shape's outline to change. */
export function editablePaths(doc: Doc, shape: Shape): PathSpec[] {
  const geom = geomOf(doc, plain(shape));
  const paths = geom.t === 'path' ? deepCopy(geom.paths) : drawnPaths(doc, shape);
  for (const path of paths) path.segs = withClosingLines(path.segs);
  return paths;
}

function withClosingLines(segs: Segments): Segments {
  let start: Point | undefined;
  return segs.flatMap((seg, i): Segments => {
    if (seg[0] === 0) start = endOf(seg);
    const end = endOf(segs[i - 1]);
    if (seg[0] !== 3 || !start || !end || isSamePoint(start, end)) return [seg];
    return [[1, start.x, start.y], seg];
  });
}
