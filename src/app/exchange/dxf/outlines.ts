/*
 * Maps the type of an entity to a function that turns its groups into a path, with a height, fill
 * or colour where it has them. Callers look the type up in one table, and similar types share a
 * function. Curves go through the helpers for arcs and splines, hatches through the loop readers,
 * whose winding is put right before segments are made of them.
 */
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { arcPath, arcSweep, arcSweepOfDegrees, catmullRomSegs, circleMatrix, cross } from './curves.ts';
import { type DxfObject, dxfPoints } from './groups.ts';
import { hatchPattern, orientHatchLoops, readHatchLoops, splinePoints } from './hatch.ts';
import type { DxfPath } from './model.ts';
import { trueColor } from './tables.ts';

/** The path that an entity draws. */
export interface Outline {
  segs: Segments;
  /** The entity lies in a plane of its own, at this height above it. */
  elevation?: number;
  fill?: DxfPath['fill'];
  /** In place of the entity's colour. */
  color?: string;
}

/** What entities of a kind draw; nothing when they are too small to be seen. Throws for damaged ones. */
export const OUTLINES: ReadonlyMap<string, (e: DxfObject) => Outline | undefined> = new Map([
  ['LINE', e => ({ segs: polylineToSegs([e.point(10), e.point(11)]) })],
  ['CIRCLE', e => round(e, 0, 2 * Math.PI)],
  ['ARC', e => round(e, (e.num(50) * Math.PI) / 180, arcSweepOfDegrees(e.num(50), e.num(51, 360)))],
  ['ELLIPSE', ellipse],
  ['SPLINE', spline],
  [
    'LEADER',
    e => {
      const points = dxfPoints(e, 10);
      return points.length > 1 ? { segs: polylineToSegs(points) } : undefined;
    },
  ],
  ['SOLID', solid],
  ['TRACE', solid],
  ['3DFACE', e => ({ segs: polylineToSegs(corners(e), true) })],
  ['HATCH', hatch],
]);

function round(e: DxfObject, start: number, sweep: number): Outline | undefined {
  const radius = e.num(40);
  // The negated test turns away NaN as well as 0 and negative radii.
  if (!(radius > 0)) return undefined;
  const segs = arcPath(circleMatrix(e.point(10), radius), start, sweep);
  // Only a circle is closed; an arc stays open even when it goes all the way round.
  if (e.type === 'CIRCLE') segs.push([3]);
  return { segs, elevation: e.num(30) };
}

function ellipse(e: DxfObject): Outline {
  const center = e.point(10);
  const axis = [e.num(11), e.num(21), e.num(31)] as const;
  // A ratio of 0 would flatten the ellipse to a line, so it counts as 1.
  const ratio = e.num(40, 1) || 1;
  // The short axis is the normal crossed with the long one, times the ratio: (0, 0, 1) and (10, 0,
  // 0) at 0.5 give (0, 5). A normal that points down flips it, and with it the direction of the
  // curve.
  const [x, y] = cross([e.num(210), e.num(220), e.num(230, 1)], axis);
  const start = e.num(41);
  const sweep = arcSweep(start, e.num(42, 2 * Math.PI));
  const segs = arcPath([axis[0], axis[1], x * ratio, y * ratio, center.x, center.y], start, sweep);
  // A full turn is closed; the tolerance allows for rounding in the file's angles.
  if (Math.abs(sweep - 2 * Math.PI) < 1e-6) segs.push([3]);
  return { segs };
}

function spline(e: DxfObject): Outline | undefined {
  const closed = Boolean(e.num(70) & 1);
  const controls = dxfPoints(e, 10);
  // 4 control points give 40 steps; from 80 points on the limit of 800 holds.
  const steps = Math.min(800, Math.max(24, 10 * controls.length));
  // The exact curve comes first. If its numbers don't fit together, a smooth curve through the
  // fitted points replaces it, and failing that the straight lines between control points.
  const points = splinePoints(Math.max(1, e.num(71, 3)), e.numbers(40), controls, e.numbers(41), steps);
  if (points) return { segs: polylineToSegs(points, closed) };
  const fitted = dxfPoints(e, 11);
  if (fitted.length > 1) return { segs: catmullRomSegs(fitted, closed) };
  return controls.length > 1 ? { segs: polylineToSegs(controls, closed) } : undefined;
}

/** Four corners, the last of which may be missing. */
function corners(e: DxfObject): [Point, Point, Point, Point] {
  const third = e.point(12);
  return [e.point(10), e.point(11), third, e.has(13) ? e.point(13) : third];
}

function solid(e: DxfObject): Outline {
  const [a, b, c, d] = corners(e);
  // The file lists the corners in zigzag, so the last two change places: (0,0), (1,0), (0,1),
  // (1,1) would cross itself otherwise. Without a fourth corner the third comes twice and a
  // triangle remains.
  return { segs: polylineToSegs([a, b, d, c], true), elevation: e.num(30), fill: 'solid' };
}

function hatch(e: DxfObject): Outline | undefined {
  const loops = readHatchLoops(e);
  if (!loops.length) return undefined;
  // Changes the loops in place, so it has to run before they become segments.
  orientHatchLoops(loops);
  const name = e.text(2);
  const isGradient = e.num(450) === 1;
  // A gradient is drawn as a plain fill, in a single colour if the file gives one.
  const isSolid = isGradient || e.num(70) === 1 || name.toUpperCase() === 'SOLID';
  return {
    segs: loops.flatMap(loop => polylineToSegs(loop, true)),
    elevation: e.num(30),
    fill: isSolid ? 'solid' : hatchPattern(name, e.num(52)),
    ...(isGradient && e.has(421) && { color: trueColor(e.num(421)) }),
  };
}
