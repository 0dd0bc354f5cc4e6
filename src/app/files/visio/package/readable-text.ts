import { apply } from '../../../core/geometry/matrix.ts';
import { pointInRect } from '../../../core/geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../../../core/model/frame.ts';
import { hasText } from '../../../core/model/rich-text.ts';
import { liesInOneOf } from '../../../core/pages/move.ts';
import { effectiveStyle, isNearWhite } from '../../../core/style/effective.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { ColorRef, Page, Point, Rect, Shape } from '../../../core/types/index.ts';
import { luminance } from '../../../lib/color.ts';
import type { VisioImportContext } from './import-context.ts';
import type { PageLook } from './page-look.ts';
import type { FormulaQueueEntry, PageImportState } from './page-state.ts';
import { isThemed, quickStyleOf } from './read-style.ts';

/** The bit by which a text without a fill has the colour that the fill would have. */
const VARIES_TEXT = 1;

interface FilledShape {
  shape: Shape;
  bounds: Rect;
}

/** On a darker fill no dark letters can be read. */
const DARK = 0.55;

/** The accent in which the theme writes a text on paper, where it does. */
function paperColor(context: VisioImportContext, look: PageLook, { cells }: FormulaQueueEntry): ColorRef | undefined {
  if (!look.hasTheme || !(cells.num('QuickStyleVariation') & VARIES_TEXT)) return undefined;
  const { c } = quickStyleOf(name => cells.num(name, 100), false);
  // The subtle look has lines in the plain colour.
  return context.themeLook({ c, s: 0 }, false, look).line.color;
}

/**
 * A theme's text colour suits the theme's fills. Where a shape of a group, or one by itself, has its text on paper or on
 * another fill it goes without that colour, and gets one that shows.
 */
export function keepTextReadable(
  context: VisioImportContext,
  { page, look }: PageImportState,
  group: readonly FormulaQueueEntry[],
): void {
  const { doc, lookTheme } = context;
  const theme = resolveTheme(lookTheme);
  const isDark = (shape: Shape) => isFilled(shape) && !isNearWhite(resolveColor(shape.style?.fill?.color, theme));
  let dark: Rect[] | undefined;
  let filled: FilledShape[] | undefined;
  /** The member of a group on which its text stands. */
  const memberBelow = (owner: Shape): Shape | undefined => {
    filled ??= group
      .map(({ id }) => page.shapes[id]!)
      .filter(isFilled)
      .map(shape => ({ shape, bounds: shapeBounds(page, shape) }));
    const middle = textMiddle(page, owner);
    const isBelow = ({ shape, bounds }: FilledShape) =>
      pointInRect(bounds, middle) && liesInOneOf(page, shape, new Set([owner.id]));
    return filled.findLast(isBelow)?.shape;
  };

  for (const entry of group) {
    const shape = page.shapes[entry.id]!;
    const { kind, style } = shape;
    if (kind === 'line' || !style?.char?.color) continue;
    if (!isThemed(entry.cells.rows('Character')[0]?.cells.get('Color'))) continue;
    const below = kind === 'group' && hasText(shape) ? memberBelow(shape) : undefined;
    if (below && isDark(below)) {
      const light = luminance(resolveColor(below.style?.fill?.color, theme));
      if (light < DARK && !isNearWhite(resolveColor(style.char.color, theme))) style.char.color = '@lt1';
      continue;
    }
    const onPaper = isFilled(shape) ? undefined : paperColor(context, look, entry);
    if (style.char.color !== '@lt1' && !onPaper) continue;
    // The theme there writes in white on all its fills.
    if (isDark(shape)) continue;
    const { color, ...others } = style.char;
    const char = onPaper ? { ...others, color: onPaper } : others;
    const free: Shape = { ...shape, style: { ...style, char } };
    if (effectiveStyle(doc, free, theme).char.color === color) continue;
    dark ??= group
      .map(({ id }) => page.shapes[id]!)
      .filter(isDark)
      .map(other => shapeBounds(page, other));
    const middle = textMiddle(page, shape);
    if (isFilled(shape) || !dark.some(bounds => pointInRect(bounds, middle))) shape.style = free.style!;
  }
}

const isFilled = ({ kind, geom, style }: Shape): boolean =>
  kind !== 'line' && geom?.t === 'path' && style?.fill !== undefined && style.fill.type !== 'none';

function textMiddle(page: Page, shape: Shape): Point {
  const { x, y, w, h } = shape.textBlock ?? { x: 0, y: 0, w: 1, h: 1 };
  return apply(worldMatrix(page, shape), { x: (x + w / 2) * shape.w, y: (y + h / 2) * shape.h });
}
