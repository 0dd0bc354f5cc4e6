import type { VNode } from 'preact';
import { inflateRect } from '../core/geometry/rect.ts';
import type { Outline } from './outline-blur.tsx';
import { round5 } from './round.ts';
import { defId, type ShapePaint } from './shape-paint.ts';

/** The id of the group that holds a shape's geometry and picture, for what is made from it. */
export const geometryId = (paint: ShapePaint): string => defId(paint, '-geo');

export interface SilhouetteLook {
  color: string;
  /** 0..1 */
  opacity: number;
  /** The rest in inches. */
  blur: number;
  /** How much larger than the picture it is. */
  growth?: number;
  offset?: { x: number; y: number };
}

/** All that can be seen of a picture in one colour: its shadow or glow, also where the picture is transparent in places. */
export function silhouette(paint: ShapePaint, suffix: string, { bounds }: Outline, look: SilhouetteLook): VNode {
  const { color, opacity, blur, growth = 0, offset: { x, y } = { x: 0, y: 0 } } = look;
  const id = defId(paint, suffix);
  const region = inflateRect(bounds, 3 * blur + growth + 0.1);
  paint.defs.push(
    <filter
      id={id}
      filterUnits="userSpaceOnUse"
      x={round5(region.x)}
      y={round5(region.y)}
      width={round5(region.w)}
      height={round5(region.h)}
      color-interpolation-filters="sRGB"
    >
      {growth > 0 && <feMorphology in="SourceAlpha" operator="dilate" radius={round5(growth)} result="a" />}
      <feGaussianBlur in={growth > 0 ? 'a' : 'SourceAlpha'} stdDeviation={round5(blur)} result="b" />
      <feFlood flood-color={color} flood-opacity={round5(opacity)} />
      <feComposite in2="b" operator="in" />
    </filter>,
  );
  return (
    <use
      key={suffix}
      href={`#${geometryId(paint)}`}
      transform={x || y ? `translate(${round5(x)} ${round5(y)})` : undefined}
      filter={`url(#${id})`}
      pointer-events="none"
    />
  );
}
