import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { Rect, TextItem } from '../../../core/types/index.ts';
import { measuredWidth, textWidth } from '../../text-width.ts';
import { type Figure, gridline } from './figure.ts';
import { type Chart, hasValue, isHorizontal, isPercent, isRound, isStacked, valueAt } from './record.ts';
import { axisRange, axisTicks, fittingRange, tickLabel, type ValueAxis } from './value-axis.ts';

const { line } = PATH_KIT;

const LABEL_SIZE = 7;

/** The axis of a chart's values. */
export function valueAxis(chart: Chart): ValueAxis {
  if (isPercent(chart)) return { min: 0, max: 1, step: 0.25 };
  const { categories, series } = chart;
  if (chart.type === 'scatter') {
    return fittingRange(series.flatMap(one => categories.flatMap((_, i) => (hasValue(one, i) ? valueAt(one, i) : []))));
  }
  let [lo, hi] = [0, 0];
  categories.forEach((_, i) => {
    const values = series.map(one => valueAt(one, i));
    const sum = (sign: number) => values.reduce((all, value) => (value * sign > 0 ? all + value : all), 0);
    lo = Math.min(lo, ...(isStacked(chart) ? [sum(-1)] : values));
    hi = Math.max(hi, ...(isStacked(chart) ? [sum(1)] : values));
  });
  // The numbers of negative values stand beyond their bars.
  if (lo < 0 && chart.labels && !isStacked(chart)) lo -= (isHorizontal(chart) ? 0.1 : 0.06) * (hi - lo);
  return axisRange(lo, hi);
}

/** What the value axis writes at its ticks. */
export const valueLabel = (chart: Chart, value: number, step?: number): string =>
  tickLabel(value, isPercent(chart) ? '0%' : chart.numFmt, step);

/** The room that the numbers left of the plot area need. */
export function sideLabelWidth(chart: Chart): number {
  if (isRound(chart) || chart.type === 'radar') return 0;
  const axis = valueAxis(chart);
  const texts = axisTicks(axis).map(value => valueLabel(chart, value, axis.step));
  return Math.max(0, ...texts.map(text => textWidth(text, LABEL_SIZE)));
}

/** A text left of the plot area, beside y. */
export const sideLabel = (area: Rect, width: number, y: number, h: number, text: string): TextItem => ({
  x: area.x - 0.05 - width,
  y: y - h / 2,
  w: width,
  h,
  text,
  size: LABEL_SIZE,
  align: 'right',
});

/** Lines and labels for the ticks of an axis that runs upwards. */
export function upwardAxis(chart: Chart, area: Rect, axis: ValueAxis, yOf: (value: number) => number): Figure {
  const width = Math.max(sideLabelWidth(chart), 0.4);
  const ticks = axisTicks(axis);
  const across = (value: number) => line({ x: area.x, y: yOf(value) }, { x: area.x + area.w, y: yOf(value) });
  return {
    paths: chart.gridlines === false ? [] : ticks.map(value => gridline(across(value))),
    items: ticks.map(value => ({
      ...sideLabel(area, width, yOf(value), 0.18, valueLabel(chart, value, axis.step)),
      color: 'dim',
    })),
  };
}

/** Lines and labels for the ticks of an axis that runs to the right. */
export function rightwardAxis(
  chart: Chart,
  area: Rect,
  axis: ValueAxis,
  xOf: (value: number) => number,
  label: (value: number) => string,
  color?: string,
): Figure {
  const ticks = axisTicks(axis);
  const bottom = area.y + area.h;
  const up = (value: number) => line({ x: xOf(value), y: area.y }, { x: xOf(value), y: bottom });
  return {
    paths: chart.gridlines === false ? [] : ticks.map(value => gridline(up(value), color)),
    items: readableTicks(ticks, axis, xOf, label).map(value => {
      const text = label(value);
      const w = Math.max(0.1, measuredWidth(text, LABEL_SIZE) + 0.04);
      // The last one stays within the chart.
      const x = Math.min(xOf(value) - w / 2, area.x + area.w + 0.13 - w);
      return { x, y: bottom + 0.02, w, h: 0.18, text, size: LABEL_SIZE, color: 'dim', oneLine: true };
    }),
  };
}

/** The ticks whose labels have room beside each other: all, or those of rounder numbers. */
function readableTicks(
  ticks: readonly number[],
  { step }: ValueAxis,
  xOf: (value: number) => number,
  label: (value: number) => string,
): readonly number[] {
  const widest = Math.max(...ticks.map(value => measuredWidth(label(value), LABEL_SIZE))) + 0.06;
  const pitch = Math.abs(xOf(step) - xOf(0));
  const every = Math.max(1, Math.ceil(widest / Math.max(pitch, 1e-6) - 1e-9));
  return every === 1 ? ticks : ticks.filter(value => Math.round(value / step) % every === 0);
}
