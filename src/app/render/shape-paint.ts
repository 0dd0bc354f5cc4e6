import type { VNode } from 'preact';
import { wayIntoBox } from '../core/model/frame.ts';
import type { FullStyle, Point, Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';

/** What the parts of one shape's drawing share. */
export interface ShapePaint {
  ctx: RenderContext;
  shape: Shape;
  style: FullStyle;
  /** Replaces the shape's colours. */
  layerColor?: string;
  /** Gradients, patterns, filters and clips that the drawing refers to; each part adds its own. */
  defs: VNode[];
}

/** The id of a definition of the shape, unique in the SVG document. */
export const defId = ({ ctx, shape }: Pick<ShapePaint, 'ctx' | 'shape'>, suffix: string): string =>
  `${ctx.prefix}${shape.id}${suffix}`;

/** Gives a way on the page as it is in the shape's box. */
export const intoBoxOf =
  ({ ctx, shape }: Pick<ShapePaint, 'ctx' | 'shape'>) =>
  (way: Point): Point =>
    wayIntoBox(ctx.page, shape, way);

/** The attributes of an invisible outline that widens a path for the pointer; nothing when none is wanted. */
export function hitStroke({ hitW }: RenderContext, factor = 1): HitStroke | undefined {
  if (!hitW || hitW < 0) return undefined;
  return { fill: 'none', stroke: 'transparent', 'stroke-width': hitW * factor, 'pointer-events': 'stroke' };
}

interface HitStroke {
  fill: 'none';
  stroke: 'transparent';
  'stroke-width': number;
  'pointer-events': 'stroke';
}

/** How round the plate of an icon is, in shares of its shorter side. */
export const ICON_PLATE = 0.12;
