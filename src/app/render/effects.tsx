import type { VNode } from 'preact';
import { pathBounds, segsToPath } from '../core/geometry/path.ts';
import { inflateRect, unionRect } from '../core/geometry/rect.ts';
import { wayIntoBox } from '../core/model/frame.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Effects, Page, Point, Rect, Segments, Shape } from '../core/types/index.ts';
import { drawBevel } from './bevel.tsx';
import { blurFilter, type Outline } from './outline-blur.tsx';
import { round5 } from './round.ts';
import { defId, intoBoxOf, type ShapePaint } from './shape-paint.ts';
import { geometryId, silhouette } from './silhouette.tsx';
import { lineWeight } from './stroke.tsx';

/** What effects put around a shape's geometry. */
export interface EffectDrawing {
  under: VNode[];
  over: VNode[];
  /** For the geometry itself. */
  filter?: string;
}

/**
 * Shadow, glow, soft edges and bevel; they follow the `outlines`, the paths that got a visible fill. Of a bare picture
 * the outline is its frame, and what lies under it follows the picture itself. `lines` are the paths of a shape without a
 * fill.
 */
export function shapeEffects(
  paint: ShapePaint,
  outlines: readonly Segments[],
  isBarePicture = false,
  lines: readonly Segments[] = [],
): EffectDrawing {
  const { shadow, glow, softEdges, bevel } = paint.style.effects;
  const drawing: EffectDrawing = { under: [], over: [] };
  if (softEdges && softEdges > 0) drawing.filter = softEdgeFilter(paint, softEdges / 72);
  if (!outlines.length && lines.length && shadow?.type === 'outer' && shadow.ofLine) {
    drawing.under.push(drawLineShadow(paint, shadow, lines));
  }
  if (!outlines.length || !(shadow?.type === 'outer' || shadow?.type === 'inner' || glow || bevel)) return drawing;
  const bounds = outlines.reduce<Rect | null>((all, segs) => unionRect(all, pathBounds(segs)), null);
  if (!bounds) return drawing;
  const outline = { d: outlines.map(segs => segsToPath(segs)).join(' '), bounds };
  if (shadow?.type === 'outer') drawing.under.push(drawShadow(paint, shadow, outline, isBarePicture));
  if (glow?.size && glow.size > 0) {
    drawing.under.push(drawGlow(paint, glow, glow.size / 72, outline, isBarePicture));
  }
  if (shadow?.type === 'inner') drawing.over.push(drawInnerShadow(paint, shadow, outline));
  if (bevel?.size && bevel.size > 0) drawing.over.push(drawBevel(paint, bevel.kind ?? '', bevel.size / 72, outline));
  return drawing;
}

type Shadow = NonNullable<Effects['shadow']>;

/** The way from a shape to its shadow: on the page all shadows fall to one side, however their shapes stand. */
export const shadowWay = (paint: ShapePaint, { dx = 0, dy = 0 }: Shadow): Point =>
  intoBoxOf(paint)({ x: dx / 72, y: dy / 72 });

function drawShadow(paint: ShapePaint, shadow: Shadow, outline: Outline, isBarePicture: boolean): VNode {
  const { transparency = 0.6, blur = 0 } = shadow;
  const color = resolveColor(shadow.color, paint.ctx.theme, '#000000');
  const offset = shadowWay(paint, shadow);
  if (isBarePicture) {
    return silhouette(paint, '-sh', outline, { color, opacity: 1 - transparency, blur: blur / 72 / 2, offset });
  }
  const id = defId(paint, '-sh');
  if (blur > 0) paint.defs.push(blurFilter(id, blur / 72 / 2, outline, (1.5 * blur) / 72));
  return (
    <path
      key="sh"
      d={outline.d}
      fill={color}
      fill-opacity={round5(1 - transparency)}
      transform={`translate(${round5(offset.x)} ${round5(offset.y)})`}
      filter={blur > 0 ? `url(#${id})` : undefined}
      pointer-events="none"
    />
  );
}

function drawLineShadow(paint: ShapePaint, shadow: Shadow, lines: readonly Segments[]): VNode {
  const { x, y } = shadowWay(paint, shadow);
  return (
    <path
      key="sh"
      d={lines.map(segs => segsToPath(segs)).join(' ')}
      fill="none"
      stroke={resolveColor(shadow.color, paint.ctx.theme, '#000000')}
      stroke-opacity={round5(1 - (shadow.transparency ?? 0.6))}
      stroke-width={round5(lineWeight(paint.style.line) / 72)}
      transform={`translate(${round5(x)} ${round5(y)})`}
      pointer-events="none"
    />
  );
}

type Glow = NonNullable<Effects['glow']>;

function drawGlow(paint: ShapePaint, glow: Glow, size: number, outline: Outline, isBarePicture: boolean): VNode {
  const color = resolveColor(glow.color ?? '@accent1', paint.ctx.theme);
  const opacity = 1 - (glow.transparency ?? 0.4);
  if (isBarePicture) {
    return silhouette(paint, '-gl', outline, { color, opacity, blur: size / 3, growth: 0.75 * size });
  }
  const id = defId(paint, '-gl');
  paint.defs.push(blurFilter(id, size / 3, outline, 2 * size));
  return (
    <path
      key="gl"
      d={outline.d}
      fill="none"
      stroke={color}
      stroke-width={round5(1.5 * size)}
      stroke-opacity={round5(opacity)}
      stroke-linejoin="round"
      filter={`url(#${id})`}
      pointer-events="none"
    />
  );
}

/** How much is left at the edge of a shape and further in, by how much of a blur's surroundings lies in the shape. */
const SOFTENED = '0 0 0 0 0 0.02 0.07 0.17 0.38 0.71 1';

/**
 * Fades over `size`, and has faded out where the shape ends. Making the shape smaller before it is blurred looks the same,
 * but takes printers a minute for a large picture. What shows through counts as solid here, or it would fade altogether.
 */
function softEdgeFilter(paint: ShapePaint, size: number): string {
  const id = defId(paint, '-se');
  paint.defs.push(
    <filter id={id}>
      <feComponentTransfer in="SourceAlpha">
        <feFuncA type="linear" slope={20} />
      </feComponentTransfer>
      <feGaussianBlur stdDeviation={round5(size / 2)} />
      <feComponentTransfer result="b">
        <feFuncA type="table" tableValues={SOFTENED} />
      </feComponentTransfer>
      <feComposite in="SourceGraphic" in2="b" operator="in" />
    </filter>,
  );
  return `url(#${id})`;
}

/** What lies around the outline casts a shadow into it, along the sides that the offset names. */
function drawInnerShadow(paint: ShapePaint, shadow: Shadow, outline: Outline): VNode {
  const { color, transparency = 0.6, blur = 0 } = shadow;
  const way = shadowWay(paint, shadow);
  const { d, bounds } = outline;
  const room = Math.hypot(way.x, way.y) + (3 * blur) / 72 + 0.1;
  const { x, y, w, h } = inflateRect(bounds, room);
  const [clip, id] = [defId(paint, '-ic'), defId(paint, '-is')];
  paint.defs.push(
    <clipPath id={clip}>
      <path d={d} />
    </clipPath>,
  );
  if (blur > 0) paint.defs.push(blurFilter(id, blur / 72 / 2, outline, 2 * room));
  return (
    <g key="ish" clip-path={`url(#${clip})`} pointer-events="none">
      <path
        d={`M${round5(x)} ${round5(y)}h${round5(w)}v${round5(h)}h${round5(-w)}Z${d}`}
        fill-rule="evenodd"
        fill={resolveColor(color, paint.ctx.theme, '#000000')}
        fill-opacity={round5(1 - transparency)}
        transform={`translate(${round5(-way.x)} ${round5(-way.y)})`}
        filter={blur > 0 ? `url(#${id})` : undefined}
      />
    </g>
  );
}

type Reflection = NonNullable<Effects['reflection']>;

/** Where a reflection lies in the shape's box: below the shape as it stands on the page. */
export function reflectionPlace(page: Page, shape: Shape, { size = 0, distance = 0 }: Reflection) {
  const gap = distance / 72;
  const height = shape.h * Math.min(1, size);
  const isUpsideDown = wayIntoBox(page, shape, { x: 0, y: 1 }).y < -1e-6;
  return { top: isUpsideDown ? -gap - height : shape.h + gap, height, gap, isUpsideDown };
}

/** The geometry mirrored below the shape, fading out. */
export function drawReflection(paint: ShapePaint): VNode | null {
  const { ctx, shape, style } = paint;
  const { reflection } = style.effects;
  if (!reflection?.size || reflection.size < 0) return null;
  const { transparency = 0.5 } = reflection;
  const { w, h } = shape;
  const { top, height, gap, isUpsideDown } = reflectionPlace(ctx.page, shape, reflection);
  const region = { x: round5(-w), y: round5(top), width: round5(3 * w), height: round5(height) };
  const [gradient, mask] = [defId(paint, '-rg'), defId(paint, '-rm')];
  paint.defs.push(
    <linearGradient id={gradient} x1={0} y1={isUpsideDown ? 1 : 0} x2={0} y2={isUpsideDown ? 0 : 1}>
      <stop offset={0} stop-color="#fff" stop-opacity={round5(1 - transparency)} />
      <stop offset={1} stop-color="#fff" stop-opacity={0} />
    </linearGradient>,
    <mask id={mask} maskUnits="userSpaceOnUse" {...region}>
      <rect {...region} fill={`url(#${gradient})`} />
    </mask>,
  );
  return (
    <g key="refl" mask={`url(#${mask})`} pointer-events="none">
      <use
        href={`#${geometryId(paint)}`}
        transform={`translate(0 ${round5(isUpsideDown ? -gap : 2 * h + gap)}) scale(1 -1)`}
      />
    </g>
  );
}
