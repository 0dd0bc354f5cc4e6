import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { GENERATORS } from '../../../core/registries/generators.ts';
import type { Rect, TextItem } from '../../../core/types/index.ts';
import { captioned } from '../../drawing.ts';
import { letterScale } from '../../letter-scale.ts';
import { magnify } from '../../magnified.ts';
import { inOwnInk } from '../../own-ink.ts';
import { fitsInLines, inOneLine, measuredWidth } from '../../text-width.ts';
import { sideLabelWidth } from './axes.ts';
import { drawBarsAndLines } from './bars-and-lines.ts';
import { namesHeight } from './category-names.ts';
import type { Figure, Plot } from './figure.ts';
import { chartLegend, type Side } from './legend.ts';
import { drawPie } from './pie.ts';
import { drawRadar } from './radar.ts';
import { type Chart, type ChartType, chartOf } from './record.ts';
import { drawScatter } from './scatter.ts';

const { rect, P } = PATH_KIT;

const PLOTS: Partial<Record<ChartType, Plot>> = {
  pie: drawPie,
  doughnut: drawPie,
  radar: drawRadar,
  scatter: drawScatter,
};

GENERATORS.chart = (shape, w, h) => {
  const { sol, style } = shape;
  const chart = chartOf(sol?.chart);
  const { paths, items } = magnify((w, h) => drawChart(chart, w, h), letterScale(shape, 10), w, h, 1.5);
  const ground = P(rect(0, 0, w, h), 'norm', true, Boolean(style?.line));
  // It is white until somebody gives it a fill.
  return captioned(
    [style?.fill ? ground : { ...ground, color: '#ffffff' }, ...paths],
    w,
    h,
    undefined,
    inOwnInk(items, shape),
  );
};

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

function drawChart(chart: Chart, w: number, h: number): Figure {
  const title = titleOf(chart, w);
  const top = title ? title.h + 0.04 : 0.08;
  const legend = chartLegend(chart, w, h, top);
  const taken = (side: Side) => (legend?.side === side ? legend.size : 0);
  const hasAxes = chart.type !== 'pie' && chart.type !== 'doughnut' && chart.type !== 'radar';
  const [xTitle, yTitle] = hasAxes ? [chart.xTitle, chart.yTitle] : [];

  const beside = chart.type === 'radar' ? 0.1 : Math.max(0.45, sideLabelWidth(chart) + 0.05);
  const left = Math.min(0.4 * w, beside) + (yTitle ? 0.25 : 0) + taken('left');
  // Labels above the highest values stay clear of the title.
  const y = top + (hasAxes && chart.labels ? 0.24 : 0.1) + taken('top');
  const width = Math.max(0.2, w - left - 0.15 - taken('right'));
  const names = Math.min(0.4 * h, namesHeight(chart, width));
  const area: Rect = {
    x: left,
    y,
    w: width,
    h: Math.max(0.2, h - y - names - 0.05 - (xTitle ? 0.22 : 0) - taken('bottom')),
  };

  const heading = { bold: true, color: '@dk1' };
  const titles: TextItem[] = [];
  if (title) titles.push({ ...title, ...heading });
  if (xTitle) {
    titles.push({ x: area.x, y: area.y + area.h + names, w: area.w, h: 0.22, text: xTitle, size: 8, ...heading });
  }
  if (yTitle) {
    const x = taken('left') + 0.13 - area.h / 2;
    const middle = area.y + area.h / 2;
    titles.push({ x, y: middle - 0.11, w: area.h, h: 0.22, text: yTitle, size: 8, angle: 90, ...heading });
  }

  const plot = (chart.type && Object.hasOwn(PLOTS, chart.type) && PLOTS[chart.type]) || drawBarsAndLines;
  const { paths, items } = plot(chart, area);
  return {
    paths: [...(legend?.paths ?? []), ...paths],
    items: [...titles, ...(legend?.items ?? []), ...items].map(inItsLine),
  };
}

/** A text that was given one line keeps to it, also in a font with wider letters than the one that it was measured in. */
function inItsLine(item: TextItem): TextItem {
  const { text, size = 10, w, h, bold } = item;
  const mayWrap = /\s/.test(text) && h >= (2.2 * size) / 72;
  return mayWrap || measuredWidth(text, size, { bold }) > w ? item : { ...item, oneLine: true };
}
