import { TOLERANCE } from '../../canvas/boolean/outline.ts';
import { SourceCurves } from '../../canvas/boolean/source-curves.ts';
import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { segmentIntersection } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { type Clip, type ClipWindow, edgesNear, edgesOf, isSeen, windowsAcross } from './clip-window.ts';

const isSame = (p: Point, q: Point): boolean => pointDistance(p, q) < 1e-9;

/** Where a straight way crosses edges, from its start at 0 to its end at 1. */
function crossings(a: Point, b: Point, edges: ReturnType<typeof edgesOf>): number[] {
  const found = edges.flatMap(([from, to]) => segmentIntersection(a, b, from, to)?.t ?? []);
  return [0, ...found, 1].sort((t, u) => t - u).filter((t, i, all) => i === 0 || t - all[i - 1]! > 1e-9);
}

/** The pieces of a polyline that are seen through all windows. */
function seenPieces(line: readonly Point[], windows: readonly ClipWindow[]): Point[][] {
  const edges = windows.flatMap(window => edgesNear(window, pointsBounds(line)));
  const pieces: Point[][] = [];
  let goesOn = false;
  for (const [a, b] of edgesOf(line)) {
    const cuts = crossings(a, b, edges);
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
  const place = pathBounds(segs);
  const windows = place ? windowsAcross(clips, place) : [];
  if (!windows) return [];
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
