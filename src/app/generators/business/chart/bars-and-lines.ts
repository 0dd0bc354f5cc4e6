/*
 * Draws the charts whose categories stand side by side or below each other: columns, bars, lines,
 * areas and combinations. The plot first fixes one scale for values and categories, then splits
 * the series between drawBars and drawLines, which both use that scale. They return their paths
 * along with labels that have no final place yet. Only when all shapes are known does placeLabels
 * settle these, and onItsGround then adapts each number to the fill beneath it. Numbers that find
 * no room are counted in missing.
 */
import { spanAt } from '../../../core/geometry/coverage.ts';
import { polylineToSegs } from '../../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { tintRef } from '../../../core/theme/color.ts';
import type { ColorRef, Point, Rect, ResolvedPath, TextItem } from '../../../core/types/index.ts';
import { fillPath, strokePath } from '../../colored-paths.ts';
import { textWidth } from '../../text-width.ts';
import { rightwardAxis, upwardAxis, valueAxis, valueLabel } from './axes.ts';
import { namesBelow, namesBeside } from './category-names.ts';
import type { Figure, Plot } from './figure.ts';
import { fmtNumber } from './number-format.ts';
import {
  type Chart,
  type ChartSeries,
  hasValue,
  isHorizontal,
  isPercent,
  isStacked,
  seriesColor,
  valueAt,
} from './record.ts';
import { coveredBy, labelRoom, placeLabels, pointLabel, tellingOf, type ValueLabel } from './value-labels.ts';

const { rect, line, ellipse } = PATH_KIT;

/** Where values and categories lie in the plot area. */
interface Scale {
  area: Rect;
  /** The place of a value: x of horizontal bars, else y. */
  at: (value: number) => number;
  /** The room of one category. */
  band: number;
}

/** A part of a chart whose numbers still have to find their places. */
interface Labelled extends Figure {
  /**
   * Numbers with the places they could take; they become texts only in placeLabels.
   */
  labels: ValueLabel[];
  /**
   * How many numbers were left out for want of room.
   */
  missing: number;
}

interface DrawnLines extends Labelled {
  /** Through their points, from gap to gap. */
  lines: Point[][];
}

type Place = ValueLabel['places'][number];

/**
 * A series with its index in the whole chart. The index has to survive the split into bars and
 * lines, because seriesColor depends on it.
 */
interface Numbered {
  one: ChartSeries;
  i: number;
}

/** Clustered and stacked columns and bars, lines, areas and combinations of columns with lines. */
export const drawBarsAndLines: Plot = (chart, area, beside) => {
  const horizontal = isHorizontal(chart);
  const axis = valueAxis(chart);
  // The share of the axis below a value: on an axis from -20 to 80, the value 30 gives 0.5.
  const part = (value: number) => (value - axis.min) / (axis.max - axis.min);
  // y grows downwards, so the share is turned round for upright charts; horizontal bars use it as
  // it is.
  const at = (value: number) => (horizontal ? area.x + area.w * part(value) : area.y + area.h * (1 - part(value)));
  // The 1 avoids a division by zero in a chart without categories.
  const band = (horizontal ? area.h : area.w) / Math.max(1, chart.categories.length);
  const scale: Scale = { area, at, band };

  const axes = horizontal
    ? rightwardAxis(chart, area, axis, at, value => valueLabel(chart, value))
    : upwardAxis(chart, area, axis, at);
  const zero = at(0);
  const zeroLine = horizontal
    ? line({ x: zero, y: area.y }, { x: zero, y: area.y + area.h })
    : line({ x: area.x, y: zero }, { x: area.x + area.w, y: zero });
  const names = horizontal ? namesBeside(chart, area, beside) : namesBelow(chart, area);

  const all = chart.series.map((one, i) => ({ one, i }));
  const bars = drawBars(
    chart,
    scale,
    all.filter(({ one, i }) => !isLine(chart, one, i)),
  );
  const lines = drawLines(
    chart,
    scale,
    all.filter(({ one, i }) => isLine(chart, one, i)),
  );
  // Later paths cover earlier ones, so the list is reversed: the first match in onItsGround is
  // then the fill that can be seen. Mere strokes don't count as ground.
  const fills = [...bars.paths, ...lines.paths].filter(({ fill }) => fill).toReversed();
  const numbers = placeLabels([...bars.labels, ...lines.labels], labelRoom(area, horizontal), {
    lines: lines.lines,
    points: lines.labels,
    bars: bars.labels.flatMap(({ bar }) => bar ?? []),
    ticks: axes.items,
  });
  // Without labels on lines the step is skipped, as the places on bars already carry their own
  // ground.
  const grounded = numbers.items.map(item =>
    lines.labels.length > 0 ? onItsGround(item, fills) : { item, plate: [] },
  );
  // The order is the painting order: the zero line lies under the bars, lines run over both, and
  // the plates come last so that they cover whatever passes behind a number.
  return {
    paths: [
      ...axes.paths,
      strokePath(zeroLine, '#7f7f7f'),
      ...bars.paths,
      ...numbers.paths,
      ...lines.paths,
      ...grounded.flatMap(({ plate }) => plate),
    ],
    items: [...axes.items, ...names, ...bars.items, ...grounded.map(({ item }) => item)],
    missing: bars.missing + numbers.missing,
  };
};

/**
 * A number that stands on an area or a column can be read there; the uppermost of these comes first. One that stands on several
 * gets a plate.
 */
function onItsGround(item: TextItem, fills: readonly ResolvedPath[]): { item: TextItem; plate: ResolvedPath[] } {
  // A place on a bar has set its ground already, and it stays.
  if (item.ground) return { item, plate: [] };
  const { x, y, w, h } = coveredBy(item, item.text, item.size ?? 7);
  // Samples the fill under the left end, the middle and the right end of the text, at half its
  // height; undefined means the bare plot area.
  const grounds = [x, x + w / 2, x + w].map(at => fills.find(({ segs }) => spanAt([segs], at, y + h / 2))?.color);
  const [ground] = grounds;
  // A number half on a column and half beside it gives a color and undefined, which differ, so it
  // gets a plate slightly wider than its text.
  if (grounds.some(other => other !== ground))
    return { item: { ...item, ground: '@lt1' }, plate: [fillPath(rect(x - 0.01, y, w + 0.02, h), '@lt1')] };
  return { item: ground ? { ...item, ground } : item, plate: [] };
}

function isLine({ type, series }: Chart, { asLine }: ChartSeries, i: number): boolean {
  // An asLine of false counts as well as true. Without it the last series becomes the line, unless
  // it is the only one.
  if (type === 'combo') return asLine ?? (series.length > 1 && i === series.length - 1);
  return type === 'line' || type === 'area' || type === 'stackedArea';
}

function drawBars(chart: Chart, { area, at, band }: Scale, bars: readonly Numbered[]): Labelled {
  const figure: Labelled = { paths: [], items: [], labels: [], missing: 0 };
  const telling = bars.map(({ one }) => tellingOf(one));
  const horizontal = isHorizontal(chart);
  const stacked = isStacked(chart);
  // A quarter of the band stays free between the categories. With a band of 1 and three clustered
  // series, each bar is 0.25 thick and the second begins at 0.125 + 0.25 = 0.375.
  const group = 0.75 * band;
  const thick = stacked ? group : group / Math.max(1, bars.length);
  chart.categories.forEach((_, q) => {
    // Negative values don't count towards the whole of a percent chart: 30, -10 and 10 make 40, so
    // the shares are 0.75, 0 and 0.25.
    const total = bars.reduce((sum, { one }) => sum + Math.max(0, valueAt(one, q)), 0);
    // Positive and negative parts pile up separately from zero: 3, -2 and 4 cover 0 to 3, 0 to -2
    // and 3 to 7.
    let [above, below] = [0, 0];
    bars.forEach(({ one, i }, j) => {
      const value = valueAt(one, q);
      // A total of 0 is passed on as the length, which avoids dividing by it.
      const length = isPercent(chart) ? total && Math.max(0, value) / total : value;
      const base = stacked ? (length >= 0 ? above : below) : 0;
      if (length >= 0) above += length;
      else below += length;
      // Sorting is needed because at falls with rising values in upright charts, and negative bars
      // run the other way; width and height would otherwise be negative.
      const [from, to] = [at(base), at(base + length)].sort((a, b) => a - b) as [number, number];
      const offset = band * q + (band - group) / 2 + (stacked ? 0 : j * thick);
      const bar: Rect = horizontal
        ? { x: from, y: area.y + offset, w: to - from, h: thick }
        : { x: area.x + offset, y: from, w: thick, h: to - from };
      figure.paths.push(fillPath(rect(bar.x, bar.y, bar.w, bar.h), seriesColor(chart, i)));
      // A value of zero keeps its empty bar but gets no number.
      if (!chart.labels || !value) return;
      const text = isPercent(chart) ? fmtNumber(length, '0%') : fmtNumber(value, chart.numFmt);
      if (!stacked) {
        const places = atEndOfBar(bar, horizontal, value < 0, seriesColor(chart, i));
        figure.labels.push({ text, bar, isTelling: telling[j]!.has(q), ...places });
      } else if (bar.h >= 0.1 && bar.w >= textWidth(text) - 0.06) {
        // In a stack the next part may begin right at the end of this one, so the number has to
        // fit inside its own part or is counted as missing.
        figure.items.push({ text, size: 7, ...bar, color: 'light', ground: seriesColor(chart, i) });
      } else figure.missing++;
    });
  });
  return figure;
}

/** Beyond the end of a bar, on the bar at its end, or beyond its beginning. */
function atEndOfBar(
  { x, y, w, h }: Rect,
  horizontal: boolean,
  isNegative: boolean,
  ground: ColorRef,
): Pick<ValueLabel, 'places' | 'upright'> {
  const color = '@dk1';
  const onBar = { color: 'light', ground };
  if (horizontal) {
    const left: Place = { x: x - 0.62, y, w: 0.6, h, align: 'right', color };
    const right: Place = { x: x + w + 0.02, y, w: 0.6, h, align: 'left', color };
    // The number hugs the end of the bar that the value points to, which is the left one for
    // negative values.
    const inside: Place = { x: x + 0.03, y, w: w - 0.06, h, align: isNegative ? 'left' : 'right', ...onBar };
    return {
      places: [...(isNegative ? [left] : [right]), ...(w > 0.25 ? [inside] : []), isNegative ? right : left],
    };
  }
  // The text may be wider than a thin column, so its box reaches 0.15 beyond either side.
  const column = { x: x - 0.15, w: w + 0.3, h: 0.18 };
  const above: Place = { ...column, y: y - 0.18, color };
  const below: Place = { ...column, y: y + h, color };
  const inside: Place = { ...column, y: isNegative ? y + h - 0.18 : y, ...onBar };
  const isWide = w > 0.22 && h > 0.2;

  /** A number that is read from below, its beginning or its end at a height. */
  const standing = (at: number, begins: boolean) => {
    // The box is described unturned and then rotated about its middle, so half of its length of
    // 0.6 is added or taken off: a number that begins at 2 has its middle at 1.7 and reaches up to
    // 1.4.
    const middle = at + (begins ? -0.3 : 0.3);
    return {
      x: x + w / 2 - 0.3,
      y: middle - 0.09,
      w: 0.6,
      h: 0.18,
      angle: 90,
      align: begins ? 'left' : 'right',
    } as const;
  };
  // These two mirror each other for negative columns, where the end of the column is its lower
  // edge.
  const beyond: Place = { ...(isNegative ? standing(y + h + 0.03, false) : standing(y - 0.03, true)), color };
  const within: Place = { ...(isNegative ? standing(y + h - 0.03, true) : standing(y + 0.03, false)), ...onBar };
  return {
    places: isNegative ? [below, ...(isWide ? [inside] : []), above] : [above, ...(isWide ? [inside] : [])],
    upright: [beyond, ...(w > 0.08 && h > 0.4 ? [within] : [])],
  };
}

/** The categories between the gaps of a series. */
function runsOf(one: ChartSeries, count: number): number[][] {
  // Values at 0, 1 and 3 give the runs [0, 1] and [3].
  const runs: number[][] = [];
  for (let q = 0; q < count; q++) {
    if (!hasValue(one, q)) continue;
    // If the previous category has a value, it has already opened a run, so the last one exists.
    if (q > 0 && hasValue(one, q - 1)) runs.at(-1)!.push(q);
    else runs.push([q]);
  }
  return runs;
}

function drawLines(chart: Chart, { area, at, band }: Scale, numbered: readonly Numbered[]): DrawnLines {
  const figure: DrawnLines = { paths: [], items: [], labels: [], lines: [], missing: 0 };
  const isArea = chart.type === 'area' || chart.type === 'stackedArea';
  // Areas on others have nothing to stand on in a gap.
  const isStackedArea = chart.type === 'stackedArea';
  // The height on which the next series stands, for each category. It stays 0 except in stacked
  // areas.
  const sums = chart.categories.map(() => 0);
  const fills: { path: ResolvedPath; size: number }[] = [];
  for (const { one, i } of numbered) {
    const color = seriesColor(chart, i);
    const telling = tellingOf(one);
    const point = (value: number, q: number): Point => ({ x: area.x + band * (q + 0.5), y: at(value) });
    const size = sums.reduce((sum, _, q) => sum + Math.abs(valueAt(one, q)), 0);
    // A stacked area is drawn as one run over all categories, because the series above need a
    // floor everywhere; other charts break at gaps.
    for (const run of isStackedArea ? [[...sums.keys()]] : runsOf(one, sums.length)) {
      const bases = run.map(q => point(sums[q]!, q));
      const tops = run.map(q => point(sums[q]! + valueAt(one, q), q));
      if (isArea) {
        // The outline runs along the tops to the right and back along the bases, hence the
        // reversal; without it the edges would cross.
        const path = fillPath(polylineToSegs([...tops, ...bases.reverse()], true), tintRef(color, 30));
        // Equal sizes keep their order in the later sort, so stacked areas remain in the order of
        // their series.
        fills.push({ path, size: isStackedArea ? 0 : size });
      }
      // A single point between two gaps has no line; in a line chart its dot still shows it.
      if (tops.length > 1) figure.paths.push(strokePath(line(...tops), color, 2));
      if (!isArea) for (const { x, y } of tops) figure.paths.push(fillPath(ellipse(x, y, 0.035, 0.035), color));
      figure.lines.push(tops);
      if (!chart.labels) continue;
      for (const [k, q] of run.entries()) {
        const { x, y } = tops[k]!;
        const text = fmtNumber(valueAt(one, q), chart.numFmt);
        // The run of a stacked area includes its gaps, which must not get a number.
        if (hasValue(one, q)) figure.labels.push(pointLabel(x, y, text, telling.has(q)));
      }
    }
    // Raised only after the series is drawn: with values 2 and 3 in a category, the first covers 0
    // to 2 and the second 2 to 5.
    if (isStackedArea) for (const q of sums.keys()) sums[q]! += valueAt(one, q);
  }
  // Large areas lie behind small ones, and the edges of all can be seen.
  figure.paths.unshift(...fills.toSorted((a, b) => b.size - a.size).map(({ path }) => path));
  return figure;
}
