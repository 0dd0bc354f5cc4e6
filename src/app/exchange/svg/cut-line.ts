import { ringPoints, TOLERANCE } from '../../canvas/boolean/outline.ts';
import { SourceCurves } from '../../canvas/boolean/source-curves.ts';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { distanceToPolyline, pointInPolygon, segmentIntersection } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { type Clip, isFrameRound, windowOf } from './cut-outline.ts';

/** The rings round a window and its holes, each back at its first point. */
type Window = readonly Point[][];

/** A line on the very edge of a window is seen. */
const EDGE = 1e-4;

const isSeen = (p: Point, window: Window): boolean =>
  window.filter(ring => pointInPolygon(ring, p)).length % 2 === 1 ||
  window.some(ring => distanceToPolyline(p, ring) < EDGE);

const isSame = (p: Point, q: Point): boolean => pointDistance(p, q) < 1e-9;

/** Where a straight way crosses the edges of windows, from its start at 0 to its end at 1. */
function crossings(a: Point, b: Point, windows: readonly Window[]): number[] {
  const found = windows
    .flat()
    .flatMap(ring => ring.slice(1).flatMap((end, i) => segmentIntersection(a, b, ring[i]!, end)?.t ?? []));
  return [0, ...found, 1].sort((t, u) => t - u).filter((t, i, all) => i === 0 || t - all[i - 1]! > 1e-9);
}

/** The pieces of a polyline that are seen through all windows. */
function seenPieces(line: readonly Point[], windows: readonly Window[]): Point[][] {
  const pieces: Point[][] = [];
  let goesOn = false;
  for (const [i, b] of line.slice(1).entries()) {
    const a = line[i]!;
    const cuts = crossings(a, b, windows);
    for (const [k, to] of cuts.slice(1).entries()) {
      const from = cuts[k]!;
      const middle = lerpPoint(a, b, (from + to) / 2);
      const shows = windows.every(window => isSeen(middle, window));
      if (shows && !goesOn) pieces.push([lerpPoint(a, b, from)]);
      // It only touches an edge there.
      else if (shows && k > 0) pieces.at(-1)!.pop();
      if (shows) pieces.at(-1)!.push(lerpPoint(a, b, to));
      goesOn = shows;
    }
  }
  return pieces;
}

/** What is left of a line behind some clips, all in page inches; the line itself where they hide nothing of it. */
export function cutLine(segs: Segments, clips: readonly Clip[]): Segments {
  const bounds = pathBounds(segs);
  const windows = clips
    .map(windowOf)
    .filter(window => !isFrameRound(window, bounds))
    .map(window => ringPoints(window).map(ring => [...ring, ring[0]!]));
  if (windows.length === 0) return segs;
  const curves = new SourceCurves([{ segs, closed: false }], TOLERANCE);
  let isWhole = true;
  const seen = flattenPath(segs, TOLERANCE).flatMap(({ pts, closed }) => {
    const line = closed ? [...pts, pts[0]!] : pts;
    const pieces = seenPieces(line, windows);
    const [first, last] = [pieces[0], pieces.at(-1)];
    const hasBothEnds = first && last && isSame(first[0]!, line[0]!) && isSame(last.at(-1)!, line.at(-1)!);
    if (hasBothEnds && first === last) return curves.restore(pts, closed);
    isWhole = false;
    if (closed && hasBothEnds) pieces[0] = [...pieces.pop()!, ...first.slice(1)];
    return pieces.flatMap(points => curves.restore(points, false));
  });
  return isWhole ? segs : seen;
}
