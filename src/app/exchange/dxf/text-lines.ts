import { apply, multiplyMatrix, rotateMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import type { Matrix, Point } from '../../core/types/index.ts';
import type { DxfTextItem } from './model.ts';

const OTHER_SIDE = { left: 'right', right: 'left', center: 'center' } as const;
const OTHER_END = { baseline: 'top', bottom: 'top', top: 'bottom', middle: 'middle' } as const;

/** A text as it is shown: a mirrored one stays in its place and can still be read. */
export function readable(item: DxfTextItem): DxfTextItem {
  const { rot, halign, valign, mirrored } = item;
  if (!mirrored) return item;
  if (Math.abs(rot) <= 90) return { ...item, mirrored: false, valign: OTHER_END[valign] };
  return { ...item, mirrored: false, rot: rot > 0 ? rot - 180 : rot + 180, halign: OTHER_SIDE[halign] };
}

/** The lines of a text, wrapped to its width by the usual width of letters. */
export function wrapCadText({ text, width, h }: Pick<DxfTextItem, 'text' | 'width' | 'h'>): string[] {
  const lines = text.split('\n');
  if (!width) return lines;
  const most = Math.max(1, Math.floor(width / (0.8 * h)));
  return lines.flatMap(line => {
    if (line.length <= most) return [line];
    const wrapped: string[] = [];
    for (const word of line.split(/\s+/)) {
      const last = wrapped.at(-1);
      if (last !== undefined && last.length + 1 + word.length <= most) wrapped[wrapped.length - 1] = `${last} ${word}`;
      else wrapped.push(word);
    }
    return wrapped;
  });
}

/** From one baseline to the next. */
export const pitchOf = ({ pitch, h }: DxfTextItem): number => pitch ?? (5 / 3) * h;

/** How far above its anchor a text has its first baseline. */
export function cadTextOffset(item: DxfTextItem, lines: number): number {
  const { valign, h } = item;
  const below = (lines - 1) * pitchOf(item);
  if (valign === 'top') return -h;
  if (valign === 'middle') return (below - h) / 2;
  if (valign === 'bottom') return lines > 1 ? below : 0.3 * h;
  return 0;
}

function charWidth(char: string): number {
  if (/[mw]/.test(char)) return 1.05;
  if (/\d/.test(char)) return 0.78;
  if (/[ilj.,:;'!|\s]/.test(char)) return 0.36;
  return /[\p{Lu}@%]/u.test(char) ? 0.95 : 0.72;
}

const widths = new Map<string, number>();

function widthOf(char: string): number {
  const width = widths.get(char) ?? charWidth(char);
  widths.set(char, width);
  return width;
}

/** The width of the longest line in drawing units, guessed. */
export function estimateTextWidth({ h, wf = 1 }: Pick<DxfTextItem, 'h' | 'wf'>, lines: readonly string[]): number {
  let longest = 0;
  for (const line of lines) {
    let width = 0;
    for (const char of line) width += widthOf(char);
    longest = Math.max(longest, width);
  }
  return longest * h * wf;
}

/** Left end of a text of some width beside its anchor. */
export const leftOf = ({ halign }: DxfTextItem, width: number): number =>
  halign === 'center' ? -width / 2 : halign === 'right' ? -width : 0;

/** From the frame of a text, in which y points up, to the drawing. */
export const textFrame = ({ x, y, rot }: DxfTextItem): Matrix =>
  multiplyMatrix(translateMatrix(x, y), rotateMatrix(-rot));

/** Letters of many fonts are wider than guessed, and accents higher than capital letters. */
const SPARE = 1.2;

/** The corners of a box around a text that nothing of it stands out of. */
export function textCorners(given: DxfTextItem): Point[] {
  const item = readable(given);
  const { h, span } = item;
  const lines = wrapCadText(item);
  const w = span ?? estimateTextWidth(item, lines) * SPARE;
  const left = leftOf(item, w);
  const baseline = cadTextOffset(item, lines.length);
  const top = baseline + h * SPARE;
  const bottom = baseline - (lines.length - 1) * pitchOf(item) - 0.3 * h;
  const M = textFrame(item);
  return [
    { x: left, y: bottom },
    { x: left + w, y: bottom },
    { x: left + w, y: top },
    { x: left, y: top },
  ].map(corner => apply(M, corner));
}
