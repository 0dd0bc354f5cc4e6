/*
 * Writes paragraph formats onto the editor's blocks as inline CSS, matching paragraphs and blocks
 * by index. Each paragraph's own format is laid over the shared one and list numbers are counted
 * on the way; then the insets are worked out in points, and a value is written only when the block
 * has another. Bullets go into custom properties and a data attribute, not into the text.
 */
import { cssFontFamily } from '../../core/text/font-family.ts';
import { firstIndent } from '../../core/text/layout.ts';
import { textWidth } from '../../core/text/measure.ts';
import { markedPart, paragraphReading } from '../../core/text/reading.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, ParaStyle, ResolvedTheme, TextPara } from '../../core/types/index.ts';
import { pixels } from './pixels.ts';

export interface ParagraphPlace {
  /** Pixels per point. */
  px: number;
  /** The room between the text block's margins, in points. */
  width: number;
  wrap: boolean;
}

/** What the paragraphs of a text share. */
export interface WholeText extends ParagraphPlace {
  char: CharStyle;
  para: ParaStyle;
  theme: ResolvedTheme;
}

/** Lays the blocks of the editor out as the drawing does with the paragraphs that they hold. */
export function settleParagraphs(blocks: HTMLCollection, paras: readonly TextPara[], whole: WholeText): void {
  if (blocks.length < paras.length) return;
  let number = 0;
  paras.forEach((para, i) => {
    const style = { ...whole.para, ...para.s };
    // Numbers run on through paragraphs with any bullet and begin anew after one without: #, #,
    // none, # gives 1., 2., nothing, 1.
    number = style.bullet ? number + 1 : 0;
    const bullet = style.bullet === '#' ? `${number}.` : (style.bullet ?? '');
    const block = blocks[i];
    if (block instanceof HTMLElement) settleParagraph(block, para, style, bullet, whole);
  });
}

function settleParagraph(block: HTMLElement, para: TextPara, style: ParaStyle, bullet: string, whole: WholeText): void {
  const { char, width, wrap } = whole;
  const { align = 'center', indentLeft = 0, indentRight = 0, indentFirst = 0, defaultTab = 0 } = style;
  const px = pixels(whole.px);
  const bulletWidth = bullet ? Math.max(textWidth(`${bullet} `, char), 1.1 * (char.size ?? 12)) : 0;
  // The first indent is taken off because text-indent adds it again, so the first line begins at
  // indentLeft + indentFirst + bulletWidth.
  const start = indentLeft + indentFirst - firstIndent(style) + bulletWidth;
  // A word may stand a little over the room of its line before it is taken to the next.
  const over = wrap ? Math.min(6, 0.05 * Math.max(1, width - start - indentRight)) : 0;
  const isMirrored = bullet !== '' && paragraphReading(para.runs.map(({ t }) => t)) === 'rtl';
  const side = isMirrored && align === 'left' ? 'right' : align;
  // The shares of the overhang for both sides: a room of 200 points allows 6, all on the right for
  // left-aligned text, 3 on each side when centred, and none for justified text.
  const [left, right] = { left: [0, 1], right: [1, 0], center: [0.5, 0.5], justify: [0, 0] }[side] as [number, number];
  put(block, {
    'text-align': side,
    'line-height': String(style.lineSpacing ?? 1.2),
    'padding-top': px(style.spaceBefore ?? 0),
    'padding-bottom': px(style.spaceAfter ?? 0),
    'padding-left': px(isMirrored ? indentRight : start),
    'padding-right': px(isMirrored ? start : indentRight),
    'text-indent': px(firstIndent(style)),
    'margin-left': wrap ? px(-over * left) : '',
    'margin-right': wrap ? px(-over * right) : '',
    'tab-size': px(defaultTab > 0 ? defaultTab : 36),
  });

  // The negative margin moves the block's edge out by its share of the overhang, so the bullet is
  // set back in by as much.
  if (bullet) {
    const { font, size = 12, color } = { ...char, ...para.runs[0]?.s };
    put(block, {
      '--bullet-left': isMirrored ? 'auto' : px(indentLeft + indentFirst + over * left),
      '--bullet-right': isMirrored ? px(indentLeft + indentFirst + over * right) : 'auto',
      '--bullet-size': px(size * (style.bulletSize || 1)),
      '--bullet-font': cssFontFamily(style.bulletFont || font),
      '--bullet-color': resolveColor(color, whole.theme),
    });
  }
  const mark = isMirrored ? markedPart(bullet, 'rtl') : bullet;
  if (block.dataset.bullet === (mark || undefined)) return;
  if (mark) block.dataset.bullet = mark;
  else delete block.dataset.bullet;
}

/** Writes only what changes. */
function put({ style }: HTMLElement, values: Readonly<Record<string, string>>): void {
  // An empty value makes setProperty take the property away, and is also what is read for one that
  // isn't set.
  for (const [name, value] of Object.entries(values)) {
    if (style.getPropertyValue(name) !== value) style.setProperty(name, value);
  }
}
