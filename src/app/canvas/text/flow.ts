import { type LayoutLine, layoutText, type TextLayout } from '../../core/text/layout.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { FullStyle, ParaStyle, ResolvedTheme, RichText } from '../../core/types/index.ts';
import { blockSize, settleBlocks } from './block-lines.ts';
import { type Edit, editedText } from './editor-state.ts';
import type { TextPlace } from './place.ts';

/** The parts around the editable element that keep its lines where the drawing has them. */
export interface FlowParts {
  /** Holds the others; as large as the text block. */
  frame: HTMLElement;
  editor: HTMLElement;
  /** Floats on both sides, which end a line where the web engine would put more on it. */
  left: HTMLElement;
  right: HTMLElement;
  /** The colour behind the text. */
  backdrop: HTMLElement;
}

/** Blocks that follow the height of their text have a little more and are no lower than this, in points. */
const SLACK = 0.02 * 72;
const LOWEST = 0.25 * 72;

const pixels = (px: number) => (points: number) => `${Math.round(points * px * 1000) / 1000}px`;

/** Brings the lines in the editor to where the drawing will have them; called whenever the text may have changed. */
export function settleFlow(
  parts: FlowParts,
  edit: Edit,
  style: FullStyle,
  theme: ResolvedTheme,
  place: TextPlace,
): void {
  const { char, para, block } = style;
  const { marginT = 4, marginB = 4, vAlign = 'middle' } = block;
  const px = pixels(edit.px);
  const text = editedText(edit);
  const layout = layoutText(text, char, para, place.width, 0, 'top', undefined, place.wrap);
  const h = place.grows && edit.isTyped ? Math.max(LOWEST, marginT + layout.h + SLACK + marginB) : place.h;
  const room = Math.max(1, h - marginT - marginB) - layout.h;
  const offset = marginT + (vAlign === 'top' ? 0 : vAlign === 'bottom' ? room : room / 2);
  // Text that is higher than its block begins above it.
  const above = Math.max(0, -offset);
  const start = offset + above;
  parts.frame.style.marginTop = px(-above);
  parts.editor.style.paddingTop = px(start);

  if (!edit.isComposing) settleBlocks(parts.editor, (char.size ?? 12) * edit.px);
  if (place.wrap) breakLines(parts, text, layout.lines, style, place, start, edit.px);
  showBackdrop(parts.backdrop, layout, style, theme, place, start, edit.px);
}

function showBackdrop(
  { style: css }: HTMLElement,
  layout: TextLayout,
  { block }: FullStyle,
  theme: ResolvedTheme,
  place: TextPlace,
  start: number,
  perPoint: number,
): void {
  const lines = layout.lines.filter(line => line.runs.length > 0);
  const [first] = lines;
  const last = lines.at(-1);
  css.display = block.background && first ? 'block' : 'none';
  if (!block.background || !first || !last) return;
  const px = pixels(perPoint);
  const left = Math.min(...lines.map(line => line.x)) - 2;
  const right = Math.max(...lines.map(line => line.x + line.w)) + 2;
  const top = first.y - first.ascent - 1;
  css.left = px((block.marginL ?? 4) - place.overhang + left);
  css.top = px(start + top);
  css.width = px(right - left);
  css.height = px(last.y + last.descent + 1 - top);
  css.background = resolveColor(block.background, theme, '#ffffff');
  css.opacity = String(1 - (block.bgTransparency ?? 0));
}

/** So much wider than its text a line may be, in parts of the letters' height: less than any letter. */
const PLAY = 0.12;

/** Where a line gets no more room than up to a depth, all in points. */
interface Band {
  from: number;
  to: number;
  depth: number;
}

/**
 * The web engine would break lines behind hyphens too, and let no word stand over. So lines may end anywhere in the
 * editor, but each that goes on in the next gets no more room than its text needs.
 */
function breakLines(
  parts: FlowParts,
  { paras }: RichText,
  lines: readonly LayoutLine[],
  { char, para, block }: FullStyle,
  place: TextPlace,
  start: number,
  perPoint: number,
): void {
  const blocks = parts.editor.children;
  const styles = paras.map(({ s }): ParaStyle => ({ ...para, ...s }));
  const aligns = new Set(styles.map(({ align = 'center' }) => align));
  // Floats that don't fit beside each other would stand below each other.
  const shares = aligns.size > 1 || aligns.has('center') ? [0.5, 0.5] : aligns.has('right') ? [1, 0] : [0, 1];
  const widths = shares.map(share => share * place.w);
  const bands: [Band[], Band[]] = [[], []];
  let y = start;
  lines.forEach((line, i) => {
    const { align = 'center', lineSpacing = 1.2, spaceBefore = 0, spaceAfter = 0 } = styles[line.para]!;
    const size = Math.max(
      line.ascent + line.descent,
      blockSize(blocks[line.para], (char.size ?? 12) * perPoint) / perPoint,
    );
    const height = size * lineSpacing;
    if (i > 0 && lines[i - 1]!.para !== line.para) y += spaceBefore;
    const isLast = lines[i + 1]?.para !== line.para;
    if (!isLast && align !== 'justify') {
      const [from, to] = [y + 0.3 * height, y + 0.7 * height];
      const play = PLAY * (line.ascent + line.descent) * (align === 'center' ? 0.5 : 1);
      const left = (block.marginL ?? 4) + line.x;
      if (align !== 'left') bands[0].push({ from, to, depth: Math.min(widths[0]!, left - play) });
      if (align !== 'right') bands[1].push({ from, to, depth: Math.min(widths[1]!, place.w - left - line.w - play) });
    }
    y += height + (isLast ? spaceAfter : 0);
  });
  shapeFloat(parts.left, bands[0], widths[0]!, y, perPoint, false);
  shapeFloat(parts.right, bands[1], widths[1]!, y, perPoint, true);

  // What was pasted may stand otherwise than thought: then its lines end as the web engine likes.
  parts.editor.classList.remove('loose');
  const last = blocks[blocks.length - 1];
  const bottom = last instanceof HTMLElement ? last.offsetTop + last.offsetHeight : 0;
  const isLoose = Math.abs(bottom / perPoint - y) > 0.6 * (char.size ?? 12);
  if (!isLoose) return;
  parts.editor.classList.add('loose');
  for (const float of [parts.left, parts.right]) float.style.display = 'none';
}

function shapeFloat(
  { style: css }: HTMLElement,
  bands: readonly Band[],
  width: number,
  height: number,
  perPoint: number,
  isRight: boolean,
): void {
  const px = pixels(perPoint);
  const x = (depth: number) => px(isRight ? width - Math.max(0, depth) : Math.max(0, depth));
  const corners = bands.flatMap(({ from, to, depth }) => [
    `${x(0)} ${px(from)}`,
    `${x(depth)} ${px(from)}`,
    `${x(depth)} ${px(to)}`,
    `${x(0)} ${px(to)}`,
  ]);
  css.display = corners.length > 0 ? 'block' : 'none';
  css.width = px(width);
  css.height = px(height);
  css.shapeOutside = corners.length > 0 ? `polygon(${[`${x(0)} 0`, ...corners].join(', ')})` : 'none';
}
