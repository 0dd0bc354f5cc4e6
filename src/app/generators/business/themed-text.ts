import type { TextItem } from '../../core/types/index.ts';

/** A text in the theme's dark colour, centred unless it says otherwise. */
export const themeText = (
  x: number,
  y: number,
  w: number,
  h: number,
  text: string,
  size = 7,
  more?: Partial<TextItem>,
): TextItem => ({ x, y, w, h, text, size, color: '@dk1', ...more });
