/*
 * Turns the boundary of a hatch into plain lists of points, and the name of its pattern into the
 * number of a fill. The loop, polyline, edge and spline readers share one cursor that only moves
 * forward, so they must ask for codes in the order in which the file has them. Curves become
 * chords before a loop is kept. Later steps work on finished loops: one turns them round in place,
 * by how deep they are nested. The spline check takes plain arrays and no cursor, so that it can
 * serve other callers, too.
 */
import { apply } from '../../core/geometry/matrix.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon, signedArea } from '../../core/geometry/polyline.ts';
import { pointInRect, pointsBounds } from '../../core/geometry/rect.ts';
import type { Matrix, Point } from '../../core/types/index.ts';
import { arcSweepOfDegrees, bulgeSegs, circleMatrix, ellipseMatrix, nurbsPoints, type Vertex } from './curves.ts';
import { type DxfObject, numberOr0 } from './groups.ts';

/** Chords in a full turn. */
const CHORDS = 72;

/** Reads the groups of a hatch one after the other. */
class Boundary {
  /**
   * Index of the next unread group. Whatever the cursor has passed can't be read again.
   */
  private at: number;

  /**
   * Starting at the count of loops keeps earlier groups with the same codes, such as a 10, from
   * being taken for the boundary's.
   */
  constructor(private readonly hatch: DxfObject) {
    this.at = hatch.find(91);
  }

  /** The next value of a code. Throws when the boundary ends before it. */
  num(code: number): number {
    // Groups with other codes are passed over for good: asking for 10 too early would lose a 72
    // that stands before it.
    const { groups, to } = this.hatch;
    for (; this.at < to; this.at++) {
      const found = groups.codes[this.at];
      // The cursor ends up behind the group found, so asking for the same code again gives the
      // next value.
      if (found === code) return numberOr0(groups, this.at++);
      // The style follows the boundary.
      if (found === 75) break;
    }
    throw new Error('The boundary of a hatch is damaged.');
  }

  point(code: number): Point {
    // The x has to be read first, since the y follows it with a code higher by 10: 11 and 21.
    const x = this.num(code);
    return { x, y: this.num(code + 10) };
  }

  /**
   * Looks at one exact place without searching or moving. That is how optional groups are told
   * from groups of the same code further on.
   */
  isNext(code: number, ahead = 0): boolean {
    return this.at + ahead < this.hatch.to && this.hatch.groups.codes[this.at + ahead] === code;
  }
}

/** The outlines of a hatch, curves as chords. Throws when they are damaged. */
export function readHatchLoops(hatch: DxfObject): Point[][] {
  if (!hatch.has(91)) return [];
  const boundary = new Boundary(hatch);
  const loops: Point[][] = [];
  for (let left = boundary.num(91); left > 0; left--) {
    // Bit 2 of the flags decides: 7 & 2 is 2, a polyline, while 5 & 2 is 0, a list of edges.
    const isPolyline = boundary.num(92) & 2;
    const loop = isPolyline ? readPolyline(boundary) : readEdges(boundary);
    // Stops at the first group that isn't a 330, so a count that is too high takes nothing from
    // the next loop.
    if (boundary.isNext(97)) for (let n = boundary.num(97); n > 0 && boundary.isNext(330); n--) boundary.num(330);
    // Two points enclose nothing. The groups of such a loop have been read all the same, so the
    // next one starts at the right place.
    if (loop.length > 2) loops.push(loop);
  }
  return loops;
}

function readPolyline(boundary: Boundary): Point[] {
  const hasBulges = boundary.num(72) !== 0;
  const closed = boundary.num(73) !== 0;
  const vertices: Vertex[] = [];
  for (let left = boundary.num(93); left > 0; left--) {
    const { x, y } = boundary.point(10);
    // A vertex may lack its bulge, which then counts as 0, a straight side.
    vertices.push({ x, y, b: hasBulges && boundary.isNext(42) ? boundary.num(42) : 0 });
  }
  // Two vertices are enough here, because two arcs between them can enclose an area.
  return vertices.length > 1 ? flattenBulgeLoop(vertices, closed) : [];
}

function flattenBulgeLoop(vertices: readonly Vertex[], closed: boolean): Point[] {
  if (vertices.every(({ b }) => !b)) return vertices.map(({ x, y }) => ({ x, y }));
  const { w, h } = pointsBounds(vertices);
  // The tolerance is a thousandth of the longer side: 0.2 for vertices that span 200 by 50. The
  // lower limit keeps it above 0 when they all coincide.
  return flattenPath(bulgeSegs(vertices, closed), 0.001 * Math.max(w, h, 1e-6)).flatMap(({ pts }) => pts);
}

function readEdges(boundary: Boundary): Point[] {
  const loop: Point[] = [];
  const add = (points: readonly Point[]) => {
    // Spreading a very long list into one push could exceed the limit on arguments.
    for (const p of points) loop.push(p);
  };
  for (let left = boundary.num(93); left > 0; left--) {
    // An edge of an unknown kind adds no points, and the next search passes over its groups.
    const kind = boundary.num(72);
    if (kind === 1) {
      const start = boundary.point(10);
      const last = loop.at(-1);
      // A line mostly starts where the edge before it ended; that point isn't added twice.
      if (!last || Math.hypot(start.x - last.x, start.y - last.y) > 1e-9) loop.push(start);
      loop.push(boundary.point(11));
    } else if (kind === 2) {
      const center = boundary.point(10);
      const radius = boundary.num(40);
      const [start, end] = [boundary.num(50), boundary.num(51)];
      const sweep = arcSweepOfDegrees(start, end);
      add(arcPoints(circleMatrix(center, radius), (start * Math.PI) / 180, sweep, boundary.num(73) !== 0));
    } else if (kind === 3) {
      const center = boundary.point(10);
      const axis = boundary.point(11);
      // The matrix takes the unit circle to the ellipse, so the angles below are those on the unit
      // circle, not on the ellipse itself.
      const M = ellipseMatrix(center, axis, boundary.num(40));
      const [start, end] = [boundary.num(50), boundary.num(51)];
      const sweep = arcSweepOfDegrees(start, end);
      add(arcPoints(M, (start * Math.PI) / 180, sweep, boundary.num(73) !== 0));
    } else if (kind === 4) add(readSpline(boundary));
  }
  return loop;
}

/** Clockwise arcs count their angles clockwise, too. */
function arcPoints(M: Matrix, start: number, sweep: number, isCounterClockwise: boolean): Point[] {
  // A quarter turn gets 18 chords; even the smallest sweep gets 2.
  const steps = Math.max(2, Math.ceil((sweep / (2 * Math.PI)) * CHORDS));
  const sign = isCounterClockwise ? 1 : -1;
  return Array.from({ length: steps + 1 }, (_, i) => {
    // A clockwise arc from 90 with a sweep of 90 degrees runs from -90 to -180.
    const angle = sign * (start + (sweep * i) / steps);
    return apply(M, { x: Math.cos(angle), y: Math.sin(angle) });
  });
}

function readSpline(boundary: Boundary): Point[] {
  const degree = boundary.num(94);
  const isRational = boundary.num(73) !== 0;
  boundary.num(74);
  const [knotCount, controlCount] = [boundary.num(95), boundary.num(96)];
  const knots: number[] = [];
  const controls: Point[] = [];
  const weights: number[] = [];
  for (let left = knotCount; left > 0; left--) knots.push(boundary.num(40));
  for (let left = controlCount; left > 0; left--) {
    controls.push(boundary.point(10));
    // If only some points have a weight, the lengths differ and splinePoints drops all weights.
    if (isRational && boundary.isNext(42)) weights.push(boundary.num(42));
  }
  // A count of 97 belongs to the spline when points follow that it was fitted to.
  if (boundary.isNext(97) && boundary.isNext(11, 1)) {
    // The fitted points and tangents are read only to move the cursor past them. A 97 without an
    // 11 behind it is left for readHatchLoops.
    for (let left = boundary.num(97); left > 0; left--) boundary.point(11);
    for (const tangent of [12, 13]) if (boundary.isNext(tangent)) boundary.point(tangent);
  }
  return splinePoints(degree, knots, controls, weights, Math.max(16, 8 * controls.length)) ?? controls;
}

/** The work grows with the square of the degree. */
const MOST_DEGREE = 25;

/** Points along a spline; nothing when its numbers don't go together. */
export function splinePoints(
  degree: number,
  knots: readonly number[],
  controls: readonly Point[],
  weights: readonly number[],
  steps: number,
): Point[] | undefined {
  const count = controls.length;
  // A cubic with 4 control points needs 4 + 3 + 1 = 8 knots. The negated range turns away NaN as
  // well.
  if (!(degree >= 1 && degree <= MOST_DEGREE) || count <= degree || knots.length !== count + degree + 1)
    return undefined;
  return nurbsPoints(degree, knots, controls, weights.length === count ? weights : undefined, steps);
}

/** Turns outlines round so that outer ones run counter-clockwise and holes clockwise. */
export function orientHatchLoops(loops: readonly Point[][]): void {
  const bounds = loops.map(pointsBounds);
  for (const [i, loop] of loops.entries()) {
    // One point stands for the whole loop, which presumes that loops don't cross. Loops must not
    // be empty.
    const first = loop[0]!;
    const around = loops.filter(
      (other, k) => k !== i && pointInRect(bounds[k]!, first) && pointInPolygon(other, first),
    );
    // Far from the origin the products of coordinates would be larger than the area.
    const area = signedArea(loop.map(({ x, y }) => ({ x: x - first.x, y: y - first.y })));
    // With 0 or 2 loops around it a loop is an outer one and needs a positive area; with 1 it is a
    // hole.
    if (area > 0 !== (around.length % 2 === 0)) loop.reverse();
  }
}

const [HORIZONTAL, RISING, VERTICAL, FALLING] = [6, 2, 7, 5];

/** The fill pattern that looks most like a hatch pattern at an angle in degrees. */
export function hatchPattern(name: string, angle: number): number {
  const upper = name.toUpperCase();
  if (/^(?:ANSI37|CROSS)$|HONEY|HEX|STARS|TRIANG|ESCHER/.test(upper)) return 4;
  if (/^(?:NET|GRID|SQUARE|ANGLE)$/.test(upper)) return 3;
  if (/^(?:LINE|AR-RSHKE|AR-PARQ1)$/.test(upper)) return linesAt(angle);
  if (/^(?:DOTS|DOLMIT|AR-SAND|GRASS)$/.test(upper)) return 8;
  if (/CONC|GRAVEL|EARTH|SACNCR/.test(upper)) return 17;
  if (/BRICK|AR-B8|BRSTD|BRASS/.test(upper)) return 24;
  // Other names count as lines that already slope at angle 0: 0 gives RISING and 45 gives
  // VERTICAL.
  return linesAt(angle + 45);
}

function linesAt(angle: number): number {
  // The second remainder lifts negative angles: -30 becomes 150, which is FALLING.
  const degrees = ((angle % 180) + 180) % 180;
  if (degrees < 22.5 || degrees >= 157.5) return HORIZONTAL;
  if (degrees < 67.5) return RISING;
  return degrees < 112.5 ? VERTICAL : FALLING;
}
