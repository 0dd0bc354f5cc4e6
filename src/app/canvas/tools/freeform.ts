import { distanceToSegment, polylineToSegs } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import type { Drag } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { overlay } from '../gesture/feedback.ts';
import { placeLine, SHORTEST } from './new-line.ts';
import { pathBox, placePath } from './new-path.ts';
import { JOIN_REACH } from './polyline.ts';
import { strokeCurve } from './stroke-curve.ts';

/** Canvas pixels by which a drawn stroke may be smoothed. */
const TOLERANCE = { pencil: 3, freeform: 1.5 };

/** The points without those that lie within the tolerance of the line through the others. */
export function simplifyPolyline(points: readonly Point[], tolerance: number): Point[] {
  if (points.length < 3) return [...points];
  const first = points[0]!;
  const last = points.at(-1)!;
  let farthest = 0;
  let distance = tolerance;
  for (let i = 1; i < points.length - 1; i++) {
    const d = distanceToSegment(points[i]!, first, last);
    if (d <= distance) continue;
    farthest = i;
    distance = d;
  }
  if (farthest === 0) return [first, last];
  return [
    ...simplifyPolyline(points.slice(0, farthest + 1), tolerance).slice(0, -1),
    ...simplifyPolyline(points.slice(farthest), tolerance),
  ];
}

/** Makes a shape of a stroke drawn by hand: of straight lines with the pencil, else a curve. */
function addFreeform(drawn: readonly Point[], isPencil: boolean): void {
  if (drawn.length < 2) return;
  const tolerance = (isPencil ? TOLERANCE.pencil : TOLERANCE.freeform) / ppi();
  const points = simplifyPolyline(drawn, tolerance);
  const isClosed = points.length > 3 && pointDistance(points[0]!, points.at(-1)!) <= JOIN_REACH / ppi();
  if (isClosed) points[points.length - 1] = points[0]!;
  if (points.length === 2) {
    if (pointDistance(points[0]!, points[1]!) < SHORTEST) return;
    store.exec('Line', (doc, page) => [placeLine(doc, page, 'Line', points[0]!, points[1]!).id]);
    return;
  }
  const { box, inBox } = pathBox(points);
  const segs = isPencil ? polylineToSegs(points.map(inBox)) : strokeCurve(points, drawn, tolerance, inBox);
  if (isClosed) segs.push([3]);
  store.exec(isPencil ? 'Pencil' : 'Freeform', (doc, page) => [placePath(doc, page, 'Freeform', box, segs)]);
}

/** Follows the pointer with the pencil or the freeform tool. */
export class FreeformDrag implements Drag {
  readonly kind = 'draw';
  private readonly pts: Point[];

  constructor(
    start: Point,
    private readonly isPencil: boolean,
  ) {
    this.pts = [start];
  }

  move(q: Point): void {
    this.pts.push(q);
    overlay.rubber = { kind: 'poly', pts: this.pts };
  }

  drop(): void {
    addFreeform(this.pts, this.isPencil);
  }
}
