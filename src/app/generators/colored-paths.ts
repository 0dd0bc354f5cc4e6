import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { ColorRef, ResolvedPath, Segments } from '../core/types/index.ts';

const { P } = PATH_KIT;

/** An area in a colour of its own, usually without outline. */
export const fillPath = (
  segs: Segments,
  color: ColorRef,
  fill = true,
  stroke = false,
  more?: Partial<ResolvedPath>,
): ResolvedPath => ({ ...P(segs, 'norm', fill, stroke), color, ...more });

/** A line in a colour and a width in points of its own; `dash` is a line pattern number. */
export const strokePath = (segs: Segments, strokeColor: ColorRef, strokeW = 0.75, dash?: number): ResolvedPath => ({
  ...P(segs, 'line', false),
  strokeColor,
  strokeW,
  ...(dash !== undefined && { dash }),
});
