import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { pointDistance, unitVector } from '../core/geometry/rect.ts';
import { routePoints } from '../core/model/frame.ts';
import { cssFontFamily } from '../core/text/measure.ts';
import type { CharStyle, Point, Shape } from '../core/types/index.ts';
import { round5 } from './round.ts';
import { anchorIn, type Mirror, mirrorAbout } from './text-turn.ts';

/** Texts at the ends of a line: how many, and in which role. */
export interface LineEnds {
  /** Multiplicity at the begin and at the end. */
  b?: string;
  e?: string;
  bRole?: string;
  eRole?: string;
}

declare module '../core/types/solution.ts' {
  interface SolutionData {
    ends?: LineEnds;
  }
}

/** Multiplicities stand above a line or to its right, roles on the other side. */
export function endLabels(line: Shape, char: CharStyle, ends: LineEnds, color: string, mirror?: Mirror): VNode[] {
  const points = routePoints(line);
  if (points.length < 2) return [];
  const size = Math.max(6, 0.85 * (char.size ?? 10)) / 72;
  const label = (key: string, text: string | undefined, end: Point, inner: Point, side: 1 | -1): VNode | [] => {
    if (!text) return [];
    const u = unitVector({ x: inner.x - end.x, y: inner.y - end.y });
    const flip = Math.abs(u.x) < 1e-9 ? u.y > 0 : u.x > 0;
    const n = flip ? { x: u.y, y: -u.x } : { x: -u.y, y: u.x };
    const lean = n.x * side;
    const anchor = lean > 0.35 ? 'start' : lean < -0.35 ? 'end' : 'middle';
    // On a short line the labels of both ends stay apart.
    const half = points.length === 2 ? pointDistance(end, inner) / 2 : Infinity;
    const along = Math.min(0.16 + 1.2 * size, Math.max(0, half - 0.6 * size));
    const aside = side * size * (anchor === 'middle' ? 0.95 : 0.45);
    const x = end.x + u.x * along + n.x * aside;
    const y = end.y + u.y * along + n.y * aside;
    return (
      <text
        key={key}
        class="end-label"
        x={round5(x)}
        y={round5(y)}
        transform={mirror && svgMatrix(mirrorAbout(mirror, x, y))}
        font-size={round5(size)}
        font-family={cssFontFamily(char.font)}
        fill={color}
        text-anchor={anchorIn(mirror, anchor)}
        dominant-baseline="central"
      >
        {text}
      </text>
    );
  };
  const [first, second] = points as [Point, Point];
  const last = points.at(-1)!;
  const beforeLast = points.at(-2)!;
  return [
    label('bt', ends.b, first, second, 1),
    label('bb', ends.bRole, first, second, -1),
    label('et', ends.e, last, beforeLast, 1),
    label('eb', ends.eRole, last, beforeLast, -1),
  ].flat();
}
