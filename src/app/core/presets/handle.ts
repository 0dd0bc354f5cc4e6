import type { Point } from '../types/geometry.ts';
import { presetDefaults } from './geometry.ts';
import { type Adjusts, ANGLE_UNIT, presetGuides } from './guides.ts';
import type { Operand, PresetHandle } from './shape.ts';
import { PRESET_SHAPES } from './shapes.generated.ts';

/** Limits wider than a full turn count as none. */
const WIDEST_RANGE = 360 * ANGLE_UNIT;
const PASSES = 3;
const SCAN_STEPS = 40;
const NARROWING_STEPS = 30;

type Axis = [adjust: string | undefined, min: Operand, max: Operand];

const axesOf = (handle: PresetHandle): Axis[] =>
  handle.t === 'xy'
    ? [
        [handle.gx, handle.minX ?? -1_000_000, handle.maxX ?? 1_000_000],
        [handle.gy, handle.minY ?? -1_000_000, handle.maxY ?? 1_000_000],
      ]
    : [
        // With another angle, the nearest radius would be that of the other side.
        [handle.ga, handle.minA ?? 0, handle.maxA ?? 21_600_000],
        [handle.gr, handle.minR ?? 0, handle.maxR ?? 1_000_000],
      ];

/**
 * The adjust values of a preset shape that bring one of its handles as near as can be to `target`, a point in inches
 * of the shape's own box. Gives all of the shape's adjust values, or the given ones as they are when there is no such
 * handle.
 */
export function dragPresetHandle(
  name: string,
  w: number,
  h: number,
  adjusts: Adjusts,
  index: number,
  target: Point,
): Adjusts {
  const shape = Object.hasOwn(PRESET_SHAPES, name) ? PRESET_SHAPES[name] : undefined;
  const handle = shape?.ah[index];
  if (!shape || !handle) return adjusts;
  const width = Math.max(w, 1e-6);
  const height = Math.max(h, 1e-6);
  const working = { ...presetDefaults(name), ...adjusts };
  const guides = presetGuides(shape, width, height);
  const limit = guides(working);
  const axes = axesOf(handle).map(([adjust, min, max]) => {
    const limits = [limit(min), limit(max)] as const;
    return { adjust, lo: Math.min(...limits), hi: Math.max(...limits) };
  });

  const pointAt = (adjust: string, candidate: number): Point => {
    const value = guides({ ...working, [adjust]: candidate });
    return { x: value(handle.x), y: value(handle.y) };
  };

  const errorOf = (adjust: string, candidate: number) => {
    working[adjust] = candidate;
    const value = guides(working);
    return Math.hypot(value(handle.x) - target.x, value(handle.y) - target.y);
  };

  for (let pass = 0; pass < PASSES; pass++) {
    for (const { adjust, lo, hi } of axes) {
      if (!adjust) continue;
      if (hi - lo > WIDEST_RANGE) {
        working[adjust] = nearestOnLine(candidate => pointAt(adjust, candidate), target) ?? working[adjust] ?? 0;
        continue;
      }
      working[adjust] = nearest(candidate => errorOf(adjust, candidate), lo, hi, working[adjust] ?? lo);
    }
  }
  return working;
}

/** Handles without limits move evenly with their value, so that two of their points tell the value for any other. */
function nearestOnLine(pointAt: (candidate: number) => Point, target: Point): number | undefined {
  const span = 100_000;
  const from = pointAt(0);
  const to = pointAt(span);
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const length = dx * dx + dy * dy;
  if (length === 0) return undefined;
  return Math.round((span * ((target.x - from.x) * dx + (target.y - from.y) * dy)) / length);
}

/** The value between `lo` and `hi` with the smallest error, or `current` when none is better. */
function nearest(errorOf: (candidate: number) => number, lo: number, hi: number, current: number): number {
  const step = (hi - lo) / SCAN_STEPS;
  let best = current;
  let bestError = errorOf(current);
  for (let i = 0; i <= SCAN_STEPS; i++) {
    const candidate = lo + step * i;
    const error = errorOf(candidate);
    if (error < bestError) {
      best = candidate;
      bestError = error;
    }
  }
  let from = Math.max(lo, best - step);
  let to = Math.min(hi, best + step);
  for (let i = 0; i < NARROWING_STEPS; i++) {
    const left = from + 0.382 * (to - from);
    const right = from + 0.618 * (to - from);
    if (errorOf(left) < errorOf(right)) to = right;
    else from = left;
  }
  const middle = (from + to) / 2;
  return errorOf(middle) < bestError ? middle : best;
}
