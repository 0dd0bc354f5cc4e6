import type { Rect, TextItem } from '../../../core/types/index.ts';
import { fitsInLines, inOneLine, textWidth } from '../../text-width.ts';
import { type Chart, isHorizontal, isRound } from './record.ts';

const USUAL = { size: 7, least: 5 };
/** Every bar has its name, however small: a name that is left out is found nowhere else. */
const LEAST_BESIDE = 3.5;
/** Below the plot area for names that stand upright. */
const ROW = 0.3;
/** Slanted names are cut off at this length. */
const LONGEST = 1.1;
const SLANT = 45;
const SINE = Math.SQRT1_2;

const lineHeight = (size: number) => (1.2 * size) / 72;

interface NamesPlace {
  size: number;
  isSlanted: boolean;
  /** Every so many are written: only where there are more names than lines of text find room. */
  every: number;
  /** Below the plot area. */
  height: number;
}

/** How the names of a chart's columns find room below them, each in its place: smaller, or slanted. */
function placeNames(names: readonly string[], width: number): NamesPlace {
  const band = width / Math.max(1, names.length);
  // Three lines are better than letters that can hardly be read, and both are better than slanted names.
  for (const lines of [2, 3]) {
    for (let size = USUAL.size; size >= (lines === 2 ? USUAL.least + 1 : USUAL.least); size -= 0.5) {
      if (!names.every(name => fitsInLines(name, size, band - 0.03, lines))) continue;
      return { size, isSlanted: false, every: 1, height: Math.max(ROW, (1.2 * lines * size) / 72 + 0.04) };
    }
  }
  // A slanted line takes its height in both directions.
  const lineWidth = (size: number) => lineHeight(size) / SINE;
  const size = Math.max(USUAL.least, Math.min(USUAL.size - 1, USUAL.size * (band / lineWidth(USUAL.size))));
  const longest = Math.min(LONGEST, Math.max(...names.map(name => textWidth(name, size))));
  return {
    size,
    isSlanted: true,
    every: Math.ceil(lineWidth(size) / band - 1e-9),
    height: longest * SINE + 0.12,
  };
}

/** The room that the names below a chart's columns need, in a plot area of some width. */
export function namesHeight(chart: Chart, width: number): number {
  if (isRound(chart) || isHorizontal(chart) || chart.type === 'radar' || chart.type === 'scatter') return ROW;
  return placeNames(chart.categories.map(String), width).height;
}

interface NamesBeside {
  size: number;
  width: number;
  every: number;
}

/** How the names of a chart's bars find room beside them, in so many inches at most: smaller, or in fewer lines. */
export function placeBeside(names: readonly string[], band: number, most: number): NamesBeside {
  for (let size = USUAL.size; size >= LEAST_BESIDE; size -= 0.5) {
    const lines = Math.floor(band / lineHeight(size) + 0.15);
    const words = names.flatMap(name => name.split(/\s+/));
    const least = Math.max(0.4, ...words.map(word => textWidth(word, size)));
    if (lines < 1) continue;
    for (let width = Math.min(least, most); width <= most + 1e-6; width += 0.05) {
      if (names.every(name => fitsInLines(name, size, width, lines))) return { size, width, every: 1 };
    }
  }
  const size = Math.max(LEAST_BESIDE, Math.min(USUAL.size - 1, USUAL.size * (band / lineHeight(USUAL.size))));
  const widest = Math.max(0.4, ...names.map(name => textWidth(name, size)));
  return { size, width: Math.min(most, widest), every: Math.ceil(lineHeight(size) / band - 0.15) };
}

/** The names of bars, left of the plot area. */
export function namesBeside({ categories }: Chart, area: Rect, room: number): TextItem[] {
  const names = categories.map(String);
  const band = area.h / Math.max(1, names.length);
  const { size, width, every } = placeBeside(names, band, room);
  const lines = Math.max(1, Math.floor(band / lineHeight(size) + 0.15));
  const h = Math.max(band, lineHeight(size));
  return names.flatMap((name, i) => {
    if (i % every > 0) return [];
    const text = fitsInLines(name, size, width, lines) ? name : inOneLine(name, size, width);
    const y = area.y + band * (i + 0.5) - h / 2;
    return { x: area.x - 0.05 - width, y, w: width, h, text, size, align: 'right', color: '@dk1', list: 'names' };
  });
}

export function namesBelow({ categories }: Chart, area: Rect): TextItem[] {
  const names = categories.map(String);
  const { size, isSlanted, every, height } = placeNames(names, area.w);
  const band = area.w / Math.max(1, names.length);
  const top = area.y + area.h + 0.02;
  return names.flatMap((text, i) => {
    if (i % every > 0) return [];
    const middle = area.x + band * (i + 0.5);
    if (!isSlanted)
      return {
        x: middle - band / 2,
        y: top,
        w: band,
        h: height,
        text,
        size,
        vAlign: 'top',
        color: '@dk1',
        list: 'names',
      };
    // It ends under its column, and begins where there is still something of the chart.
    const w = Math.min(LONGEST, middle / SINE);
    const h = (1.2 * size) / 72;
    const center = { x: middle - (w / 2) * SINE, y: top + 0.02 + ((w + h) / 2) * SINE };
    const name = inOneLine(text, size, w);
    return {
      x: center.x - w / 2,
      y: center.y - h / 2,
      w,
      h,
      text: name,
      size,
      align: 'right',
      angle: SLANT,
      color: '@dk1',
      list: 'names',
    };
  });
}
