import { effectiveStyle } from '../../../core/style/effective.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { Shape } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { isThemed } from './read-style.ts';
import type { ShapeCells } from './shape-cells.ts';

/** A theme's text colour suits its own fill. On paper or another fill the shape goes without, and gets one that shows. */
export function keepTextReadable({ doc, lookTheme }: VisioImportContext, cells: ShapeCells, shape: Shape): void {
  const { style } = shape;
  if (style?.char?.color !== '@lt1' || !isThemed(cells.rows('Character')[0]?.cells.get('Color'))) return;
  const { color, ...char } = style.char;
  const free: Shape = { ...shape, style: { ...style, char } };
  const shown = effectiveStyle(doc, free, resolveTheme(lookTheme)).char.color;
  if (shown !== color) shape.style = free.style!;
}
