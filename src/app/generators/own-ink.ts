import type { Shape, TextItem } from '../core/types/index.ts';

/** The texts in the font colour that somebody gave the shape; white ones stand on colours of the figure and stay so. */
export function inOwnInk(items: TextItem[], { style }: Pick<Shape, 'style'>): TextItem[] {
  const color = style?.char?.color;
  return color ? items.map(item => (item.color === 'light' ? item : { ...item, color })) : items;
}
