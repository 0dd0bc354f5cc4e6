import { flattenPath, pathBounds } from '../../core/geometry/path.ts';
import { distanceToPolyline, segmentIntersection } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Rect } from '../../core/types/index.ts';
import { topSel } from '../../ui/selection.ts';
import { worldPaths } from './outline.ts';
import { inBounds, opResultShape, replaceInRoot } from './result-shape.ts';
import { SourceCurves } from './source-curves.ts';
import { tellNeeds } from './tell-needs.ts';

/** Pieces smaller than this in both directions are left out, in inches. */
const SMALLEST = 0.0001;

/** Inches by which a cut may miss the place where curves cross. */
const TOLERANCE = 0.0005;

/** Cuts the selected outlines and lines wherever they cross each other. */
export function trimShapes(): void {
  const { doc, docPage } = store;
  const sources = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const paths = worldPaths(doc, docPage, shape);
    // A fill and the line around it are often drawn apart.
    const drawn = paths.filter(({ isLine }) => isLine);
    const outlines = drawn.length > 0 ? drawn : paths;
    const lines = outlines
      .flatMap(({ segs }) => flattenPath(segs, TOLERANCE))
      .map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts))
      .filter(points => points.length > 1);
    return lines.length > 0 ? { shape, outlines, lines } : [];
  });
  const curves = new SourceCurves(
    sources.flatMap(({ outlines }) => outlines),
    TOLERANCE,
  );
  const pieces = cutAtCrossings(sources.flatMap(({ lines }) => lines)).flatMap(points => {
    const path = curves.restore(points, false);
    const bounds = pathBounds(path)!;
    return bounds.w >= SMALLEST || bounds.h >= SMALLEST ? { segs: inBounds(path, bounds), bounds } : [];
  });
  if (pieces.length === 0) {
    tellNeeds('Trim', 'a shape');
    return;
  }
  store.exec('Trim', (draft, page) => {
    const made = pieces.map(({ segs, bounds }) => {
      const paths = [{ segs, fill: false, stroke: true }];
      const shape = opResultShape(draft, page, paths, bounds, sources[0]!.shape, 'Sheet');
      delete shape.text;
      return shape.id;
    }) as [string, ...string[]];
    replaceInRoot(
      draft,
      page,
      sources.map(({ shape }) => shape.id),
      made,
    );
    return made;
  });
}

interface Leg {
  a: Point;
  b: Point;
  box: Rect;
}

const legsOf = (points: readonly Point[]): Leg[] =>
  points.slice(1).map((b, i) => ({ a: points[i]!, b, box: pointsBounds([points[i]!, b]) }));

/** Crossings nearer to the end of a leg, in parts of it, are at its end. */
const AT_END = 0.000001;

/** The polylines in pieces; each piece ends where the next one begins. None is cut by itself. */
function cutAtCrossings(lines: readonly Point[][]): Point[][] {
  const all = lines.map(points => ({ points, legs: legsOf(points), box: pointsBounds(points) }));
  return all.flatMap(line => {
    const others = all.filter(other => other !== line && rectsIntersect(line.box, other.box, 1e-9));
    const cuts = others.flatMap(other =>
      crossings(line.legs, other).filter(cut => !Number.isInteger(cut) || !runsAlong(line.points, cut, other.points)),
    );
    return split(
      line.points,
      [...new Set(cuts)].sort((p, q) => p - q),
    );
  });
}

/** Where a polyline meets another: the whole part is the leg, the rest the parameter on it. */
const crossings = (legs: readonly Leg[], other: { legs: readonly Leg[]; box: Rect }): number[] =>
  legs.flatMap(({ a, b, box }, i) => {
    if (!rectsIntersect(box, other.box, 1e-9)) return [];
    return other.legs.flatMap(leg => {
      const t = rectsIntersect(box, leg.box, 1e-9) ? segmentIntersection(a, b, leg.a, leg.b)?.t : undefined;
      if (t === undefined) return [];
      return t < AT_END ? i : t > 1 - AT_END ? i + 1 : i + t;
    });
  });

/** Whether the other polyline takes the same way on both sides of a corner: then they don't part there. */
const runsAlong = (points: readonly Point[], corner: number, other: readonly Point[]): boolean =>
  [points[corner - 1], points[corner + 1]].every(
    next => next && distanceToPolyline(lerpPoint(points[corner]!, next, 0.001), other) < 1e-8,
  );

function split(points: readonly Point[], cuts: readonly number[]): Point[][] {
  const pieces: Point[][] = [];
  let piece = [points[0]!];
  let next = 1;
  for (const cut of cuts) {
    if (cut <= 0 || cut >= points.length - 1) continue;
    while (next <= cut) piece.push(points[next++]!);
    const leg = Math.floor(cut);
    const at = lerpPoint(points[leg]!, points[leg + 1]!, cut - leg);
    if (cut > leg) piece.push(at);
    pieces.push(piece);
    piece = [at];
  }
  pieces.push([...piece, ...points.slice(next)]);
  return pieces;
}
