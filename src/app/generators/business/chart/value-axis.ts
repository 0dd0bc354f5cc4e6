import { withDecimalSign } from '../../../lib/region.ts';
import { fmtNumber } from './number-format.ts';

/** A value axis whose ends are whole steps. */
export interface ValueAxis {
  min: number;
  max: number;
  step: number;
}

/** About a quarter of the range, as a round number. */
function niceStep(range: number): number {
  const power = 10 ** Math.floor(Math.log10(range / 4));
  const share = range / 4 / power;
  return power * ([1, 2, 2.5, 5].find(nice => share <= nice) ?? 10);
}

/** The axis for values between the two; it reaches 0, or as far as `zero` says. Its steps are no smaller than `least`. */
export function axisRange(lo: number, hi: number, zero = 0, least = 0): ValueAxis {
  const [from, to] = [Math.min(zero, lo), Math.max(zero, hi)];
  if (from === to) return { min: 0, max: 1, step: 0.25 };
  const step = Math.max(least, niceStep(to - from));
  return {
    min: Math.floor(from / step + 1e-9) * step,
    max: Math.ceil(to / step - 1e-9) * step || step,
    step,
  };
}

/**
 * The axis for points that lie between the two: it reaches 0 only where that is no further away than they are apart. One of
 * whole numbers, such as years, has no parts of them.
 */
export function fittingRange(values: readonly number[], isWhole = false): ValueAxis {
  const [lo, hi] = values.reduce(
    ([lo, hi], value) => [Math.min(lo, value), Math.max(hi, value)],
    [Infinity, -Infinity],
  );
  if (lo > hi) return axisRange(0, 0);
  const isFar = hi > lo && Math.min(Math.abs(lo), Math.abs(hi)) > hi - lo && lo * hi > 0;
  return axisRange(lo, hi, isFar ? lo : 0, isWhole ? 1 : 0);
}

/** The values of the axis with a line or label; a handful, however large they are. */
export function axisTicks({ min, max, step }: ValueAxis): number[] {
  const first = Math.round(min / step);
  return Array.from({ length: Math.round((max - min) / step) + 1 }, (_, i) => (first + i) * step);
}

/** What an axis writes at a tick: without a format with as many decimals as its step has, and years in full. */
export function tickLabel(value: number, format?: string, step = Infinity): string {
  if (format) return fmtNumber(value, format);
  const exact = (n: number) => withDecimalSign(String(Number(n.toPrecision(12))));
  return Math.abs(value) >= 1000 && step >= 100 ? `${exact(value / 1000)}k` : exact(value);
}
