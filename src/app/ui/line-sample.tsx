/*
 * Draws a small SVG of one horizontal line, laid out in inches, with the dashes and arrowheads of
 * the given style.
 */
import { segsToPath } from '../core/geometry/path.ts';
import type { LineStyle } from '../core/types/index.ts';
import { addArrowheads } from '../render/line-ends.tsx';
import { dashArray, isDotted } from '../render/line-patterns.ts';
import './line-sample.css';

/** Inches. */
const WIDTH = 0.6;
const HEIGHT = 0.16;

/** A short line in a style, for lists from which one is chosen. */
export function LineSample(style: LineStyle) {
  // The style is spread last, so its own values win over these defaults.
  const line = { pattern: 1, weight: 1.25, ...style };
  const margin = 0.03;
  const { segs, heads } = addArrowheads(
    line,
    [
      [0, margin, HEIGHT / 2],
      [1, WIDTH - margin, HEIGHT / 2],
    ],
    'currentColor',
  );
  // The viewBox counts inches at 96 pixels each, giving 57.6 by 15.36 pixels. A weight of 1.25
  // becomes 1.25 / 72 = 0.017 inches, about 1.7 pixels.
  return (
    <svg
      class="line-sample"
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      width={WIDTH * 96}
      height={HEIGHT * 96}
      aria-hidden="true"
    >
      <path
        d={segsToPath(segs)}
        fill="none"
        stroke="currentColor"
        stroke-width={line.weight / 72}
        stroke-linecap={isDotted(line.pattern) ? 'round' : 'butt'}
        stroke-dasharray={dashArray(line.pattern, line.weight)}
      />
      {heads}
    </svg>
  );
}
