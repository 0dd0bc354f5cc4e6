import { cssFontFamily } from '../../core/text/font-family.ts';
import { textWidth } from '../../core/text/measure.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, ParaStyle, ResolvedTheme, TextPara } from '../../core/types/index.ts';

export interface ParagraphPlace {
  /** Pixels per point. */
  px: number;
  /** The room between the text block's margins, in points. */
  width: number;
  wrap: boolean;
}

/**
 * Lays a paragraph out as the drawing does. `style` is the paragraph's whole format and `char` the character format of
 * the whole text.
 */
export function applyParaStyle(
  block: HTMLElement,
  { runs }: TextPara,
  style: ParaStyle,
  char: CharStyle,
  theme: ResolvedTheme,
  place: ParagraphPlace,
): void {
  const { align = 'center', indentLeft = 0, indentRight = 0, indentFirst = 0, lineSpacing = 1.2, bullet } = style;
  const px = pixels(place);
  const css = block.style;
  css.textAlign = align;
  css.lineHeight = String(lineSpacing);
  if (style.spaceBefore) css.paddingTop = px(style.spaceBefore);
  if (style.spaceAfter) css.paddingBottom = px(style.spaceAfter);
  css.tabSize = px(style.defaultTab && style.defaultTab > 0 ? style.defaultTab : 36);

  const looks = runs.filter(({ t, f }) => t || f).map(({ s }): CharStyle => ({ ...char, ...s }));
  const first = looks[0] ?? char;
  const hanging = bullet ? applyBullet(block, bullet, first, style, char, theme, place) : 0;
  if (indentLeft + hanging) css.paddingLeft = px(indentLeft + hanging);
  if (indentRight) css.paddingRight = px(indentRight);
  if (indentFirst) css.textIndent = px(indentFirst);
  const slack = place.wrap ? applySlack(css, align, place.width - indentLeft - indentRight - hanging, place) : 0;
  if (bullet) css.setProperty('--bullet-left', px(indentLeft + indentFirst + slack));
}

const pixels =
  ({ px }: ParagraphPlace) =>
  (points: number): string =>
    `${Math.round(points * px * 1000) / 1000}px`;

/**
 * A word may stand a little over the room of its line before it is taken to the next. Gives by how much the block begins
 * further to the left for it.
 */
function applySlack(css: CSSStyleDeclaration, align: string, room: number, place: ParagraphPlace): number {
  const px = pixels(place);
  const slack = Math.min(6, 0.05 * Math.max(1, room));
  if (align === 'left') css.marginRight = px(-slack);
  else if (align === 'right') css.marginLeft = px(-slack);
  else if (align === 'center') css.marginLeft = css.marginRight = px(-slack / 2);
  return align === 'right' ? slack : align === 'center' ? slack / 2 : 0;
}

/** Gives the room that the bullet takes in every line. */
function applyBullet(
  block: HTMLElement,
  bullet: string,
  first: CharStyle,
  { bulletSize, bulletFont }: ParaStyle,
  char: CharStyle,
  theme: ResolvedTheme,
  place: ParagraphPlace,
): number {
  const px = pixels(place);
  block.dataset.bullet = bullet;
  const css = block.style;
  const size = (first.size ?? 12) * (bulletSize && bulletSize > 0 ? bulletSize : 1);
  css.setProperty('--bullet-size', px(size));
  css.setProperty('--bullet-font', cssFontFamily(bulletFont || first.font));
  css.setProperty('--bullet-color', resolveColor(first.color, theme));
  const text = bullet === '#' ? '1. ' : `${bullet} `;
  return Math.max(textWidth(text, char), 1.1 * (char.size ?? 12));
}
