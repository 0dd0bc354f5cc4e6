import type { Point, Rect, Segments } from '../types/index.ts';
import { flattenPath } from './path.ts';
import { distanceToPolyline, pointInPolygon, segmentIntersection, signedArea } from './polyline.ts';
import { lerpPoint, pointsBounds, rectsIntersect } from './rect.ts';

/** A line, or the outline of an area with its first point again at its end. */
interface Outline {
  pts: readonly Point[];
  box: Rect;
  isArea: boolean;
}

const known = new WeakMap<Segments, readonly Outline[]>();

function outlinesOf(segs: Segments): readonly Outline[] {
  let found = known.get(segs);
  if (!found) {
    found = flattenPath(segs).map(({ pts, closed }) => ({
      pts: closed ? [...pts, pts[0]!] : pts,
      box: pointsBounds(pts),
      isArea: Math.abs(signedArea(pts)) > 1e-9,
    }));
    known.set(segs, found);
  }
  return found;
}

/**
 * How a filled path lies among those that were drawn before it: `over` lines or edges that it hides, wholly `within`
 * another area, or `beside` them all.
 */
export function placeAmong(
  path: Segments,
  below: readonly { segs: Segments; fill: boolean }[],
): 'over' | 'within' | 'beside' {
  const areas = outlinesOf(path).filter(({ isArea }) => isArea);
  let isWithin = false;
  for (const { segs, fill } of below) {
    const near = outlinesOf(segs).filter(({ box }) => areas.some(area => rectsIntersect(area.box, box)));
    if (near.some(line => areas.some(area => enters(line, area)))) return 'over';
    isWithin ||= fill && areas.length > 0 && isInside(areas[0]!, near);
  }
  return isWithin ? 'within' : 'beside';
}

/** Whether part of a line lies in an area, and not only along its edge. */
function enters(line: Outline, { pts: ring, box }: Outline): boolean {
  if (!rectsIntersect(line.box, box)) return false;
  const edge = 0.01 * Math.min(box.w, box.h);
  for (let i = 1; i < line.pts.length; i++) {
    const [a, b] = [line.pts[i - 1]!, line.pts[i]!];
    if (!rectsIntersect(pointsBounds([a, b]), box)) continue;
    const cuts = [0, 1];
    for (let k = 1; k < ring.length; k++) {
      const cut = segmentIntersection(a, b, ring[k - 1]!, ring[k]!);
      if (cut) cuts.push(cut.t);
    }
    cuts.sort((s, t) => s - t);
    for (let k = 1; k < cuts.length; k++) {
      const middle = lerpPoint(a, b, (cuts[k - 1]! + cuts[k]!) / 2);
      if (pointInPolygon(ring, middle) && distanceToPolyline(middle, ring) > edge) return true;
    }
  }
  return false;
}

/** Whether an area that no line enters lies in the one that they bound. */
function isInside({ pts, box }: Outline, lines: readonly Outline[]): boolean {
  const middle = { x: box.x + box.w / 2, y: box.y + box.h / 2 };
  const inside = pts.filter(corner => {
    const p = lerpPoint(corner, middle, 0.02);
    return lines.filter(line => line.isArea && pointInPolygon(line.pts, p)).length % 2 === 1;
  });
  return inside.length > pts.length / 2;
}
