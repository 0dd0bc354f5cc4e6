import { polylineToSegs } from '../../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { tintRef } from '../../../core/theme/color.ts';
import type { Point, TextItem } from '../../../core/types/index.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';
import { type Figure, gridline, type Plot } from './figure.ts';
import { seriesColor, valueAt } from './record.ts';
import { axisRange, axisTicks, tickLabel } from './value-axis.ts';

const { line, ellipse } = PATH_KIT;

/** One spoke for each category, the first to the top and the others clockwise. */
export const drawRadar: Plot = (chart, { x, y, w, h }) => {
  const { categories, series } = chart;
  const count = Math.max(3, categories.length);
  const spokes = Array.from({ length: count }, (_, k) => -Math.PI / 2 + (2 * Math.PI * k) / count);
  const R = Math.max(0, Math.min(w, h) / 2 - 0.15);
  const center = { x: x + w / 2, y: y + h / 2 + 0.05 };
  const all = series.flatMap(one => categories.map((_, i) => valueAt(one, i)));
  const axis = axisRange(
    0,
    all.reduce((most, value) => Math.max(most, value), 0),
  );
  const at = (angle: number, r: number): Point => ({
    x: center.x + r * Math.cos(angle),
    y: center.y + r * Math.sin(angle),
  });
  const radius = (value: number) => (R * (Math.max(axis.min, value) - axis.min)) / (axis.max - axis.min);

  const figure: Figure = { paths: [], items: [] };
  const { paths, items } = figure;
  for (const value of axisTicks(axis).slice(1)) {
    const ring = spokes.map(angle => at(angle, radius(value)));
    if (chart.gridlines !== false) paths.push(gridline(polylineToSegs(ring, true)));
    const label = { x: center.x + 0.03, y: ring[0]!.y - 0.09, w: 0.6, h: 0.18, text: tickLabel(value, chart.numFmt) };
    items.push({ ...label, size: 6, align: 'left', color: 'dim' });
  }
  spokes.forEach((angle, k) => {
    paths.push(strokePath(line(center, at(angle, R)), '#bfbfbf', 0.5));
    items.push(spokeName(center, angle, R, String(categories[k] ?? '')));
  });
  series.forEach((one, i) => {
    const points = spokes.map((angle, k) => at(angle, radius(valueAt(one, k))));
    const color = seriesColor(chart, i);
    const outline = polylineToSegs(points, true);
    if (series.length === 1) paths.push(fillPath(outline, tintRef(color, 70)));
    paths.push(strokePath(outline, color, 1.75));
    for (const p of points) paths.push(fillPath(ellipse(p.x, p.y, 0.03, 0.03), color));
  });
  return figure;
};

const spokeName = (center: Point, angle: number, R: number, text: string): TextItem => ({
  x: center.x + (R + 0.18) * Math.cos(angle) - 0.45,
  y: center.y + (R + 0.14) * Math.sin(angle) - 0.1,
  w: 0.9,
  h: 0.2,
  text,
  size: 7,
  color: '@dk1',
});
