import type { Shape } from '../../core/types/index.ts';
import { letterScale } from '../letter-scale.ts';

/** How much larger than usual the letters of a class or a table are meant to be: as much as those of its name. */
export const nameScale = (shape: Pick<Shape, 'style'>): number => letterScale(shape, 9);

/**
 * How much larger than usual its rows are drawn: no larger than they have room for in a box of height `h`. `usual` is the
 * height that all of them need with letters of the usual size.
 */
export const rowScale = (shape: Pick<Shape, 'style'>, h: number, usual: number): number =>
  Math.min(nameScale(shape), Math.max(1, h / usual));
