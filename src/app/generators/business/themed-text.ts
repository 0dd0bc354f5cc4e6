import type { TextItem } from '../../core/types/index.ts';
import { fitsInLines, fittingSize } from '../text-width.ts';

/** A text in the theme's dark colour, centred unless it says otherwise, and smaller where its box is small. */
export const themeText = (
  x: number,
  y: number,
  w: number,
  h: number,
  text: string,
  size = 7,
  more?: Partial<TextItem>,
): TextItem => {
  const lines = text.split('\n');
  const longest = lines.reduce((a, b) => (b.length > a.length ? b : a));
  return { x, y, w, h, text, size: fittingSize(longest, size, w, h / lines.length), color: '@dk1', ...more };
};

/** The least size of letters that are still read, in points. */
const LEGIBLE = 5;

/** The same, broken between words where it is longer than its box. */
export function themeParagraph(...[x, y, w, h, text, size = 7, more]: Parameters<typeof themeText>): TextItem {
  for (let smaller = size; smaller >= LEGIBLE; smaller -= 0.5) {
    const lines = Math.floor((60 * h) / smaller);
    if (fitsInLines(text, smaller, w, lines)) return { ...themeText(x, y, w, h, text, size, more), size: smaller };
  }
  return themeText(x, y, w, h, text, size, more);
}
