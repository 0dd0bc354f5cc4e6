import { stretchRules } from '../registries/rules.ts';
import type { Shape } from '../types/index.ts';
import { mappedPoints } from './line-points.ts';

/**
 * How much longer a shape's own sides become in a frame that is stretched: one that stands across swaps the factors, and
 * between the two they are shared out by the angle, so that a diamond stays one.
 */
export function sideFactors({ angle = 0 }: Shape, fx: number, fy: number): { w: number; h: number } {
  if (angle % 180 === 0 || fx === fy) return { w: fx, h: fy };
  if (angle % 90 === 0) return { w: fy, h: fx };
  const level = Math.cos((angle * Math.PI) / 180) ** 2;
  return { w: fx ** level * fy ** (1 - level), h: fx ** (1 - level) * fy ** level };
}

/** What changes in a shape when the frame that it lies in is stretched. */
export function stretched(shape: Shape, fx: number, fy: number): Partial<Shape> {
  const placed = { x: shape.x * fx, y: shape.y * fy };
  if (shape.kind !== 'line') {
    const by = sideFactors(shape, fx, fy);
    const sides = { ...placed, w: shape.w * by.w, h: shape.h * by.h };
    return Object.assign(sides, ...stretchRules.map(rule => rule(shape, by)));
  }
  const points = mappedPoints(shape, p => ({ x: p.x * fx, y: p.y * fy }));
  return { ...placed, w: shape.w * fx, h: shape.h * fy, ...points };
}
