import clipping, { type MultiPolygon } from 'polygon-clipping';
import { coveredPolygons, polygonsBounds, ringPoints, safePolygonOp, TOLERANCE } from '../../canvas/boolean/outline.ts';
import { SourceCurves } from '../../canvas/boolean/source-curves.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import type { Segments } from '../../core/types/index.ts';

/** The outlines that together leave a part of a drawing to be seen. */
export type Clip = readonly Segments[];

const covered = (outlines: Clip): MultiPolygon => coveredPolygons(outlines.map(segs => ({ segs, closed: true })));

/** Whether a window lets all of a figure be seen. Most are frames round the whole drawing, which is soon found out. */
function showsAll(window: MultiPolygon, figure: MultiPolygon): boolean {
  const [frame, bounds] = [polygonsBounds(window), polygonsBounds(figure)];
  if (!frame || !bounds || !rectInside(bounds, frame, 1e-6)) return false;
  const isEnd = (place: number, from: number, length: number) =>
    Math.min(Math.abs(place - from), Math.abs(place - from - length)) < 1e-6;
  const isBox = window.flat(2).every(([x, y]) => isEnd(x, frame.x, frame.w) && isEnd(y, frame.y, frame.h));
  return isBox || safePolygonOp(() => clipping.difference(figure, window)).length === 0;
}

/** What is left of a filled outline behind some clips, all in page inches; the outline itself where they cut nothing off. */
export function cutOutline(segs: Segments, clips: readonly Clip[]): Segments {
  const whole = covered([segs]);
  const windows = clips.map(covered).filter(window => !showsAll(window, whole));
  if (whole.length === 0 || windows.length === 0) return segs;
  const seen = safePolygonOp(() => clipping.intersection(whole, ...windows));
  const curves = new SourceCurves(
    [segs, ...clips.flat()].map(outline => ({ segs: outline, closed: true })),
    TOLERANCE,
  );
  return ringPoints(seen).flatMap(ring => curves.restore(ring, true));
}
