import { spanAt } from '../core/geometry/coverage.ts';
import { apply, multiplyMatrix } from '../core/geometry/matrix.ts';
import { isTextOnPaper } from '../core/style/behind-text.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import { LEAST_LINE_CONTRAST, lineInk } from '../core/style/readable-ink.ts';
import type { TextLayout } from '../core/text/layout.ts';
import type { LayoutLine } from '../core/text/layout-line.ts';
import { resolveColor } from '../core/theme/color.ts';
import type {
  BlockStyle,
  Doc,
  FullStyle,
  Page,
  Point,
  ResolvedGeom,
  ResolvedTheme,
  Shape,
  TextRect,
} from '../core/types/index.ts';
import { contrast } from '../lib/color.ts';
import { fromLayout } from './block-layout.ts';
import { fillBaseColor } from './fill.tsx';
import { textTurn } from './text-turn.ts';

/** The width of the line around letters, half of which shows, by their size. */
export const HALO = 0.4;

/** The drawing that a shape belongs to. */
interface Drawn {
  doc: Doc;
  page: Page;
  theme: ResolvedTheme;
}

/**
 * The colour around letters that would be lost on the paper beside their shape: they take its fill along. Nothing for
 * letters that show on both, and for those on no fill, which are meant for what lies behind the shape.
 */
export function haloBeside({ doc, page, theme }: Drawn, shape: Shape, { fill, char }: FullStyle): string | undefined {
  if (fill.type === 'none' || shape.kind === 'line') return undefined;
  const ink = resolveColor(char.color, theme, '#000000');
  if (contrast(ink, resolveColor(page.fill, theme, '#ffffff')) >= LEAST_LINE_CONTRAST) return undefined;
  if (isTextOnPaper(shapeGeometry(doc, shape))) return undefined;
  return resolveColor(lineInk(fillBaseColor(theme, fill), ink, theme), theme);
}

/** Whether letters of a text in a rectangle stand outside the part of the outline that is meant for text. */
function runsOver({ lines }: TextLayout, rect: TextRect, block: BlockStyle, { text }: { text: TextRect }): boolean {
  const { marginL = 4, marginT = 4, direction } = block;
  const isVertical = direction === 'vertical';
  // The rectangle of vertical text is always that of the outline.
  const { l, t, r, b } = isVertical ? rect : text;
  const w = 72 * (isVertical ? b - t : r - l);
  const h = 72 * (isVertical ? r - l : b - t);
  const left = isVertical ? -marginL : 72 * (l - rect.l) - marginL;
  const top = isVertical ? -marginT : 72 * (t - rect.t) - marginT;
  return lines.some(
    line =>
      line.runs.length > 0 &&
      (line.x < left - 1 || line.x + line.w > left + w + 1 || line.y - line.ascent / 2 < top || line.y > top + h),
  );
}

const kept = new WeakMap<ResolvedGeom, boolean>();

/** A point, in inches: corners that touch the outline are on the fill. */
const INSET = 1 / 72;

/** Whether all of the part of an outline that is meant for text is filled; that of an edited outline is its whole box. */
function holdsText(geometry: ResolvedGeom): boolean {
  let holds = kept.get(geometry);
  if (holds === undefined) {
    const { text, paths } = geometry;
    const fills = paths.flatMap(({ fill, segs }) => (fill ? [segs] : []));
    const levels = [text.t + INSET, text.b - INSET];
    holds = levels.every(y => [text.l + INSET, text.r - INSET].every(x => spanAt(fills, x, y)));
    kept.set(geometry, holds);
  }
  return holds;
}

/** A line that reaches so many points over an outline needs nothing behind its letters. */
const UNSEEN = 1;

/**
 * The lines of a text that don't stand on the fill of their shape, or only in part; `toBox` leads from the layout into the
 * shape's box.
 */
function linesBesideFill(
  { lines }: TextLayout,
  doc: Doc,
  shape: Shape,
  toBox: (x: number, y: number) => Point,
): LayoutLine[] {
  const fills = shapeGeometry(doc, shape).paths.flatMap(({ fill, segs }) => (fill ? [segs] : []));
  if (fills.length === 0) return [];
  return lines.filter(({ x, y, w, ascent, runs }) => {
    const ends = [x + UNSEEN, x + Math.max(UNSEEN, w - UNSEEN)];
    const corners = [y - 0.75 * ascent, y].flatMap(level => ends.map(end => toBox(end, level)));
    return runs.length > 0 && corners.some(p => !spanAt(fills, p.x, p.y));
  });
}

/** Lines that run over the fill of their shape onto paper where their letters would be lost, and the colour around these. */
export interface OverFill {
  lines: readonly LayoutLine[];
  halo: string;
}

/** What of a text runs over the fill of its shape, if any of it is lost there. */
export function overFill(
  drawn: Drawn,
  shape: Shape,
  style: FullStyle,
  rect: TextRect,
  layout: TextLayout,
): OverFill | undefined {
  const halo = haloBeside(drawn, shape, style);
  if (!halo) return undefined;
  const geometry = shapeGeometry(drawn.doc, shape);
  if (!runsOver(layout, rect, style.block, geometry) && holdsText(geometry)) return undefined;
  const [toRect, turned] = [fromLayout(style, rect), textTurn(drawn.page, shape, rect)];
  const toBox = turned ? multiplyMatrix(turned, toRect) : toRect;
  const lines = linesBesideFill(layout, drawn.doc, shape, (x, y) => apply(toBox, { x, y }));
  return lines.length > 0 ? { lines, halo } : undefined;
}
