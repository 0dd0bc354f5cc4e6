import type { Shape } from '../types/index.ts';

/** Whether a shape is the title, a lane or a phase of a chart: what steps stand on, and no step. */
export const isChartPart = ({ sol }: Pick<Shape, 'sol'>): boolean => sol !== undefined && 'cff' in sol;
