import type { Rect, ResolvedPath, Segments, TextItem } from '../../../core/types/index.ts';
import { strokePath } from '../../colored-paths.ts';
import type { Chart } from './record.ts';

/** A part of a chart: paths and the texts above them. */
export interface Figure {
  paths: ResolvedPath[];
  items: TextItem[];
}

/** Draws the data of a chart into its plot area. */
export type Plot = (chart: Chart, area: Rect) => Figure;

export const gridline = (segs: Segments, color = '#d9d9d9'): ResolvedPath => strokePath(segs, color, 0.5);

/** A value above the middle of what it belongs to. */
export const labelAbove = (x: number, y: number, text: string): TextItem => ({
  x: x - 0.3,
  y: y - 0.24,
  w: 0.6,
  h: 0.18,
  text,
  size: 7,
  color: '@dk1',
});
