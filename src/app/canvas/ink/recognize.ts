import { signedArea } from '../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import type { Point, Rect } from '../../core/types/index.ts';
import { simplifyPolyline } from '../tools/freeform.ts';

/** What a stroke looks like. */
export type Recognized =
  { kind: 'line'; a: Point; b: Point } | ({ kind: 'rect' | 'ellipse' } & Rect) | { kind: 'poly'; pts: Point[] };

/** Inches along the diagonal of the box below which a stroke is a dot. */
const SMALLEST = 0.05;

/*
 * Parts of that diagonal: how near the ends of a closed stroke are, and how far it may stray from a straight line and
 * from the corners of a closed figure.
 */
const CLOSED = 0.2;
const STRAIGHT = 0.05;
const CORNERS = 0.09;

/** A figure with straight sides has at least such a part of its area between its corners; a circle has two thirds. */
const ANGULAR = 0.85;

/** How far the corners of a rectangle may lie from its sides, in parts of its width and height. */
const SQUARE = 0.15;

/** The line or the closed figure that a stroke looks like; null for a scribble. */
export function recognizeStroke(points: readonly Point[]): Recognized | null {
  if (points.length < 2) return null;
  const box = pointsBounds(points);
  const diagonal = Math.hypot(box.w, box.h);
  if (diagonal < SMALLEST) return null;
  const isClosed = points.length >= 4 && pointDistance(points[0]!, points.at(-1)!) < CLOSED * diagonal;
  if (!isClosed) {
    const [a, b, more] = simplifyPolyline(points, STRAIGHT * diagonal);
    return more ? null : { kind: 'line', a: a!, b: b! };
  }

  const loop = points.slice(0, -1);
  const corners = simplifyLoop(loop, CORNERS * diagonal);
  /** How much of its box the figure fills: a rectangle all, an ellipse four fifths. */
  const filled = polygonArea(loop) / Math.max(box.w * box.h, 1e-9);
  if (corners.length === 3) return { kind: 'poly', pts: corners };
  if (corners.length === 4 && (filled > 0.72 || polygonArea(corners) > ANGULAR * polygonArea(loop))) {
    return isRectangle(corners, box) ? { kind: 'rect', ...box } : { kind: 'poly', pts: corners };
  }
  if (filled > 0.62 && filled < 0.92) return { kind: 'ellipse', ...box };
  return corners.length >= 5 && corners.length <= 8 ? { kind: 'poly', pts: corners } : null;
}

function isRectangle(corners: readonly Point[], { x, y, w, h }: Rect): boolean {
  const isAtSide = (at: number, size: number) => Math.min(Math.abs(at), Math.abs(at - size)) <= SQUARE * size;
  return corners.every(corner => isAtSide(corner.x - x, w) && isAtSide(corner.y - y, h));
}

/** A closed outline without the points that lie within the tolerance of the lines between the others. */
function simplifyLoop(points: readonly Point[], tolerance: number): Point[] {
  const first = points[0]!;
  const distances = points.map(p => pointDistance(first, p));
  const farthest = distances.indexOf(Math.max(...distances));
  const there = simplifyPolyline(points.slice(0, farthest + 1), tolerance);
  const back = simplifyPolyline([...points.slice(farthest), first], tolerance);
  return [...there, ...back.slice(1, -1)];
}

const polygonArea = (points: readonly Point[]): number => Math.abs(signedArea(points));
