import { firstIndent, layoutText, type TextLayout } from '../../core/text/layout.ts';
import type { LayoutLine } from '../../core/text/layout-line.ts';
import { smallerSize } from '../../core/text/pieces.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { FullStyle, ParaStyle, ResolvedTheme, RichText } from '../../core/types/index.ts';
import { luminance } from '../../lib/color.ts';
import { rounded } from '../../lib/round.ts';
import { settleBlocks } from './block-lines.ts';
import { type Edit, editedText } from './editor-state.ts';
import { settleHighlights } from './highlights.ts';
import { breakLines, type Rags } from './line-ends.ts';
import { settleParagraphs } from './paragraph-css.ts';
import { pixels } from './pixels.ts';
import type { TextPlace } from './place.ts';

/** The parts around the editable element that keep its lines where the drawing has them. */
export interface FlowParts extends Rags {
  /** Holds the others; as large as the text block. */
  frame: HTMLElement;
  editor: HTMLElement;
  /** The colour behind the text. */
  backdrop: HTMLElement;
}

/** Blocks that follow the height of their text have a little more, in points. */
const SLACK = 0.02 * 72;

/** Brings the lines in the editor to where the drawing will have them; called whenever the text may have changed. */
export function settleFlow(
  parts: FlowParts,
  edit: Edit,
  style: FullStyle,
  theme: ResolvedTheme,
  place: TextPlace,
): void {
  const { char, para, block } = style;
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle' } = block;
  const px = pixels(edit.context.px);
  const text = editedText(edit);
  const margin = Math.min(marginL, marginR);
  const layout = layoutText(text, char, para, place.width, 0, 'top', {
    wrap: place.wrap,
    margin,
    less: place.less,
  });
  const h = place.grows && edit.isTyped ? Math.max(place.least, marginT + layout.h + SLACK + marginB) : place.h;
  const room = Math.max(1, h - marginT - marginB) - layout.h;
  const offset = marginT + (vAlign === 'top' ? 0 : vAlign === 'bottom' ? room : room / 2);
  // Text that is higher than its block begins above it.
  const above = Math.max(0, -offset);
  const start = offset + above;
  parts.frame.style.marginTop = px(-above);
  if (place.grows) parts.frame.style.height = px(h);
  parts.editor.style.paddingTop = px(start);
  if (place.wrap) {
    // A long word reaches into the margins; those of centered lines are the same on both sides.
    const isCentered = text.paras.every(({ s }) => (s?.align ?? para.align ?? 'center') === 'center');
    const words = layout.lines.filter(({ runs }) => !runs.some(run => /\s/.test(run.text)));
    const over = isCentered ? Math.max(0, ...words.map(({ w }) => w - place.width)) : 0;
    const less = over > 0 ? over / 2 + 0.5 : 0;
    parts.editor.style.paddingLeft = px(Math.max(0, marginL - less));
    parts.editor.style.paddingRight = px(Math.max(0, marginR - less));
  }

  if (!edit.isComposing) {
    settleParagraphs(parts.editor.children, text.paras, edit.context);
    settleLetters(parts.editor.children, text, layout.less ?? 0, char.size);
    settleBlocks(parts.editor, (char.size ?? 12) * edit.context.px);
    settleTabs(parts.editor, text, layout.lines, para, edit.context.px);
    settleHighlights(parts.editor);
  }
  if (place.wrap) {
    const { isComposing } = edit;
    breakLines(parts.editor, parts, text, layout.lines, style, { ...place, start, px: edit.context.px, isComposing });
  }
  showBackdrop(parts.backdrop, layout, style, theme, { ...place, h: h + above }, start, edit.context.px);
}

/** Makes all letters smaller by some points, as the drawing has them; what their formats say of their size stays. */
function settleLetters(blocks: HTMLCollection, { paras }: RichText, less: number, plain = 12): void {
  for (const [i, block] of [...blocks].entries()) {
    const size = Math.max(...(paras[i]?.runs ?? []).map(({ s }) => s?.size ?? plain), 0) || plain;
    const shown = smallerSize(size, less);
    const zoom = shown < size ? String(rounded(shown / size, 4)) : '';
    const { style } = block as HTMLElement;
    if (style.zoom !== zoom) style.zoom = zoom;
  }
}

function showBackdrop(
  { style: css }: HTMLElement,
  layout: TextLayout,
  style: FullStyle,
  theme: ResolvedTheme,
  place: TextPlace,
  start: number,
  perPoint: number,
): void {
  const { block, fill } = style;
  const lines = layout.lines.filter(line => line.runs.length > 0);
  const [first] = lines;
  const last = lines.at(-1);
  css.display = 'none';
  if (!first || !last) return;
  const px = pixels(perPoint);
  const left = Math.min(...lines.map(line => line.x)) - 2;
  const right = Math.max(...lines.map(line => line.x + line.w)) + 2;
  const top = first.y - first.ascent - 1;
  const { marginL = 4 } = block;
  const { inner } = place;
  const runsOver =
    marginL + left < inner.l - 1 ||
    marginL + right > inner.r + 1 ||
    start + top < inner.t - 1 ||
    start + last.y > inner.b + 1;
  // On a fill the letters have what they need around them, as in the drawing.
  if (!block.background && (!runsOver || fill.type !== 'none')) return;
  css.display = 'block';
  css.left = px((block.marginL ?? 4) - place.overhang + left);
  css.top = px(start + top);
  css.width = px(right - left);
  css.height = px(last.y + last.descent + 1 - top);
  css.background = block.background ? resolveColor(block.background, theme, '#ffffff') : legibleGround(style, theme);
  css.opacity = block.background ? String(1 - (block.bgTransparency ?? 0)) : '';
}

/** Letters and what lies behind them differ so much in luminance at least. */
const CONTRAST = 0.3;

/** A colour like paper where the text can be read on it. */
function legibleGround({ char }: FullStyle, theme: ResolvedTheme): string {
  const letters = luminance(resolveColor(char.color, theme));
  return 1 - letters >= CONTRAST ? '#ffffff' : '#404040';
}

/** Gives tabs the width that the drawing has for them: they end at the stops where its lines have them. */
function settleTabs(
  editor: HTMLElement,
  { paras }: RichText,
  lines: readonly LayoutLine[],
  para: ParaStyle,
  px: number,
) {
  // What is typed in place of a tab stands in its element.
  const tabs = [...editor.querySelectorAll<HTMLElement>('[data-tab]')].filter(tab => tab.textContent?.includes('\t'));
  if (tabs.length === 0) return;
  const stops = lines.flatMap((line, i) => {
    const isFirst = lines[i - 1]?.para !== line.para;
    const goesOn = lines[i + 1]?.para === line.para;
    const indent = isFirst ? firstIndent({ ...para, ...paras[line.para]!.s }) : 0;
    return line.runs.flatMap(({ tab, x, w }, k) => {
      if (!tab) return [];
      // One that ends a line may lead out of it: the web engine would take it to the next.
      const isEnd = goesOn && k === line.runs.length - 1;
      return [indent + x - line.x + (isEnd ? 0.5 : w)];
    });
  });
  if (stops.length !== tabs.length) return;
  tabs.forEach((tab, i) => {
    tab.style.tabSize = stops[i]! > 0 ? pixels(px)(stops[i]!) : '';
  });
}
