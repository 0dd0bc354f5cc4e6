import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { fillPath } from '../../colored-paths.ts';
import { inOneLine } from '../../text-width.ts';
import type { Figure } from './figure.ts';
import { type Chart, isRound, seriesColor, sliceColor } from './record.ts';

const { rect } = PATH_KIT;

export type Side = 'right' | 'left' | 'top' | 'bottom';

/** The legend of a chart and the room that it takes from the plot area. */
export interface ChartLegend extends Figure {
  side: Side;
  size: number;
}

const ROW_H = 0.22;
const SWATCH = 0.12;

/** Nothing when the chart has none: a single series needs no legend, a single slice does. */
export function chartLegend(chart: Chart, w: number, h: number, top: number): ChartLegend | undefined {
  const names = isRound(chart) ? chart.categories : chart.series.map(({ name }) => name);
  const { legend = true } = chart;
  if (!legend || names.length < (isRound(chart) ? 1 : 2)) return undefined;
  const side = legend === true ? 'right' : legend;
  const entries = names.map((name, i) => ({
    name: String(name ?? ''),
    color: isRound(chart) ? sliceColor(chart, i) : seriesColor(chart, i),
  }));
  return side === 'top' || side === 'bottom'
    ? legendInRows(entries, side, w, side === 'top' ? top : h)
    : legendInColumn(entries, side, w, h, top + 0.1);
}

interface Entry {
  name: string;
  color: string;
}

/** Many entries stand closer together, so that all are inside the chart. */
function legendInColumn(entries: Entry[], side: 'right' | 'left', w: number, h: number, top: number): ChartLegend {
  const width = Math.min(1.4, 0.28 * w);
  const x = side === 'right' ? w - width : 0.05;
  const pitch = Math.min(ROW_H, (h - top) / entries.length);
  const mark = Math.min(SWATCH, 0.7 * pitch);
  const size = Math.min(8, 60 * pitch);
  const labelW = width - 0.25;
  return {
    side,
    size: width,
    paths: entries.map(({ color }, i) =>
      fillPath(rect(x + 0.05, top + pitch * i + 0.45 * (pitch - mark), mark, mark), color),
    ),
    items: entries.map(({ name }, i) => ({
      x: x + 0.22,
      y: top + pitch * i,
      w: labelW,
      h: pitch,
      text: inOneLine(name, size, labelW),
      size,
      align: 'left',
      color: '@dk1',
    })),
  };
}

/** As many rows as the entries need. `edge` is the top of a legend at the top, and the lower end of one at the bottom. */
function legendInRows(entries: Entry[], side: 'top' | 'bottom', w: number, edge: number): ChartLegend {
  const room = w - 0.2;
  const rows = Math.max(1, Math.ceil((0.6 * entries.length) / Math.max(room, 0.6)));
  const inRow = Math.ceil(entries.length / rows);
  const width = Math.max(0.6, Math.min(1.6, room / inRow));
  const left = Math.max(0.05, (w - width * inRow) / 2);
  const top = side === 'top' ? edge : edge - 0.28 - ROW_H * (rows - 1);
  const place = (i: number) => ({ x: left + width * (i % inRow), y: top + ROW_H * Math.floor(i / inRow) });
  return {
    side,
    size: 0.3 + ROW_H * (rows - 1),
    paths: entries.map(({ color }, i) => fillPath(rect(place(i).x, place(i).y + 0.07, SWATCH, SWATCH), color)),
    items: entries.map(({ name }, i) => ({
      x: place(i).x + 0.16,
      y: place(i).y,
      w: width - 0.18,
      h: 0.26,
      text: inOneLine(name, 8, width - 0.18),
      size: 8,
      align: 'left',
      color: '@dk1',
    })),
  };
}
