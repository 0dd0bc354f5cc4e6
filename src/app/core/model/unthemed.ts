import { quickStyleToStyle } from '../theme/quick-style.ts';
import { resolveTheme } from '../theme/resolve.ts';
import { NO_THEME } from '../theme/themes.ts';
import type { Doc, Effects, Page, Style } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { descendants } from './tree.ts';

/** Takes away what a theme brings along. */
const NO_EFFECTS: Effects = { shadow: { type: 'none' }, sketch: null };

const PARTS = ['fill', 'line', 'effects', 'char'] as const;

/**
 * Gives new shapes of a draft page the look of no theme, where the document says that its theme is not for them. What
 * they and their masters set themselves stays.
 */
export function leaveUnthemed(doc: Doc, page: Page, id: string): void {
  if (doc.theme.applyToNew !== false) return;
  const theme = resolveTheme({ id: NO_THEME.id, variant: 0 });
  for (const each of [id, ...descendants(page, id)]) {
    const shape = plain(page.shapes[each]!);
    const look = { ...quickStyleToStyle(undefined, theme, shape.kind === 'line'), effects: NO_EFFECTS };
    const given = shape.master ? doc.masters[shape.master]?.style : undefined;
    const style: Style = { ...shape.style };
    for (const part of PARTS) {
      // A fill is one thing; lines and letters have many sides.
      if (part === 'fill') style.fill ??= given?.fill ?? look.fill;
      else Object.assign(style, { [part]: { ...look[part], ...given?.[part], ...style[part] } });
    }
    page.shapes[each]!.style = deepCopy(style);
  }
}
