/*
 * Turns line styles into SVG stroke attributes and gradients, and rounds the corners of
 * straight-sided paths. Weights come in points and are divided by 72 for a drawing in inches. The
 * three jobs are separate: the attributes never refer to a gradient or a rounded path, so callers
 * join them.
 */
import type { VNode } from 'preact';
import { flattenPath } from '../core/geometry/path.ts';
import { polylineToSegs, roundedPolylineSegs } from '../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../core/geometry/rect.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { LineStyle, Rect, ResolvedTheme, Segments } from '../core/types/index.ts';
import { gradientStops } from './gradient-stops.tsx';
import { dashArray, isDotted } from './line-patterns.ts';
import { round5 } from './round.ts';

export interface StrokeAttrs {
  stroke: string;
  'stroke-width'?: number;
  'stroke-opacity'?: number;
  'stroke-dasharray'?: string;
  'stroke-linecap'?: 'round' | 'square' | 'butt';
  'stroke-linejoin'?: 'round';
}

export const NO_STROKE: StrokeAttrs = { stroke: 'none' };

/** Points. */
export const lineWeight = (line: LineStyle): number => line.weight ?? 0.75;

/** The SVG attributes of a line style; a layer colour replaces the line's own. */
export function strokeAttrs(theme: ResolvedTheme, line: LineStyle, layerColor?: string): StrokeAttrs {
  const { pattern, transparency, cap } = line;
  if (!pattern) return NO_STROKE;
  // A dotted pattern gets round ends whatever cap the line has, and so does a line without a cap.
  const attrs: StrokeAttrs = {
    stroke: layerColor ?? resolveColor(line.color, theme, '#000000'),
    'stroke-width': round5(lineWeight(line) / 72),
    'stroke-linecap': isDotted(pattern) ? 'round' : cap === 'square' ? 'square' : cap === 'flat' ? 'butt' : 'round',
    'stroke-linejoin': 'round',
  };
  if (transparency) attrs['stroke-opacity'] = round5(1 - transparency);
  const dashes = dashArray(pattern, lineWeight(line));
  if (dashes) attrs['stroke-dasharray'] = dashes;
  return attrs;
}

/** A gradient along a line, across a box in the coordinates of the drawing. */
export function lineGradient(
  theme: ResolvedTheme,
  gradient: NonNullable<LineStyle['gradient']>,
  id: string,
  box: Rect,
): VNode {
  const angle = ((gradient.angle ?? 0) * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const cx = box.x + box.w / 2;
  const cy = box.y + box.h / 2;
  // Half the box's extent along the gradient's direction: a box of 4 by 2 gives 2 at 0° and 1 at
  // 90°. The minimum keeps both ends apart where the box is flat in that direction, as SVG paints
  // a gradient of no length in its last colour alone.
  const half = Math.max(0.001, (Math.abs(box.w * cos) + Math.abs(box.h * sin)) / 2);
  return (
    <linearGradient
      id={id}
      gradientUnits="userSpaceOnUse"
      x1={round5(cx - half * cos)}
      y1={round5(cy - half * sin)}
      x2={round5(cx + half * cos)}
      y2={round5(cy + half * sin)}
    >
      {gradientStops(theme, gradient.stops, '#000000')}
    </linearGradient>
  );
}

/** The path with its corners rounded; one that holds curves stays as it is. */
export function roundPathCorners(segs: Segments, radius: number): Segments {
  if (!(radius > 0) || segs.some(seg => seg[0] === 2)) return segs;
  return flattenPath(segs).flatMap(({ pts, closed }): Segments => {
    if (!closed) return roundedPolylineSegs(pts, radius);
    // A ring that repeats its first point at the end would otherwise have a corner between two
    // equal points.
    const ring = pointDistance(pts[0]!, pts.at(-1)!) < 1e-6 ? pts.slice(0, -1) : pts;
    if (ring.length < 3) return polylineToSegs(pts, true);
    // It begins within its first side, but that side's corners have as much room as the others.
    const start = lerpPoint(ring[0]!, ring[1]!, 0.5);
    // With a neighbour added at both ends, every point of the ring is an inner corner; the slice
    // drops the first move and the last line. Below, the first corner's two segments go to the
    // end, because the path starts after that corner: A, B, C, D becomes B, C, D, A.
    const corners = roundedPolylineSegs([ring.at(-1)!, ...ring, ring[0]!], radius).slice(1, -1);
    return [[0, start.x, start.y], ...corners.slice(2), ...corners.slice(0, 2), [1, start.x, start.y], [3]];
  });
}
