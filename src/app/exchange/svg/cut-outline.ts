import clipping, { type MultiPolygon } from 'polygon-clipping';
import { coveredPolygons, polygonsBounds, ringPoints, safePolygonOp, TOLERANCE } from '../../canvas/boolean/outline.ts';
import { SourceCurves } from '../../canvas/boolean/source-curves.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import type { Rect, Segments } from '../../core/types/index.ts';

/** The outlines that together leave a part of a drawing to be seen. */
export type Clip = readonly Segments[];

/** What can be seen through a clip. */
export const windowOf = (outlines: Clip): MultiPolygon =>
  coveredPolygons(outlines.map(segs => ({ segs, closed: true })));

const isRound = (window: MultiPolygon, place: Rect | null): boolean => {
  const bounds = polygonsBounds(window);
  return bounds !== null && place !== null && rectInside(place, bounds, 1e-6);
};

function isUpright(window: MultiPolygon): boolean {
  const { x, y, w, h } = polygonsBounds(window)!;
  const isEnd = (at: number, from: number, length: number) =>
    Math.min(Math.abs(at - from), Math.abs(at - from - length)) < 1e-6;
  return window.flat(2).every(point => isEnd(point[0], x, w) && isEnd(point[1], y, h));
}

/** Whether a window is an upright rectangle round a place. Most are, and frame the whole drawing. */
export const isFrameRound = (window: MultiPolygon, place: Rect | null): boolean =>
  isRound(window, place) && isUpright(window);

const showsAll = (window: MultiPolygon, figure: MultiPolygon): boolean =>
  isRound(window, polygonsBounds(figure)) &&
  (isUpright(window) || safePolygonOp(() => clipping.difference(figure, window)).length === 0);

/** What is left of a filled outline behind some clips, all in page inches; the outline itself where they cut nothing off. */
export function cutOutline(segs: Segments, clips: readonly Clip[]): Segments {
  const whole = windowOf([segs]);
  const windows = clips.map(windowOf).filter(window => !showsAll(window, whole));
  if (whole.length === 0 || windows.length === 0) return segs;
  const seen = safePolygonOp(() => clipping.intersection(whole, ...windows));
  const curves = new SourceCurves(
    [segs, ...clips.flat()].map(outline => ({ segs: outline, closed: true })),
    TOLERANCE,
  );
  return ringPoints(seen).flatMap(ring => curves.restore(ring, true));
}
