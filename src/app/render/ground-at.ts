import { spanAt } from '../core/geometry/coverage.ts';
import { apply } from '../core/geometry/matrix.ts';
import { pointInRect } from '../core/geometry/rect.ts';
import { intoBox, shapeBounds, worldMatrix } from '../core/model/frame.ts';
import { takesPart } from '../core/model/layers.ts';
import { allIdsInOrder } from '../core/model/tree.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { resolveColor } from '../core/theme/color.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, GradientStop, Page, Point, ResolvedTheme, Shape } from '../core/types/index.ts';
import { mixColors } from '../lib/color.ts';
import { backPages } from './back-pages.ts';
import { fillBaseColor, toneFill } from './fill.tsx';
import { isWall } from './plan/walls.tsx';

/** What is seen there of a picture has any colour. */
export const PICTURE = 'picture';

/** The colour half-way through a gradient, where most letters stand. */
function middleOf(stops: readonly GradientStop[], theme: ResolvedTheme): string {
  const before = stops.findLast(({ pos }) => pos <= 0.5) ?? stops[0];
  const after = stops.find(({ pos }) => pos > 0.5) ?? before;
  const colorOf = (stop: GradientStop | undefined) => resolveColor(stop?.color, theme, '#ffffff');
  const t = before && after && after !== before ? (0.5 - before.pos) / (after.pos - before.pos) : 0;
  return mixColors(colorOf(before), colorOf(after), t);
}

interface Seen {
  color: string;
  /** How much of what is behind shines through, 0..1. */
  clear?: number;
}

/** What is seen of a shape at a point of the page. */
export function seenAt(doc: Doc, page: Page, shape: Shape, p: Point): Seen | undefined {
  const color = colorAt(doc, page, shape, p);
  return typeof color === 'string' ? { color } : color;
}

/** The colour of a shape at a point of the page; nothing where it isn't. */
function colorAt(doc: Doc, page: Page, shape: Shape, p: Point): string | Seen | undefined {
  // Rooms are filled in their walls alone.
  if (shape.kind === 'line' || shape.hidden || isWall(shape)) return undefined;
  const at = intoBox(page, shape, p);
  if (shape.image) return pointInRect({ x: 0, y: 0, w: shape.w, h: shape.h }, at) ? PICTURE : undefined;
  const theme = themeOf(doc, page);
  const style = effectiveStyle(doc, shape, theme);
  const { fill } = style;
  // The plate of an icon is no part of its outline.
  if (geomOf(doc, shape).t === 'icon') {
    return pointInRect({ x: 0, y: 0, w: shape.w, h: shape.h }, at) ? fillBaseColor(theme, fill) : undefined;
  }
  for (const { fill: isFilled, tone, color, segs } of shapeGeometry(doc, shape).paths.toReversed()) {
    if (!isFilled || !spanAt([segs], at.x, at.y)) continue;
    if (color) return resolveColor(color, theme);
    if (tone === 'norm') {
      if (!fill.type || fill.type === 'none') continue;
      const clear = fill.transparency;
      if (fill.type === 'gradient') return { color: middleOf(fill.gradient?.stops ?? [], theme), clear };
      return { color: resolveColor(fill.type === 'pattern' ? fill.color2 : fill.color, theme, '#ffffff'), clear };
    }
    const paint = toneFill(theme, style, tone, '', []).fill;
    if (paint.startsWith('#')) return paint;
  }
  return undefined;
}

/** The colour that the letters of a shape stand on, whatever it belongs to; nothing where that is a picture. */
export function groundOfLetters(doc: Doc, page: Page, shape: Shape): string | undefined {
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const p = apply(worldMatrix(page, shape), { x: (l + r) / 2, y: (t + b) / 2 });
  const ids = allIdsInOrder(page);
  const below = ids.slice(0, ids.indexOf(shape.id) + 1);
  const layers = [
    { on: page, ids: below },
    ...backPages(doc, page)
      .toReversed()
      .map(on => ({ on, ids: allIdsInOrder(on) })),
  ];
  const veils: Required<Seen>[] = [];
  const behindVeils = (ground: string) =>
    veils.reduceRight((behind, { color, clear }) => mixColors(color, behind, clear), ground);
  for (const { on, ids } of layers) {
    for (const id of ids.toReversed()) {
      const other = on.shapes[id]!;
      if (other !== shape && (!takesPart(on, other) || !pointInRect(shapeBounds(on, other), p))) continue;
      const seen = seenAt(doc, on, other, p);
      if (!seen) continue;
      const { color, clear } = seen;
      if (color === PICTURE) return undefined;
      if (!clear) return behindVeils(color);
      veils.push({ color, clear });
    }
  }
  return behindVeils(resolveColor(page.fill, themeOf(doc, page), '#ffffff'));
}
