import type { ComponentType } from 'preact';
import type { Point } from '../../core/types/index.ts';

/** What lies under the pointer: a handle, an arrow that connects to the next shape, a shape, or nothing. */
export interface Hit {
  /** `data-handle` and `data-index` of a handle. */
  handle?: string;
  index?: number;
  /** The shape of an AutoConnect arrow and where it points. */
  ac?: string;
  acDir?: Direction;
  /** The innermost shape. */
  sid?: string;
}

export type Direction = 'up' | 'right' | 'down' | 'left';

/**
 * Views drawn over the page, in canvas pixels from its top-left corner: the text editor, spelling marks. A press inside
 * an element with `data-own-pointer` is left to that element.
 */
export const canvasLayers: ComponentType[] = [];

/** Asked for a right click, with the shape hit and the canvas point; the menu is the answerer's business. */
export const contextMenuHooks: ((event: MouseEvent, hit: Hit, at: Point) => void)[] = [];

/** Told of every double-click, with what was hit and the canvas point. */
export const doubleClickHooks: ((event: MouseEvent, hit: Hit, at: Point) => void)[] = [];
