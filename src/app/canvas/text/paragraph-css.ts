import { cssFontFamily } from '../../core/text/font-family.ts';
import { fontSpec, textWidth } from '../../core/text/measure.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, ParaStyle, ResolvedTheme, TextPara } from '../../core/types/index.ts';

/** The size that a run counts with in the height of its line. */
const lineSize = ({ size = 12, pos }: CharStyle) => (pos === 'super' || pos === 'sub' ? 0.66 * size : size);

let surface: CanvasRenderingContext2D | null = null;

/** The web engine's unit of layout. */
const UNIT = 1 / 64;

/**
 * The drawing puts a line's baseline at four fifths of its letters' height. The web engine puts it where the font wants
 * it, a whole number of pixels below the line's top. Gives the pixels by which it is to be lowered.
 */
function baselineShift(style: CharStyle, spacing: number, px: number): number {
  surface ??= document.createElement('canvas').getContext('2d')!;
  const size = lineSize(style) * px;
  surface.font = fontSpec(style, size);
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = surface.measureText('x');
  const height = Math.floor((size * spacing) / UNIT) * UNIT;
  const above = Math.floor(Math.trunc((height - ascent - descent) / 2 / UNIT) * UNIT);
  return (size * spacing) / 2 + 0.3 * size - ascent - above;
}

export interface ParagraphPlace {
  /** Pixels per point. */
  px: number;
  /** The room between the text block's margins, in points. */
  width: number;
  wrap: boolean;
}

/**
 * Lays a paragraph out as the drawing does. `style` is the paragraph's whole format and `char` the character format of
 * the whole text. Gives whether the runs that look like the rest of the text have to say so themselves.
 */
export function applyParaStyle(
  block: HTMLElement,
  { runs }: TextPara,
  style: ParaStyle,
  char: CharStyle,
  theme: ResolvedTheme,
  place: ParagraphPlace,
): boolean {
  const { align = 'center', indentLeft = 0, indentRight = 0, indentFirst = 0, lineSpacing = 1.2, bullet } = style;
  const px = pixels(place);
  const css = block.style;
  css.textAlign = align;
  css.lineHeight = String(lineSpacing);
  if (style.spaceBefore) css.marginTop = px(style.spaceBefore);
  if (style.spaceAfter) css.marginBottom = px(style.spaceAfter);
  css.tabSize = px(style.defaultTab && style.defaultTab > 0 ? style.defaultTab : 36);

  const looks = runs.filter(({ t, f }) => t || f).map(({ s }): CharStyle => ({ ...char, ...s }));
  const hanging = bullet ? applyBullet(block, bullet, looks[0] ?? char, style, char, theme, place) : 0;
  if (indentLeft + hanging) css.paddingLeft = px(indentLeft + hanging);
  if (indentRight) css.paddingRight = px(indentRight);
  if (indentFirst) css.textIndent = px(indentFirst);
  if (place.wrap) applySlack(css, align, place.width - indentLeft - indentRight - hanging, place);

  const largest = looks.reduce((one, other) => (lineSize(other) > lineSize(one) ? other : one), looks[0] ?? char);
  css.top = `${Math.round(baselineShift(largest, lineSpacing, place.px) * 1000) / 1000}px`;
  const smallest = Math.min(...looks.map(lineSize));
  // A line is at least as high as its block's own letters.
  if (smallest >= lineSize(char)) return false;
  css.fontSize = px(smallest);
  return true;
}

const pixels =
  ({ px }: ParagraphPlace) =>
  (points: number): string =>
    `${Math.round(points * px * 1000) / 1000}px`;

/** A word may stand a little over the room of its line before it is taken to the next. */
function applySlack(css: CSSStyleDeclaration, align: string, room: number, place: ParagraphPlace): void {
  const px = pixels(place);
  const slack = Math.min(6, 0.05 * Math.max(1, room));
  if (align === 'left') css.marginRight = px(-slack);
  else if (align === 'right') css.marginLeft = px(-slack);
  else if (align === 'center') css.marginLeft = css.marginRight = px(-slack / 2);
}

/** Gives the room that the bullet takes in every line. */
function applyBullet(
  block: HTMLElement,
  bullet: string,
  first: CharStyle,
  { indentLeft = 0, indentFirst = 0, bulletSize, bulletFont }: ParaStyle,
  char: CharStyle,
  theme: ResolvedTheme,
  place: ParagraphPlace,
): number {
  const px = pixels(place);
  block.dataset.bullet = bullet;
  const css = block.style;
  const size = (first.size ?? 12) * (bulletSize && bulletSize > 0 ? bulletSize : 1);
  css.setProperty('--bullet-left', px(indentLeft + indentFirst));
  css.setProperty('--bullet-size', px(size));
  css.setProperty('--bullet-font', cssFontFamily(bulletFont || first.font));
  css.setProperty('--bullet-color', resolveColor(first.color, theme));
  const text = bullet === '#' ? '1. ' : `${bullet} `;
  return Math.max(textWidth(text, char), 1.1 * (char.size ?? 12));
}
