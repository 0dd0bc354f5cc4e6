/*
 * Draws the points of a scatter chart over two value axes. The places across come from the
 * categories or, in a chart with named points, from the first series, which then isn't drawn
 * itself. Points are added series by series while their labels are only collected; these find
 * their room at the end.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';
import { rightwardAxis, upwardAxis, valueAxis } from './axes.ts';
import type { Figure, Plot } from './figure.ts';
import { fmtNumber } from './number-format.ts';
import { type Chart, givesPlaces, hasValue, seriesColor, valueAt } from './record.ts';
import { fittingRange, tickLabel } from './value-axis.ts';
import { labelRoom, placeLabels, pointLabel, tellingOf, type ValueLabel } from './value-labels.ts';

const { line, ellipse } = PATH_KIT;

/** A category that is a number is the place of its points; any other stands at its place in the list. */
function placeOf(category: string, i: number): number {
  // Number('') is 0, so a blank category is caught first: '5', '' and 'x' stand at 5, 2 and 3.
  const number = String(category).trim() ? Number(category) : Number.NaN;
  return Number.isFinite(number) ? number : i + 1;
}

/** What the axes of a scatter chart are called; where its points have names, the series that they come from say it. */
export function scatterTitles(chart: Chart): (string | undefined)[] {
  const { series, xTitle, yTitle } = chart;
  const [across, up, ...more] = givesPlaces(chart) ? series : [];
  return [xTitle ?? across?.name, yTitle ?? (more.length === 0 ? up?.name : undefined)];
}

export const drawScatter: Plot = (given, area) => {
  const [first, ...others] = given.series;
  const isAcross = givesPlaces(given);
  // The value axis must not see the series that gives the places, while `given` keeps it for the
  // colours.
  const chart = isAcross ? { ...given, series: others } : given;
  const { series } = chart;
  const places = isAcross ? chart.categories.map((_, i) => valueAt(first!, i)) : chart.categories.map(placeOf);
  const [xAxis, yAxis] = [fittingRange(places, places.every(Number.isInteger)), valueAxis(chart)];
  const xOf = (value: number) => area.x + (area.w * (value - xAxis.min)) / (xAxis.max - xAxis.min);
  const bottom = area.y + area.h;
  const yOf = (value: number) => bottom - (area.h * (value - yAxis.min)) / (yAxis.max - yAxis.min);

  const up = upwardAxis(chart, area, yAxis, yOf);
  const right = rightwardAxis(chart, area, xAxis, xOf, value => tickLabel(value, '', xAxis.step), '#ececec');
  const axes = line({ x: area.x, y: area.y }, { x: area.x, y: bottom }, { x: area.x + area.w, y: bottom });
  const figure: Figure = {
    paths: [...up.paths, ...right.paths, strokePath(axes, '#7f7f7f')],
    items: [...up.items, ...right.items],
  };
  const labels: ValueLabel[] = [];
  series.forEach((one, i) => {
    const telling = tellingOf(one);
    places.forEach((place, k) => {
      // `valueAt` turns a gap into 0, so without this check a missing value or place would show up
      // as a point at 0.
      if (!hasValue(one, k) || (isAcross && !hasValue(first!, k))) return;
      const value = valueAt(one, k);
      const [x, y] = [xOf(place), yOf(value)];
      // The index counts the series left out, so that a point has the same colour as its entry in
      // the legend.
      figure.paths.push(fillPath(ellipse(x, y, 0.045, 0.045), seriesColor(given, isAcross ? i + 1 : i)));
      const said = [given.named && chart.categories[k], chart.labels && fmtNumber(value, chart.numFmt)].filter(Boolean);
      if (said.length > 0) labels.push(pointLabel(x, y, said.join(', '), telling.has(k)));
    });
  });
  // `figure.items` holds just the texts of the axes here, which is why it can serve as the ticks.
  const numbers = placeLabels(labels, labelRoom(area), { lines: [], points: labels, ticks: figure.items });
  return {
    paths: [...figure.paths, ...numbers.paths],
    items: [...figure.items, ...numbers.items],
    missing: numbers.missing,
  };
};
