import type { TextItem } from '../../core/types/index.ts';
import { fittingSize } from '../text-width.ts';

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
