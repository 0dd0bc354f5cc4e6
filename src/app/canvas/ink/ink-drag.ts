/*
 * Turns pointer drags into ink or into erasures. An ink drag gathers page points and shows them in
 * the overlay; the page gets a stroke at the drop or click. An eraser drag lists the strokes it
 * may take when it starts, shows their removal as a preview while it moves, and commits that at
 * the end as one step.
 */
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, pointInRect, pointsBounds } from '../../core/geometry/rect.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Drag } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Rect } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { overlay } from '../gesture/feedback.ts';
import { addInkStroke, inkPoints, topInk } from './stroke.ts';

/** The side of a dot, in inches. */
const DOT = 0.005;

/** Follows the pen. */
export class InkDrag implements Drag {
  readonly kind = 'draw';
  private readonly pts: Point[];

  constructor(start: Point) {
    this.pts = [start];
    this.show();
  }

  move(q: Point): void {
    this.pts.push(q);
    this.show();
  }

  /**
   * Needed after each move, since `dragMove` clears the overlay before it calls `move`.
   */
  private show(): void {
    overlay.rubber = { kind: 'ink', pts: this.pts };
  }

  drop(): void {
    addInkStroke(this.pts);
  }

  click(): void {
    const { x, y } = this.pts[0]!;
    // A click has a single point; a second one close by gives the stroke a length.
    addInkStroke([
      { x, y },
      { x: x + DOT, y: y + DOT },
    ]);
  }
}

/** Canvas pixels within which the eraser takes a stroke. */
const ERASER = 6;

interface Target {
  id: string;
  points: Point[];
  bounds: Rect;
  /** Inches from the middle of the stroke. */
  reach: number;
}

/** Removes the strokes that the pointer passes, each as a whole. */
export class EraseDrag implements Drag {
  readonly kind = 'erase';
  private readonly erased: string[] = [];
  private left: Target[];
  private last: Point;

  constructor(start: Point) {
    const page = store.docPage;
    this.left = topInk(page).flatMap(stroke => {
      // Protected strokes and those on locked layers never become targets, so the eraser passes
      // over them.
      if (stroke.prot?.delete || isOnLockedLayer(page, stroke)) return [];
      const points = inkPoints(page, stroke);
      // Pixels become inches at the current zoom, so the eraser feels equally wide at any. Half
      // the line's weight is added, in points: 1.5 / 144 is about 0.01 inches.
      const reach = ERASER / ppi() + (stroke.style?.line?.weight ?? 1) / 144;
      return { id: stroke.id, points, bounds: pointsBounds(points), reach };
    });
    this.last = start;
    // The press itself erases, which is why a click has nothing left to do but commit.
    this.eraseAt([start]);
  }

  /** A quick pointer reports few places: between them the eraser passes too. */
  move(q: Point): void {
    // A move of 20 pixels gives ceil(20 / 6) = 4 places, 5 pixels apart. Without `|| 1` a move of
    // no length would give none.
    const steps = Math.ceil((pointDistance(this.last, q) * ppi()) / ERASER) || 1;
    this.eraseAt(Array.from({ length: steps }, (_, i) => lerpPoint(this.last, q, (i + 1) / steps)));
    this.last = q;
  }

  private eraseAt(places: readonly Point[]): void {
    // The bounds, widened by the reach, rule out far strokes before the distance to each side is
    // measured.
    const isHit = ({ points, bounds, reach }: Target) =>
      places.some(p => pointInRect(bounds, p, reach) && distanceToPolyline(p, points) < reach);
    const hit = this.left.filter(isHit);
    if (hit.length === 0) return;
    // A stroke that was hit is no target any more, so its id enters `erased` just once.
    this.left = this.left.filter(target => !hit.includes(target));
    this.erased.push(...hit.map(({ id }) => id));
    store.preview((_doc, page) => deleteShapes(page, this.erased, { connectors: false }));
  }

  drop(): void {
    // Erased strokes must leave the selection, which would otherwise name shapes that are gone.
    const left = store.sel.filter(id => !this.erased.includes(id));
    if (this.erased.length > 0) store.commitPreview('Erase Ink', left);
  }

  click(): void {
    this.drop();
  }
}
