import type { FillGradient, FillStyle, GradientStop } from '../../core/types/index.ts';

/** The stops of a gradient as files hold them: each has its own transparency, and there is none for the whole fill. */
export function stopsOf({ gradient, transparency: whole = 0 }: FillStyle): GradientStop[] {
  const stops = gradient?.stops ?? [];
  if (!whole) return stops;
  return stops.map(stop => ({ ...stop, transparency: 1 - (1 - whole) * (1 - (stop.transparency ?? 0)) }));
}

type Run = Pick<FillGradient, 'kind' | 'focus'>;

/** Where gradients run from, by the number that files have for it. */
const DIRECTIONS: Readonly<Record<number, Run>> = {
  0: { kind: 'linear' },
  1: { kind: 'radial', focus: 'br' },
  2: { kind: 'radial', focus: 'bl' },
  3: { kind: 'radial' },
  6: { kind: 'radial', focus: 'tr' },
  7: { kind: 'radial', focus: 'tl' },
  8: { kind: 'rect', focus: 'br' },
  9: { kind: 'rect', focus: 'bl' },
  10: { kind: 'rect' },
  11: { kind: 'rect', focus: 'tr' },
  12: { kind: 'rect', focus: 'tl' },
  13: { kind: 'path' },
};

export const gradientRun = (direction: number): Run => DIRECTIONS[direction] ?? { kind: 'radial' };

export function gradientDirection({ kind, focus = 'center' }: Run): number {
  const runs = Object.entries(DIRECTIONS).filter(([, run]) => run.kind === kind);
  const [direction] = runs.find(([, run]) => (run.focus ?? 'center') === focus) ?? runs[0]!;
  return Number(direction);
}
