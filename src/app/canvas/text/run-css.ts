import { cssFontFamily } from '../../core/text/font-family.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, ResolvedTheme } from '../../core/types/index.ts';
import { parseHexColor } from '../../lib/color.ts';

const TRANSFORMS: Readonly<Record<string, string>> = {
  none: 'none',
  all: 'uppercase',
  lower: 'lowercase',
  initial: 'capitalize',
};

/** How a text gets its capitals. */
export const capsCss = ({ caps = 'none' }: CharStyle) => ({
  textTransform: TRANSFORMS[caps] ?? 'none',
  fontVariant: caps === 'small' ? 'small-caps' : 'normal',
});

const decoration = ({ underline, strike }: CharStyle) =>
  [underline && 'underline', strike && 'line-through', underline !== true && underline].filter(Boolean).join(' ') ||
  'none';

/** The colour of letters, as transparent as they are. */
export function ink(style: CharStyle, theme: ResolvedTheme): string {
  const color = resolveColor(style.color, theme);
  const [red, green, blue] = parseHexColor(color);
  return style.transparency ? `rgb(${red} ${green} ${blue} / ${1 - style.transparency})` : color;
}

/**
 * Gives an element the look of a character format; what the format leaves out stays as it is around the element, where
 * it looks like `around`. `px` is the number of pixels to a point.
 */
export function applyCharStyle(
  element: HTMLElement,
  style: CharStyle,
  around: CharStyle,
  theme: ResolvedTheme,
  px: number,
): void {
  const css = element.style;
  const full = { ...around, ...style };
  if (style.font) css.fontFamily = cssFontFamily(style.font);
  if (style.size) css.fontSize = `${Math.round(style.size * px * 100) / 100}px`;
  if (style.color || style.transparency !== undefined) css.color = ink(full, theme);
  if (style.bold !== undefined) css.fontWeight = style.bold ? 'bold' : 'normal';
  if (style.italic !== undefined) css.fontStyle = style.italic ? 'italic' : 'normal';
  if (style.underline !== undefined || style.strike !== undefined) {
    css.textDecoration = decoration(full);
  }
  if (style.caps) Object.assign(css, capsCss(style));
  if (style.spacing !== undefined) css.letterSpacing = `${style.spacing * px}px`;
  if (style.highlight === null) css.backgroundColor = 'transparent';
  else if (style.highlight) css.backgroundColor = resolveColor(style.highlight, theme);
}
