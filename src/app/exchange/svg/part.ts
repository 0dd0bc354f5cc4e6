import type { Matrix } from '../../core/types/index.ts';
import type { CssColor } from '../../lib/css-color.ts';

/** An element that is drawn. */
export interface Part {
  element: SVGGraphicsElement;
  /** From the element's own coordinates to those of the drawing's view box. */
  matrix: Matrix;
}

/** Gives the colour of a fill or stroke as the web engine states it; nothing when there is nothing to see. */
export type Paint = (value: string, opacity: number) => CssColor | undefined;
