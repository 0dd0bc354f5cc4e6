import { clamp } from '../../core/geometry/rect.ts';
import type { LayoutLine } from '../../core/text/layout-line.ts';
import type { FullStyle, ParaStyle, RichText } from '../../core/types/index.ts';
import { blockSize } from './block-lines.ts';
import { pixels } from './pixels.ts';
import type { TextPlace } from './place.ts';

/** The elements at both sides of the editor that lines flow around. */
export interface Rags {
  left: HTMLElement;
  right: HTMLElement;
}

/** The place of a text in its frame. */
export interface LineEndsPlace extends TextPlace {
  /** Where the first line begins, in points. */
  start: number;
  /** Pixels per point. */
  px: number;
  /** Blocks are left as they are: an input method is at work. */
  isComposing?: boolean;
}

/** Where a line gets no more room than up to a depth, all in points. */
interface Band {
  from: number;
  to: number;
  depth: number;
}

/**
 * Ends the lines of the editor where the drawing does. The web engine would break lines behind hyphens too, and knows no
 * word that stands over: so each line that goes on in the next gets little more room than its text needs.
 */
export function breakLines(
  editor: HTMLElement,
  rags: Rags,
  { paras }: RichText,
  lines: readonly LayoutLine[],
  { char, para, block }: FullStyle,
  { w, start, px, isComposing }: LineEndsPlace,
): void {
  const blocks = [...editor.children];
  const styles = paras.map(({ s }): ParaStyle => ({ ...para, ...s }));
  const [left, right]: [Band[], Band[]] = [[], []];
  const inWord = endsInWord(paras, lines);
  const cut = new Set(lines.filter((_, i) => inWord[i]).map(line => line.para));
  const plain = (char.size ?? 12) * px;
  let y = start;
  lines.forEach((line, i) => {
    const { align = 'center', lineSpacing = 1.2, spaceBefore = 0, spaceAfter = 0 } = styles[line.para]!;
    const height = Math.max(line.ascent + line.descent, blockSize(blocks[line.para], plain) / px) * lineSpacing;
    if (i > 0 && lines[i - 1]!.para !== line.para) y += spaceBefore;
    const next = lines[i + 1];
    const isLast = next?.para !== line.para;
    if (!isLast && align !== 'justify') {
      const [from, to] = [y + 0.3 * height, y + 0.7 * height];
      const play = playBehind(line, next, cut.has(line.para)) * (align === 'center' ? 0.5 : 1);
      const x = (block.marginL ?? 4) + line.x;
      if (align !== 'left') left.push({ from, to, depth: x - play });
      if (align !== 'right') right.push({ from, to, depth: w - x - line.w - play });
    }
    y += height + (isLast ? spaceAfter : 0);
  });
  // Floats that don't fit beside each other would stand below each other.
  const needs = [left, right].map(bands => Math.max(0, ...bands.map(({ depth }) => depth))) as [number, number];
  const share = Math.min(1, w / Math.max(1, needs[0] + needs[1]));
  const [leftWidth, rightWidth] = [share * needs[0], share * needs[1]];
  shapeFloat(rags.left, left, leftWidth, y, px, false);
  shapeFloat(rags.right, right, rightWidth, y, px, true);
  if (!isComposing) {
    for (const [i, element] of blocks.entries()) {
      element.classList.toggle('cut-words', cut.has(i));
      if (styles[i]?.align === 'justify')
        tighten(
          element,
          lines.filter(line => line.para === i),
          px,
        );
    }
  }

  // What was pasted may stand otherwise than thought: then its lines end as the web engine likes.
  if (editor.classList.contains('loose')) editor.classList.remove('loose');
  const last = blocks.at(-1);
  const bottom = last instanceof HTMLElement ? last.offsetTop + last.offsetHeight : 0;
  const isLoose = Math.abs(bottom / px - y) > 0.6 * (char.size ?? 12);
  if (!isLoose) return;
  editor.classList.add('loose');
  for (const float of [rags.left, rags.right]) float.style.display = 'none';
}

/** Words that are pressed together to fill their line have less room between them in the whole paragraph. */
function tighten(block: Element, lines: readonly LayoutLine[], px: number): void {
  const less = Math.min(0, ...lines.map(({ justify = 0 }) => justify));
  if (block instanceof HTMLElement) block.style.wordSpacing = less ? `${(less - 0.05) * px}px` : '';
}

/** For each line whether it ends inside a word that is too long for any line. */
function endsInWord(paras: RichText['paras'], lines: readonly LayoutLine[]): boolean[] {
  let text = '';
  let at = 0;
  return lines.map(({ para, runs }, i) => {
    if (para !== lines[i - 1]?.para) {
      text = paras[para]!.runs.map(({ t }) => t).join('');
      at = 0;
    } else at += /^\s*/.exec(text.slice(at))![0].length;
    for (const run of runs) at += run.tab ? 1 : run.text.length;
    return at < text.length && !/\s/.test(text[at]!);
  });
}

/** What can go to a line alone when its word is not cut. */
const PIECE = /^(?:[\p{L}\p{M}\p{N}]+|.)/u;

/**
 * How much more room than its text a line may get, in points: less than the next piece of text needs. The web engine
 * never measures quite as the drawing does.
 */
function playBehind({ ascent, descent }: LayoutLine, next: LayoutLine, isCut: boolean): number {
  const size = ascent + descent;
  const [first] = next.runs;
  const piece = first && PIECE.exec(first.text)?.[0];
  if (isCut || !piece) return 0.12 * size;
  return Math.min(size, 0.1 * size + (0.5 * first.w * piece.length) / first.text.length);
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
  const x = (depth: number) => {
    const taken = clamp(depth, 0, width);
    return px(isRight ? width - taken : taken);
  };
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
