import type { VNode } from 'preact';
import { blurFilter, type Outline } from './outline-blur.tsx';
import { round5 } from './round.ts';
import { defId, intoBoxOf, type ShapePaint } from './shape-paint.ts';

/** A band along the inside of an outline, lit from the top left. */
interface Band {
  /** In parts of the bevel's size, as the next one. */
  width: number;
  blur?: number;
  /** The light comes from the other side, as in a groove. */
  isSunk?: boolean;
  /** How much it stands out, 1 when absent. */
  strength?: number;
}

interface Profile {
  /** The wider ones first: each lies over the one before. */
  bands: readonly Band[];
  /** How much the face between the edges is arched; below 0 hollow. */
  face?: number;
}

const PROFILES: Readonly<Record<string, Profile>> = {
  circle: { bands: [{ width: 1, blur: 0.25 }], face: 0.25 },
  relaxed: { bands: [{ width: 1.2, blur: 0.35, isSunk: true }] },
  cross: { bands: [{ width: 1.3 }, { width: 0.65, isSunk: true, strength: 1.7 }] },
  cool: { bands: [{ width: 1.8, strength: 0.6 }] },
  angle: { bands: [{ width: 1 }] },
  soft: { bands: [{ width: 1.6, blur: 0.5 }], face: 0.15 },
  convex: { bands: [{ width: 0.5, blur: 0.2, strength: 0.7 }], face: 0.9 },
  slope: { bands: [{ width: 2.4, blur: 0.8 }] },
  divot: { bands: [{ width: 0.4, strength: 1.2 }], face: -0.7 },
  riblet: {
    bands: [1.5, 1.2, 0.9, 0.6, 0.3].map((width, i) => ({ width, isSunk: i % 2 > 0, strength: 0.7 + 0.2 * i })),
  },
  hard: { bands: [{ width: 0.45, strength: 1.6 }] },
  art: { bands: [{ width: 1.5, strength: 0.6 }, { width: 0.6 }] },
};

const LIGHT = { color: '#fff', opacity: 0.55 };
const DARK = { color: '#000', opacity: 0.3 };

/** What a bevel puts over a shape; each kind has a profile of its own. */
export function drawBevel(paint: ShapePaint, kind: string, size: number, outline: Outline): VNode {
  const { bands, face } = PROFILES[kind] ?? PROFILES.circle!;
  const { d } = outline;
  const clip = defId(paint, '-bc');
  paint.defs.push(
    <clipPath id={clip}>
      <path d={d} />
    </clipPath>,
  );
  return (
    <g key="bv" clip-path={`url(#${clip})`} pointer-events="none">
      {face && <path d={d} fill={lightFrom(paint, '-bf', face < 0, Math.abs(face))} stroke="none" />}
      {bands.map(({ width, blur = 0, isSunk = false, strength }, i) => {
        const filter = defId(paint, `-bb${i}`);
        if (blur) paint.defs.push(blurFilter(filter, size * blur, outline, 2 * size * width));
        return (
          <path
            key={i}
            d={d}
            fill="none"
            stroke={lightFrom(paint, `-bg${i}`, isSunk, strength)}
            stroke-width={round5(2 * size * width)}
            filter={blur ? `url(#${filter})` : undefined}
          />
        );
      })}
    </g>
  );
}

/**
 * Paint that is light towards the top left of the page and dark towards its bottom right, or the other way round, however
 * the shape stands.
 */
function lightFrom(paint: ShapePaint, suffix: string, isSunk: boolean, strength = 1): string {
  const id = defId(paint, suffix);
  const way = intoBoxOf(paint)({ x: 0.5, y: 0.5 });
  const reach = 2 * Math.max(Math.abs(way.x), Math.abs(way.y));
  const [x, y] = [way.x / reach, way.y / reach];
  const [first, last] = isSunk ? [DARK, LIGHT] : [LIGHT, DARK];
  const opacity = (of: number) => round5(Math.min(1, of * strength));
  paint.defs.push(
    <linearGradient id={id} x1={round5(0.5 - x)} y1={round5(0.5 - y)} x2={round5(0.5 + x)} y2={round5(0.5 + y)}>
      <stop offset={0} stop-color={first.color} stop-opacity={opacity(first.opacity)} />
      <stop offset={0.5} stop-color={first.color} stop-opacity={0} />
      <stop offset={0.5} stop-color={last.color} stop-opacity={0} />
      <stop offset={1} stop-color={last.color} stop-opacity={opacity(last.opacity)} />
    </linearGradient>,
  );
  return `url(#${id})`;
}
