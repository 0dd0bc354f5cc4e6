import clipping, { type MultiPolygon } from 'polygon-clipping';
import { after, distinct, inwards, offsetRing } from '../../core/geometry/offset-ring.ts';
import { segmentIntersection, signedArea } from '../../core/geometry/polyline.ts';
import { pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { offsetPath } from './offset-path.ts';
import { ringPoints, safePolygonOp, toRing } from './outline.ts';
import { closedRings } from './result-shape.ts';
import type { SourceCurves } from './source-curves.ts';

type Ring = readonly Point[];

/**
 * The outlines at a distance inside polygons, or outside when it is negative. Where moved sides meet others there are
 * fewer of them, or none; elsewhere they keep the curves that the polygons were made of.
 */
export function parallelOutlines(polygons: MultiPolygon, distance: number, curves: SourceCurves): Segments {
  const rings = polygons.flatMap(polygon =>
    polygon.map((points, i) => {
      const ring = distinct(points.map(([x, y]) => ({ x, y })));
      // A hole grows where the outline shrinks.
      const by = i === 0 ? distance : -distance;
      return { ring, by, moved: offsetRing(ring, by) };
    }),
  );
  const moved = rings.map(ring => ring.moved);
  if (!rings.some(hasTurnedSide) && !doSidesMeet(moved)) return rings.flatMap(ring => movedPath(ring, curves));
  const operation = distance > 0 ? 'difference' : 'union';
  return closedRings(ringPoints(safePolygonOp(() => clipping[operation](polygons, ...rings.flatMap(passedBy)))));
}

function movedPath({ ring, by, moved }: MovedRing, curves: SourceCurves): Segments {
  const path = curves.restore(ring, true);
  const isCurved = path.some(([kind]) => kind === 2);
  return (isCurved && offsetPath(path, signedArea(ring) > 0 ? by : -by)) || closedRings([moved]);
}

interface MovedRing {
  ring: Ring;
  by: number;
  moved: Ring;
}

/** Whether a side moves to where it would have less than no length. */
const hasTurnedSide = ({ ring, moved }: MovedRing): boolean =>
  ring.some((p, i) => {
    const [next, from, to] = [after(ring, i), moved[i]!, after(moved, i)];
    return (next.x - p.x) * (to.x - from.x) + (next.y - p.y) * (to.y - from.y) <= 0;
  });

/** What the sides pass over as they move, and the corners between those that move apart. */
function passedBy({ ring, by, moved }: MovedRing): MultiPolygon[] {
  const sides = inwards(ring);
  return ring.flatMap((p, i) => {
    const next = after(ring, i);
    const shifted = (q: Point, { x, y }: Point): Point => ({ x: q.x + by * x, y: q.y + by * y });
    const [last, side] = [sides.at(i - 1)!, sides[i]!];
    const strip = [p, next, shifted(next, side), shifted(p, side)];
    const movesApart = by * (last.x * (next.x - p.x) + last.y * (next.y - p.y)) < 0;
    const corner = [p, shifted(p, last), moved[i]!, shifted(p, side)];
    return (movesApart ? [strip, corner] : [strip]).map(points => [[toRing(points)]]);
  });
}

/** Whether sides meet that are not neighbours in a ring. */
function doSidesMeet(rings: readonly Ring[]): boolean {
  const sides = rings.flatMap(ring =>
    ring.map((a, i) => {
      const b = after(ring, i);
      return { a, b, ring, i, box: pointsBounds([a, b]) };
    }),
  );
  return sides.some(({ a, b, ring, i, box }, at) => {
    for (let k = at + 1; k < sides.length; k++) {
      const other = sides[k]!;
      if (!rectsIntersect(box, other.box, 1e-9)) continue;
      const apart = other.i - i;
      if (other.ring === ring && (apart === 1 || apart === ring.length - 1)) continue;
      if (segmentIntersection(a, b, other.a, other.b)) return true;
    }
    return false;
  });
}
