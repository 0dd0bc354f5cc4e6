/*
 * Draws the series of a radar chart as closed outlines around one center. The room that the names
 * need sets the radius first; radius and axis range then give the scale that rings and points
 * share. Rings are added before spokes and spokes before series, so the outlines come after the
 * grid.
 */
import { polylineToSegs } from '../../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { tintRef } from '../../../core/theme/color.ts';
import type { Point, Rect, TextItem } from '../../../core/types/index.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';
import { measuredWidth } from '../../text-width.ts';
import { type Figure, gridline, type Plot } from './figure.ts';
import { seriesColor, valueAt } from './record.ts';
import { axisRange, axisTicks, tickLabel } from './value-axis.ts';

const { line, ellipse } = PATH_KIT;

/** One spoke for each category, the first to the top and the others clockwise. */
export const drawRadar: Plot = (chart, { x, y, w, h }) => {
  const { categories, series } = chart;
  // Two categories still get three spokes, so that the outline encloses a surface; the third has
  // an empty name, and a missing value there counts as 0.
  const count = Math.max(3, categories.length);
  const spokes = Array.from({ length: count }, (_, k) => -Math.PI / 2 + (2 * Math.PI * k) / count);
  const names = spokes.map((_, k) => String(categories[k] ?? ''));
  // Names at the sides may break at spaces, so the widest single word sets the room, not the whole
  // name.
  const beside = spokes.flatMap((angle, k) => (isAside(angle) ? names[k]!.split(/\s+/) : []));
  const highest = Math.max(0, h / 2 - 0.15);
  /** The radius that names of a size leave room for on both sides. */
  const radiusFor = (size: number) => {
    const widest = Math.max(0, ...beside.map(word => measuredWidth(word, size) + 0.04));
    return Math.max(0.15 * w, Math.min(highest, w / 2 - widest - 0.06));
  };
  // Takes the first size that keeps 90% of the radius the height allows: with `highest` at 1.35,
  // size 7 must leave 1.215, else 6 is tried, and then 5 is taken.
  const nameSize = [7, 6].find(size => radiusFor(size) >= 0.9 * highest) ?? 5;
  const R = Math.min(highest, radiusFor(nameSize));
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
  // A value below the axis is held at the center, since a negative radius would put its point on
  // the opposite side.
  const radius = (value: number) => (R * (Math.max(axis.min, value) - axis.min)) / (axis.max - axis.min);

  const figure: Figure = { paths: [], items: [] };
  const { paths, items } = figure;
  // Numbers of rings that lie close together would lie on each other.
  const every = Math.max(1, Math.ceil(0.09 / Math.max(0.01, radius(axis.step))));
  for (const value of axisTicks(axis).slice(1)) {
    const ring = spokes.map(angle => at(angle, radius(value)));
    if (chart.gridlines !== false) paths.push(gridline(polylineToSegs(ring, true)));
    // Rounding is needed because 0.3 / 0.1 falls just under 3. With rings 0.04 apart `every` is 3,
    // so each third ring is numbered.
    if (Math.round(value / axis.step) % every > 0) continue;
    const label = { x: center.x + 0.03, y: ring[0]!.y - 0.09, w: 0.6, h: 0.18, text: tickLabel(value, chart.numFmt) };
    items.push({ ...label, size: 6, align: 'left', color: 'dim' });
  }
  spokes.forEach((angle, k) => {
    paths.push(strokePath(line(center, at(angle, R)), '#bfbfbf', 0.5));
    items.push(spokeName(center, angle, R, names[k]!, nameSize, { x, y, w, h }));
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

/** Whether a spoke points more to a side than up or down. */
const isAside = (angle: number) => Math.abs(Math.cos(angle)) > 0.3;

/** A name beyond the end of its spoke: beside it, or above or below it. */
function spokeName(center: Point, angle: number, R: number, text: string, size: number, area: Rect): TextItem {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const name = { text, size, color: '@dk1' };
  const y = center.y + (R + 0.14) * sin - 0.1;
  if (!isAside(angle)) return { ...name, x: center.x + (R + 0.18) * cos - 0.6, y, w: 1.2, h: 0.2 };
  const end = center.x + (R + 0.06) * cos;
  const place = { ...name, y: center.y + (R + 0.06) * sin - 0.15, h: 0.3 };
  // The box ends at the edge of the area, and the alignment keeps the text next to its spoke.
  return cos > 0
    ? { ...place, x: end, w: area.x + area.w + 0.1 - end, align: 'left' }
    : { ...place, x: area.x, w: end - area.x, align: 'right' };
}
