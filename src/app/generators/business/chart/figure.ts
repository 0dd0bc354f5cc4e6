import type { Rect, ResolvedPath, Segments, TextItem } from '../../../core/types/index.ts';
import { strokePath } from '../../colored-paths.ts';
import type { Chart } from './record.ts';

/** A part of a chart: paths and the texts above them. */
export interface Figure {
  paths: ResolvedPath[];
  items: TextItem[];
  /** How many numbers have found no room, where the chart shows numbers. */
  missing?: number;
}

/** Draws the data of a chart into its plot area; `beside` is the width of what stands left of that. */
export type Plot = (chart: Chart, area: Rect, beside: number) => Figure;

export const gridline = (segs: Segments, color = '#d9d9d9'): ResolvedPath => strokePath(segs, color, 0.5);
