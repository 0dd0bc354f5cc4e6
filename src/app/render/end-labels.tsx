/*
 * Turns the texts that `endTexts` places along a line's route into SVG text elements, in the order
 * it gives them.
 */
import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { endTexts, type LineEnds } from '../core/model/end-texts.ts';
import { routePoints } from '../core/model/frame.ts';
import { cssFontFamily } from '../core/text/measure.ts';
import type { CharStyle, Shape } from '../core/types/index.ts';
import { round5 } from './round.ts';
import { anchorIn, type Mirror, mirrorAbout } from './text-turn.ts';

/** The texts at the ends of a line. */
export function endLabels(line: Shape, char: CharStyle, ends: LineEnds, color: string, mirror?: Mirror): VNode[] {
  // With a mirror, each text is turned about its own point, so it stays at its place on the line,
  // and its anchor is adapted too. Without one, no `transform` is written.
  return endTexts(routePoints(line), ends, char.size).map(({ key, text, at: { x, y }, anchor, size }) => (
    <text
      key={key}
      class="end-label"
      x={round5(x)}
      y={round5(y)}
      transform={mirror && svgMatrix(mirrorAbout(mirror, x, y))}
      font-size={round5(size)}
      font-family={cssFontFamily(char.font)}
      fill={color}
      text-anchor={anchorIn(mirror, anchor)}
      dominant-baseline="central"
    >
      {text}
    </text>
  ));
}
