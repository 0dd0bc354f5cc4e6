import type { VNode } from 'preact';
import { flattenPath } from '../core/geometry/path.ts';
import { clamp, lerpPoint, pointDistance } from '../core/geometry/rect.ts';
import type { Segments } from '../core/types/index.ts';
import { distinctPoints } from './polyline-points.ts';
import { round5 } from './round.ts';
import type { StrokeAttrs } from './stroke.tsx';

/** Numbers in [0, 1) that are the same for the same text every time. */
function seededRandom(text: string): () => number {
  let state = 2166136261;
  for (let i = 0; i < text.length; i++) state = Math.imul(state ^ text.charCodeAt(i), 16777619);
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return ((state >>> 0) % 100000) / 100000;
  };
}

/** The path as a hand would draw it, off by up to `amount`; the same seed gives the same drawing. */
export function sketchSegs(segs: Segments, amount: number, seed: string): Segments {
  if (!(amount > 0)) return segs;
  const random = seededRandom(seed);
  const jitter = () => (random() - 0.5) * 2 * amount;
  const drawn: Segments = [];
  for (const line of flattenPath(segs)) {
    const points = distinctPoints(line.pts);
    if (points.length < 2) continue;
    if (line.closed) points.push(points[0]!);
    drawn.push([0, points[0]!.x + jitter(), points[0]!.y + jitter()]);
    for (let leg = 1; leg < points.length; leg++) {
      const from = points[leg - 1]!;
      const to = points[leg]!;
      const length = pointDistance(from, to);
      const pieces = clamp(Math.round(length / 0.6), 1, 6);
      for (let i = 1; i <= pieces; i++) {
        const bend = length > 0.05 ? jitter() * 0.8 : 0;
        const middle = lerpPoint(from, to, (i - 0.5) / pieces);
        const cx = middle.x - (length ? ((to.y - from.y) / length) * bend : 0);
        const cy = middle.y + (length ? ((to.x - from.x) / length) * bend : 0);
        const end = lerpPoint(from, to, i / pieces);
        if (i === pieces) {
          end.x += jitter() * 0.5;
          end.y += jitter() * 0.5;
        }
        drawn.push([2, cx, cy, cx, cy, end.x, end.y]);
      }
    }
    if (line.closed) drawn.push([3]);
  }
  return drawn;
}

/** The lighter second stroke of a sketched line. */
export const secondStroke = (stroke: StrokeAttrs): StrokeAttrs => ({
  ...stroke,
  'stroke-width': round5((stroke['stroke-width'] ?? 0) * 0.6),
  'stroke-opacity': round5((stroke['stroke-opacity'] ?? 1) * 0.55),
});

/** A fill of pencil strokes: a tile in hundredths of an inch, and how far it is turned. */
export const PENCIL = { tile: { size: 7, body: [{ d: 'M0 3.5H7', w: 1.6 }] }, turn: 41 };

export const sketchHatch = (id: string, color: string): VNode => (
  <pattern
    id={id}
    patternUnits="userSpaceOnUse"
    width={0.07}
    height={0.07}
    patternTransform={`rotate(${-PENCIL.turn})`}
  >
    <path d="M0 0.035H0.07" stroke={color} stroke-width={0.016} stroke-linecap="round" />
  </pattern>
);
