import { apply } from '../../../core/geometry/matrix.ts';
import { pointInRect } from '../../../core/geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../../../core/model/frame.ts';
import { effectiveStyle, isNearWhite } from '../../../core/style/effective.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { Page, Point, Rect, Shape } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import type { FormulaQueueEntry } from './page-state.ts';
import { isThemed } from './read-style.ts';

/**
 * A theme's text colour suits the theme's fills. Where a shape of a group, or one by itself, has its text on paper or on
 * another fill it goes without that colour, and gets one that shows.
 */
export function keepTextReadable(
  { doc, lookTheme }: VisioImportContext,
  page: Page,
  group: readonly FormulaQueueEntry[],
): void {
  const theme = resolveTheme(lookTheme);
  const isDark = (shape: Shape) => isFilled(shape) && !isNearWhite(resolveColor(shape.style?.fill?.color, theme));
  let dark: Rect[] | undefined;

  for (const { id, cells } of group) {
    const shape = page.shapes[id]!;
    const { kind, style } = shape;
    if (kind === 'line' || style?.char?.color !== '@lt1') continue;
    if (!isThemed(cells.rows('Character')[0]?.cells.get('Color'))) continue;
    const { color, ...char } = style.char;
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
