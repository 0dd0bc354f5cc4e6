import type { FillStyle, GradientStop } from '../../core/types/index.ts';

/** The stops of a gradient as files hold them: each has its own transparency, and there is none for the whole fill. */
export function stopsOf({ gradient, transparency: whole = 0 }: FillStyle): GradientStop[] {
  const stops = gradient?.stops ?? [];
  if (!whole) return stops;
  return stops.map(stop => ({ ...stop, transparency: 1 - (1 - whole) * (1 - (stop.transparency ?? 0)) }));
}
