import type { VNode } from 'preact';
import { inflateRect } from '../core/geometry/rect.ts';
import type { Rect } from '../core/types/index.ts';
import { round5 } from './round.ts';

/** The outlines that effects follow, as path data, and what they cover. */
export interface Outline {
  d: string;
  bounds: Rect;
}

/**
 * A blur that reaches `room` inches beyond an outline. Its region is given in inches, since one in parts of the outline's
 * box would cut off the blurs of small and flat shapes.
 */
export function blurFilter(id: string, deviation: number, { bounds }: Outline, room: number): VNode {
  const { x, y, w, h } = inflateRect(bounds, room);
  return (
    <filter id={id} filterUnits="userSpaceOnUse" x={round5(x)} y={round5(y)} width={round5(w)} height={round5(h)}>
      <feGaussianBlur stdDeviation={round5(deviation)} />
    </filter>
  );
}
