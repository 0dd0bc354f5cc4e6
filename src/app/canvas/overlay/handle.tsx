import type { Point } from '../../core/types/index.ts';

/** The side of the handles at the ends of lines and around boxes, in pixels. */
export const HANDLE_SIZE = 7;

interface Props {
  /** What the handle does; the canvas starts the drag of that name. */
  name: string;
  index?: number;
  /** Canvas pixels. */
  at: Point;
  class: string;
  size?: number;
  tip?: string;
}

/** A square that can be dragged. */
export function SquareHandle({ name, index, at, class: look, size = 8, tip }: Props) {
  return (
    <rect
      class={`handle ${look}`}
      data-handle={name}
      data-index={index}
      data-tip={tip}
      x={at.x - size / 2}
      y={at.y - size / 2}
      width={size}
      height={size}
    />
  );
}

/** The same standing on a corner. */
export function DiamondHandle({ name, index, at: { x, y }, class: look, size = 8, tip }: Props) {
  const r = size * 0.7;
  return (
    <path
      class={`handle ${look}`}
      data-handle={name}
      data-index={index}
      data-tip={tip}
      d={`M${x} ${y - r}l${r} ${r}l${-r} ${r}l${-r} ${-r}z`}
    />
  );
}
