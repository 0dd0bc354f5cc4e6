import type { VNode } from 'preact';
import { resolveColor } from '../core/theme/color.ts';
import type { FillGradient, FillStyle, FullStyle, Point, ResolvedTheme, Tone } from '../core/types/index.ts';
import { shadeColor, tintColor } from '../lib/color.ts';
import { gradientStops } from './gradient-stops.tsx';
import { patternTile } from './pattern-tiles.ts';
import { round5 } from './round.ts';

export interface Paint {
  fill: string;
  opacity?: number;
}

type IntoBox = (way: Point) => Point;

export const NO_PAINT: Paint = { fill: 'none' };

/** Inches of a pattern's tile unit. */
export const TILE_UNIT = 0.012;

/**
 * The paint of a fill style; a gradient or pattern is defined under the id and added to `defs`. `intoBox` turns a way on
 * the page into one in the shape's box, for gradients that keep their direction on the page.
 */
export function fillPaint(
  theme: ResolvedTheme,
  fill: FillStyle | undefined,
  defId: string,
  defs: VNode[],
  intoBox: IntoBox = way => way,
): Paint {
  const paint = (text: string): Paint =>
    fill?.transparency ? { fill: text, opacity: round5(1 - fill.transparency) } : { fill: text };
  if (fill?.type === 'solid') return paint(resolveColor(fill.color, theme, '#ffffff'));
  if (fill?.type === 'gradient' && fill.gradient) {
    defs.push(fillGradient(theme, fill.gradient, defId, intoBox));
    return paint(`url(#${defId})`);
  }
  if (fill?.type === 'pattern') {
    defs.push(fillPattern(theme, fill, defId));
    return paint(`url(#${defId})`);
  }
  return NO_PAINT;
}

const FOCUS: Readonly<Record<string, readonly [number, number]>> = { tl: [0, 0], tr: [1, 0], bl: [0, 1], br: [1, 1] };
/** Radii of centred gradients and of those that start in a corner. */
const RADIUS: Readonly<Record<string, readonly [number, number]>> = { path: [0.52, 1.05], rect: [0.75, 1.2] };

function fillGradient(theme: ResolvedTheme, gradient: FillGradient, id: string, intoBox: IntoBox): VNode {
  const stops = gradientStops(theme, gradient.stops, '#ffffff');
  if (gradient.kind === 'linear') {
    const angle = ((gradient.angle ?? 90) * Math.PI) / 180;
    const way = { x: Math.cos(angle) / 2, y: Math.sin(angle) / 2 };
    const { x, y } = gradient.rotate === false ? intoBox(way) : way;
    return (
      <linearGradient id={id} x1={round5(0.5 - x)} y1={round5(0.5 - y)} x2={round5(0.5 + x)} y2={round5(0.5 + y)}>
        {stops}
      </linearGradient>
    );
  }
  const corner = FOCUS[gradient.focus ?? ''];
  const [x, y] = corner ?? [0.5, 0.5];
  const r = (RADIUS[gradient.kind] ?? [0.6, 1.15])[corner ? 1 : 0];
  return (
    <radialGradient id={id} cx={x} cy={y} fx={x} fy={y} r={r}>
      {stops}
    </radialGradient>
  );
}

function fillPattern(theme: ResolvedTheme, fill: FillStyle, id: string): VNode {
  const { size, body } = patternTile(fill.pattern ?? 2);
  const side = round5(size * TILE_UNIT);
  const ink = resolveColor(fill.color ?? '@dk1', theme, '#000000');
  return (
    <pattern id={id} patternUnits="userSpaceOnUse" width={side} height={side}>
      <rect width={side} height={side} fill={resolveColor(fill.color2, theme, '#ffffff')} />
      <g transform={`scale(${TILE_UNIT})`}>
        {body.map((path, i) =>
          path.fill ? (
            <path key={i} d={path.d} fill={ink} stroke="none" />
          ) : (
            <path key={i} d={path.d} fill="none" stroke={ink} stroke-width={path.w ?? 1} />
          ),
        )}
      </g>
    </pattern>
  );
}

/** The one colour that the tones of a fill are made from; nothing without a fill. */
export function fillBaseColor(theme: ResolvedTheme, fill: FillStyle | undefined): string | undefined {
  if (!fill?.type || fill.type === 'none') return undefined;
  return resolveColor(fill.type === 'gradient' ? fill.gradient?.stops[0]?.color : fill.color, theme, '#ffffff');
}

/** The paint of a path by its tone; a layer colour replaces the fill in a light tint. */
export function toneFill(
  theme: ResolvedTheme,
  style: Pick<FullStyle, 'fill' | 'char'>,
  tone: Tone,
  defId: string,
  defs: VNode[],
  { layerColor, intoBox }: { layerColor?: string; intoBox?: IntoBox } = {},
): Paint {
  if (tone === 'line') return NO_PAINT;
  if (tone === 'none') return { fill: 'transparent' };
  if (tone === 'white') return { fill: '#ffffff' };
  if (tone === 'text') return { fill: resolveColor(style.char.color, theme, '#000000') };
  if (layerColor) return { fill: tintColor(layerColor, 70) };
  if (tone === 'norm') return fillPaint(theme, style.fill, defId, defs, intoBox);
  const base = fillBaseColor(theme, style.fill);
  if (!base) return NO_PAINT;
  const paint: Paint = {
    fill:
      tone === 'light'
        ? tintColor(base, 40)
        : tone === 'lighter'
          ? tintColor(base, 80)
          : shadeColor(base, tone === 'dark' ? 15 : 35),
  };
  if (style.fill.transparency) paint.opacity = round5(1 - style.fill.transparency);
  return paint;
}
