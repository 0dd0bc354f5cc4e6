import type { Point, Shape } from '../types/index.ts';

/** Control handles are measured from the bottom left corner of their box, all else in a box from the top left: turns one into the other. */
export const controlPlace = ({ h }: Pick<Shape, 'h'>, { x, y }: Point): Point => ({ x, y: h - y });
