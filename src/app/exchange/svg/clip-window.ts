import type { MultiPolygon } from 'polygon-clipping';
import { coveredPolygons, polygonsBounds, ringPoints } from '../../canvas/boolean/outline.ts';
import { distanceToPolyline, pointInPolygon } from '../../core/geometry/polyline.ts';
import { centerOf, inflateRect, pointsBounds, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import type { Point, Rect, Segments } from '../../core/types/index.ts';

/** The outlines that together leave a part of a drawing to be seen. */
export type Clip = readonly Segments[];

/** What can be seen through a clip. */
export interface ClipWindow {
  area: MultiPolygon;
  /** Round the area and its holes, each back at its first point. */
  rings: readonly Point[][];
}

const windows = new WeakMap<Clip, ClipWindow>();

/** Kept, since a clip often lies round thousands of outlines. */
function windowOf(clip: Clip): ClipWindow {
  let window = windows.get(clip);
  if (!window) {
    const area = coveredPolygons(clip.map(segs => ({ segs, closed: true })));
    window = { area, rings: ringPoints(area).map(ring => [...ring, ring[0]!]) };
    windows.set(clip, window);
  }
  return window;
}

/** What lies on the very edge of a window is seen. */
const EDGE = 1e-4;

export const isSeen = (p: Point, { rings }: ClipWindow): boolean =>
  rings.filter(ring => pointInPolygon(ring, p)).length % 2 === 1 ||
  rings.some(ring => distanceToPolyline(p, ring) < EDGE);

type Edge = readonly [Point, Point];

export const edgesOf = (points: readonly Point[]): Edge[] => points.slice(1).map((end, i) => [points[i]!, end]);

export function edgesNear({ rings }: ClipWindow, place: Rect): Edge[] {
  const around = inflateRect(place, EDGE);
  return rings.flatMap(edgesOf).filter(edge => rectsIntersect(pointsBounds(edge), around));
}

/** Whether a window is an upright rectangle round a place. Most are, and frame the whole drawing. */
function isFrameRound({ area }: ClipWindow, place: Rect): boolean {
  const frame = polygonsBounds(area);
  if (!frame || !rectInside(place, frame, 1e-6)) return false;
  const isEnd = (at: number, from: number, length: number) =>
    Math.min(Math.abs(at - from), Math.abs(at - from - length)) < 1e-6;
  return area.flat(2).every(([x, y]) => isEnd(x, frame.x, frame.w) && isEnd(y, frame.y, frame.h));
}

/** The windows that may hide a part of what is at a place; nothing when one hides it all. */
export function windowsAcross(clips: readonly Clip[], place: Rect): ClipWindow[] | undefined {
  const others = clips.map(windowOf).filter(window => !isFrameRound(window, place));
  const across = others.filter(window => edgesNear(window, place).length > 0);
  const hidesAll = others.some(window => !across.includes(window) && !isSeen(centerOf(place), window));
  return hidesAll ? undefined : across;
}
