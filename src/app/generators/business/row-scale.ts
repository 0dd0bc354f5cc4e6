import type { Shape } from '../../core/types/index.ts';
import { letterScale } from '../letter-scale.ts';

/** How much larger than usual the rows of a class or a table are: as much as the letters of its name. */
export const rowScale = (shape: Pick<Shape, 'style'>): number => letterScale(shape, 9);
