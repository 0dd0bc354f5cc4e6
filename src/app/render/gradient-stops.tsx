/*
 * Turns gradient stops into SVG stops in the same order; a transparency of 0.3 becomes opacity
 * 0.7, and without one the attribute is left out.
 */
import type { VNode } from 'preact';
import { resolveColor } from '../core/theme/color.ts';
import type { GradientStop, ResolvedTheme } from '../core/types/index.ts';
import { round5 } from './round.ts';

export const gradientStops = (theme: ResolvedTheme, stops: readonly GradientStop[], fallback: string): VNode[] =>
  stops.map(({ pos, color, transparency }, i) => (
    <stop
      key={i}
      offset={pos}
      stop-color={resolveColor(color, theme, fallback)}
      stop-opacity={transparency ? round5(1 - transparency) : undefined}
    />
  ));
