import type { Shape } from '../core/types/index.ts';

/** How much larger than usual the letters of a shape are; `usual` is the font size of its master in points. */
export const letterScale = ({ style }: Pick<Shape, 'style'>, usual: number): number =>
  (style?.char?.size || usual) / usual;
