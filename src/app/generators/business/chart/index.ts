import { clamp } from '../../../core/geometry/rect.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { GENERATORS } from '../../../core/registries/generators.ts';
import type { Rect, Shape, TextItem } from '../../../core/types/index.ts';
import { captioned } from '../../drawing.ts';
import { letterScale } from '../../letter-scale.ts';
import { magnify } from '../../magnified.ts';
import { inOwnInk } from '../../own-ink.ts';
import { fitsInLines, inOneLine, measuredWidth } from '../../text-width.ts';
import { sideLabelWidth } from './axes.ts';
import { drawBarsAndLines } from './bars-and-lines.ts';
import { namesHeight, placeBeside } from './category-names.ts';
import type { Figure, Plot } from './figure.ts';
import { chartLegend, type Side } from './legend.ts';
import { drawPie } from './pie.ts';
import { drawRadar } from './radar.ts';
import { type Chart, type ChartType, chartOf, isHorizontal } from './record.ts';
import { drawScatter, scatterTitles } from './scatter.ts';

const { rect, P } = PATH_KIT;

const PLOTS: Partial<Record<ChartType, Plot>> = {
  pie: drawPie,
  doughnut: drawPie,
  radar: drawRadar,
  scatter: drawScatter,
};

/** How many numbers of a chart that shows them have found no room. */
export function missingNumbers(shape: Shape): number {
  let missing = 0;
  drawn(shape, shape.w, shape.h, figure => {
    missing = figure.missing ?? 0;
  });
  return missing;
}

function drawn(shape: Shape, w: number, h: number, see?: (figure: Figure) => void): Figure {
  const chart = chartOf(shape.sol?.chart);
  const draw = (w: number, h: number) => {
    const figure = drawChart(chart, w, h, shape.style?.char?.font);
    see?.(figure);
    return figure;
  };
  return magnify(draw, letterScale(shape, 10), w, h, 1.5);
}

GENERATORS.chart = (shape, w, h) => {
  const { style } = shape;
  const { paths, items } = drawn(shape, w, h);
  const ground = P(rect(0, 0, w, h), 'norm', true, Boolean(style?.line));
  // It is white until somebody gives it a fill.
  return captioned(
    [style?.fill ? ground : { ...ground, color: '#ffffff' }, ...paths],
    w,
    h,
    undefined,
    readable(inOwnInk(items, shape), shape),
  );
};

/** The usual letters of a chart with a fill are white where that is dark; those in a colour that somebody chose stay so. */
function readable(items: TextItem[], { style }: Pick<Shape, 'style'>): TextItem[] {
  const ink = style?.char?.color ?? '@dk1';
  if (!style?.fill || ink !== '@dk1') return items;
  return items.map(item => (item.ground ? item : { ...item, isOnFill: true }));
}

/** The title in one line, or in two smaller ones where it is long. */
function titleOf({ title }: Chart, w: number): TextItem | undefined {
  if (!title) return undefined;
  const place = { x: 0, y: 0.04, w, h: 0.28, text: title };
  for (const size of [12, 11, 10]) {
    if (measuredWidth(title, size, { bold: true }) <= 0.96 * w) return { ...place, size };
  }
  for (const size of [10, 9, 8]) {
    if (fitsInLines(title, size, 0.92 * w, 2)) return { ...place, size, h: 0.4 };
  }
  return { ...place, text: inOneLine(title, 8, 0.96 * w, { bold: true }), size: 8 };
}

/**
 * The title of an axis in one line: along the axis, which begins at `start`, or where that is short anywhere between the ends
 * of its room, and then smaller.
 */
function axisTitle(text: string, start: number, length: number, from: number, to: number) {
  const width = (size: number) => measuredWidth(text, size, { bold: true }) + 0.02;
  const size = [8, 7, 6].find(size => width(size) <= Math.max(length, to - from)) ?? 6;
  const w = Math.max(length, Math.min(width(size), to - from));
  const at = w > length ? clamp(start + (length - w) / 2, from, to - w) : start;
  return { at, w, h: 0.22, text: inOneLine(text, size, w, { bold: true }), size, oneLine: true };
}

/** The room left of the plot area for the numbers of an axis, or for the names of bars. */
function besideWidth(chart: Chart, most: number, heightAbove: (names: number) => number): number {
  if (chart.type === 'radar') return 0.1;
  if (!isHorizontal(chart)) return Math.max(0.45, sideLabelWidth(chart) + 0.05);
  const band = heightAbove(namesHeight(chart, 1)) / Math.max(1, chart.categories.length);
  return placeBeside(chart.categories.map(String), band, most - 0.05).width + 0.05;
}

function drawChart(chart: Chart, w: number, h: number, font: string | undefined): Figure {
  const title = titleOf(chart, w);
  const top = title ? title.h + 0.04 : 0.08;
  const legend = chartLegend(chart, w, h, top, font);
  const taken = (side: Side) => (legend?.side === side ? legend.size : 0);
  const hasAxes = chart.type !== 'pie' && chart.type !== 'doughnut' && chart.type !== 'radar';
  const [xTitle, yTitle] = !hasAxes
    ? []
    : chart.type === 'scatter'
      ? scatterTitles(chart)
      : [chart.xTitle, chart.yTitle];

  // Labels above the highest values stay clear of the title.
  const y = top + (hasAxes && chart.labels ? 0.24 : 0.1) + taken('top');
  const heightAbove = (names: number) =>
    Math.max(0.2, h - y - Math.min(0.4 * h, names) - 0.05 - (xTitle ? 0.22 : 0) - taken('bottom'));
  const beside = Math.min(0.4 * w, besideWidth(chart, 0.4 * w, heightAbove));
  const left = beside + (yTitle ? 0.25 : 0) + taken('left');
  const width = Math.max(0.2, w - left - 0.15 - taken('right'));
  const names = Math.min(0.4 * h, namesHeight(chart, width));
  const area: Rect = { x: left, y, w: width, h: heightAbove(names) };

  const heading = { bold: true, color: '@dk1' };
  const titles: TextItem[] = [];
  if (title) titles.push({ ...title, ...heading });
  if (xTitle) {
    const { at, ...title } = axisTitle(xTitle, area.x, area.w, taken('left') + (yTitle ? 0.25 : 0), w - taken('right'));
    titles.push({ ...title, x: at, y: area.y + area.h + names, ...heading });
  }
  if (yTitle) {
    const { at, ...title } = axisTitle(yTitle, area.y, area.h, top + taken('top'), h - taken('bottom'));
    const middle = at + title.w / 2;
    titles.push({ ...title, x: taken('left') + 0.13 - title.w / 2, y: middle - 0.11, angle: 90, ...heading });
  }

  const plot = (chart.type && Object.hasOwn(PLOTS, chart.type) && PLOTS[chart.type]) || drawBarsAndLines;
  const { paths, items, missing } = plot(chart, area, beside - 0.05);
  return {
    ...(missing && { missing }),
    paths: [...(legend?.paths ?? []), ...paths],
    items: [...titles, ...(legend?.items ?? []), ...items].map(inItsLine),
  };
}

/** A text keeps to its place, also in a font with wider letters than the one that it was measured in: one line stays one. */
function inItsLine(item: TextItem): TextItem {
  if (item.oneLine) return item;
  const { text, size = 10, w, h, bold } = item;
  const mayWrap = /\s/.test(text) && h >= (2.2 * size) / 72;
  return mayWrap || measuredWidth(text, size, { bold }) > w ? { ...item, staysIn: true } : { ...item, oneLine: true };
}
