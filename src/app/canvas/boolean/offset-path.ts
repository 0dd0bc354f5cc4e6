import { type Cubic, cubicPart } from '../../core/geometry/curves.ts';
import { LONGEST_MITER } from '../../core/geometry/offset-ring.ts';
import { pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Point, Segments } from '../../core/types/index.ts';

/** The cosine of the angle under which pieces go on as one. */
const SMOOTH = Math.cos(Math.PI / 180);
/** Inches by which a moved curve may miss its place. */
const TOLERANCE = 0.0002;

const vector = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });
const plus = (p: Point, by: number, v: Point): Point => ({ x: p.x + by * v.x, y: p.y + by * v.y });
const dot = (a: Point, b: Point): number => a.x * b.x + a.y * b.y;

/** Lines are curves whose control points lie at their ends. */
const isLine = ([a, c1, c2, b]: Cubic): boolean => c1 === a && c2 === b;
const directionOf = ([a, c1, c2, b]: Cubic, atEnd: boolean): Point => {
  const points = atEnd ? [b, c2, c1, a] : [a, c1, c2, b];
  const next = points.find(p => pointDistance(p, points[0]!) > 1e-9) ?? points[0]!;
  return unitVector(atEnd ? vector(next, b) : vector(a, next));
};

/** Closed outlines in pieces, without those that have no length. */
function piecesOf(segs: Segments): Cubic[] {
  const pieces: Cubic[] = [];
  let at: Point = { x: 0, y: 0 };
  let start = at;
  for (const seg of segs) {
    const end = seg[0] === 3 ? start : seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] };
    if (seg[0] === 0) start = end;
    else if (seg[0] === 2) pieces.push([at, { x: seg[1], y: seg[2] }, { x: seg[3], y: seg[4] }, end]);
    else if (pointDistance(at, end) > 1e-9) pieces.push([at, at, end, end]);
    at = end;
  }
  return pieces;
}

/**
 * A closed path moved to its right by a distance, where its curves go over smoothly into what follows them; nothing for
 * others.
 */
export function offsetPath(segs: Segments, distance: number): Segments | null {
  const pieces = piecesOf(segs);
  const aside = ({ x, y }: Point): Point => ({ x: -y, y: x });
  const corners: Point[] = [];
  for (const [i, piece] of pieces.entries()) {
    const before = pieces.at(i - 1)!;
    const [a, b] = [aside(directionOf(before, true)), aside(directionOf(piece, false))];
    const isSmooth = dot(a, b) > SMOOTH;
    if (!isSmooth && !(isLine(before) && isLine(piece))) return null;
    const middle = unitVector({ x: a.x + b.x, y: a.y + b.y });
    corners.push(plus(piece[0], distance / Math.max(1 / LONGEST_MITER, dot(middle, a)), middle));
  }

  const moved: Segments = [[0, corners[0]!.x, corners[0]!.y]];
  const move = (piece: Cubic, from: Point, to: Point, depth = 0): void => {
    const [a, c1, c2, b] = piece;
    const scale = pointDistance(from, to) / (pointDistance(a, b) || 1);
    const p1 = plus(from, scale * pointDistance(a, c1), directionOf(piece, false));
    const p2 = plus(to, -scale * pointDistance(c2, b), directionOf(piece, true));
    const half = cubicPart(piece, 0, 0.5);
    const middle = plus(half[3], distance, aside(directionOf(half, true)));
    if (depth < 4 && pointDistance(cubicPart([from, p1, p2, to], 0, 0.5)[3], middle) > TOLERANCE) {
      move(half, from, middle, depth + 1);
      move(cubicPart(piece, 0.5, 1), middle, to, depth + 1);
    } else moved.push([2, p1.x, p1.y, p2.x, p2.y, to.x, to.y]);
  };
  for (const [i, piece] of pieces.entries()) {
    const [from, to] = [corners[i]!, corners[(i + 1) % corners.length]!];
    if (!isLine(piece)) move(piece, from, to);
    else if (i < pieces.length - 1) moved.push([1, to.x, to.y]);
  }
  moved.push([3]);
  return moved;
}
