import { clamp } from '../../../core/geometry/rect.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { CharStyle, TextItem } from '../../../core/types/index.ts';
import { fillPath } from '../../colored-paths.ts';
import { fitsInLines, inOneLine, measuredWidth } from '../../text-width.ts';
import type { Figure } from './figure.ts';
import { type Chart, givesPlaces, isRound, seriesColor, sliceColor } from './record.ts';

const { rect } = PATH_KIT;

export type Side = 'right' | 'left' | 'top' | 'bottom';

/** The legend of a chart and the room that it takes from the plot area. */
export interface ChartLegend extends Figure {
  side: Side;
  size: number;
}

const ROW_H = 0.22;
const SWATCH = 0.12;

/** Nothing when the chart has none: a single series needs no legend, a single slice does. `font` is that of the chart. */
export function chartLegend(
  chart: Chart,
  w: number,
  h: number,
  top: number,
  font: string | undefined,
): ChartLegend | undefined {
  const names = isRound(chart) ? chart.categories : chart.series.map(({ name }) => name);
  const { legend = true } = chart;
  const all = names.map((name, i) => ({
    name: String(name ?? ''),
    color: isRound(chart) ? sliceColor(chart, i) : seriesColor(chart, i),
  }));
  // A series that says where points stand isn't drawn itself.
  const entries = givesPlaces(chart) ? all.slice(1) : all;
  if (!legend || entries.length < (isRound(chart) ? 1 : 2)) return undefined;
  const side = legend === true ? 'right' : legend;
  return side === 'top' || side === 'bottom'
    ? legendInRows(entries, side, w, h, side === 'top' ? top : h, { font })
    : // What is round gets smaller with the room beside it.
      legendInColumn(
        entries,
        side,
        w,
        h,
        top + 0.1,
        isRound(chart) ? clamp(w - (h - top), 0.28 * w, 0.42 * w) : 0.42 * w,
      );
}

interface Entry {
  name: string;
  color: string;
}

/** A text beside its mark. */
const labelOf = (name: string, size: number, x: number, y: number, w: number, h: number): TextItem => ({
  x,
  y,
  w,
  h,
  text: name,
  size,
  align: 'left',
  color: '@dk1',
  list: 'legend',
});

/** Between the edge of the column and its texts. */
const BEFORE_TEXT = 0.22;
const AFTER_TEXT = 0.03;

interface Column {
  width: number;
  size: number;
  /** Of the entries. */
  heights: number[];
}

/** The column in which every name is whole, on two lines at most: it first gets wider, and then its letters smaller. */
function columnFor(names: readonly string[], w: number, room: number, most: number): Column | undefined {
  const usual = Math.min(1.4, 0.28 * w, most);
  for (let size = 8; size >= 5; size -= 0.5) {
    for (let width = usual; width <= Math.max(usual, most); width += 0.02 * w) {
      const textW = width - BEFORE_TEXT - AFTER_TEXT;
      const heights = names.map(name => {
        const lines = measuredWidth(name, size) <= 0.97 * textW ? 1 : fitsInLines(name, size, textW, 2) ? 2 : Infinity;
        return (size / 8) * (ROW_H + 0.14 * (lines - 1));
      });
      if (heights.reduce((sum, height) => sum + height, 0) <= room) return { width, size, heights };
    }
  }
  return undefined;
}

/** Many entries stand closer together, so that all are inside the chart. */
function crowded(names: readonly string[], most: number, room: number): Column {
  const pitch = Math.min(ROW_H, room / names.length);
  return { width: Math.min(1.4, most), size: Math.min(8, 60 * pitch), heights: names.map(() => pitch) };
}

function legendInColumn(
  entries: Entry[],
  side: 'right' | 'left',
  w: number,
  h: number,
  top: number,
  most: number,
): ChartLegend {
  const names = entries.map(({ name }) => name);
  const room = Math.max(0.1, h - top);
  const whole = columnFor(names, w, room, most);
  const { width, size, heights } = whole ?? crowded(names, most, room);
  const x = side === 'right' ? w - width : 0.05;
  const textW = width - BEFORE_TEXT - AFTER_TEXT;
  const legend: ChartLegend = { side, size: width, paths: [], items: [] };
  let y = top;
  for (const [i, { name, color }] of entries.entries()) {
    const height = heights[i]!;
    const mark = Math.min(SWATCH, 0.7 * height);
    legend.paths.push(fillPath(rect(x + 0.05, y + 0.45 * (height - mark), mark, mark), color));
    const shown = whole ? name : inOneLine(name, size, textW);
    legend.items.push(labelOf(shown, size, x + BEFORE_TEXT, y, textW, height));
    y += height;
  }
  return legend;
}

/** Between two entries beside each other. */
const APART = 0.14;

interface Placed extends Entry {
  x: number;
  w: number;
}

/** Entries side by side in as many rows as they need, each as wide as its name. */
function rowsOf(entries: readonly Entry[], size: number, room: number, look: CharStyle): Placed[][] {
  const rows: Placed[][] = [];
  let x = 0;
  for (const { name, color } of entries) {
    const w = Math.min(room, 0.17 + measuredWidth(name, size, look) + 0.02);
    if (rows.length === 0 || x + w > room + 1e-6) {
      rows.push([]);
      x = 0;
    }
    rows.at(-1)!.push({ name, color, x, w });
    x += w + APART;
  }
  return rows;
}

/** `edge` is the top of a legend at the top, and the lower end of one at the bottom. */
function legendInRows(
  entries: Entry[],
  side: 'top' | 'bottom',
  w: number,
  h: number,
  edge: number,
  look: CharStyle,
): ChartLegend {
  const room = Math.max(0.4, w - 0.2);
  const most = Math.max(1, Math.floor((0.35 * h) / ROW_H));
  let size = 8;
  while (size > 5 && rowsOf(entries, size, room, look).length > most) size -= 0.5;
  const rows = rowsOf(entries, size, room, look);
  const rowH = Math.min(ROW_H, (0.5 * h) / rows.length);
  const top = side === 'top' ? edge : edge - 0.28 - rowH * (rows.length - 1);
  const legend: ChartLegend = { side, size: 0.3 + rowH * (rows.length - 1), paths: [], items: [] };
  for (const [i, row] of rows.entries()) {
    const { x: start, w: last } = row.at(-1)!;
    const left = (w - start - last) / 2;
    const y = top + rowH * i;
    for (const { name, color, x, w } of row) {
      const textW = w - 0.16;
      legend.paths.push(fillPath(rect(left + x, y + 0.07, SWATCH, Math.min(SWATCH, 0.7 * rowH)), color));
      const label = labelOf(inOneLine(name, size, textW, look), size, left + x + 0.16, y, textW, 0.26);
      legend.items.push({ ...label, oneLine: true });
    }
  }
  return legend;
}
