import { measuringSurface, textWidth as trueWidth } from '../core/text/measure.ts';
import type { CharStyle } from '../core/types/index.ts';

const GAP = 0.06;

/** What a line of text may need in inches, with a little room: drawings may not depend on which fonts are there. */
export const textWidth = (text: string, size = 7): number => text.length * size * 0.0075 + GAP;

/** The widths of letters, in shares of the font size: of "i" and its like, of "m", of capitals and of all others. */
const LETTERS = [
  [/[\s'.,:;!|()[\]/\\fijlrtI-]/u, 0.36],
  [/[mwMW@%\u2e80-\uffff]/u, 1],
  [/[\p{Lu}&]/u, 0.72],
] as const;

/** What one line needs in inches: the width of its letters, which outside a window is an estimate. */
export const measuredWidth = (text: string, size: number, style: CharStyle = {}): number =>
  measuringSurface()
    ? trueWidth(text, style, size) / 72
    : [...text].reduce((sum, letter) => sum + (LETTERS.find(([like]) => like.test(letter))?.[1] ?? 0.57), 0) *
      (size / 72);

/** Whether a text breaks between words only, into so many lines at most. */
export function fitsInLines(text: string, size: number, width: number, lines: number): boolean {
  const fits = (part: string) => measuredWidth(part, size) <= 0.97 * width;
  let line = '';
  for (const word of text.split(/\s+/)) {
    if (!fits(word)) return false;
    const longer = line ? `${line} ${word}` : word;
    if (fits(longer)) line = longer;
    else {
      line = word;
      lines--;
    }
  }
  return lines > 0;
}

/** The text, or as much of it as fits into one line, with an ellipsis. */
export function inOneLine(text: string, size: number, width: number, style?: CharStyle): string {
  if (measuredWidth(text, size, style) <= width + 1e-6) return text;
  const letters = [...text];
  const cut = (length: number) => `${letters.slice(0, length).join('').trimEnd()}…`;
  let [least, most] = [0, letters.length - 1];
  while (least < most) {
    const middle = Math.ceil((least + most) / 2);
    if (measuredWidth(cut(middle), size, style) <= width) least = middle;
    else most = middle - 1;
  }
  return cut(least);
}

/** The size at which one line fits into a box, at most the usual one. */
export const fittingSize = (text: string, size: number, w: number, h: number): number =>
  Math.max(1, Math.min(size, 60 * h, w / (0.0072 * Math.max(1, text.length))));
