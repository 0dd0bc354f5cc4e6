import type { CharStyle, ParaStyle, TabStop } from '../types/index.ts';
import type { LayoutLine, LineItem } from './layout-line.ts';
import { DEFAULT_SIZE } from './measure.ts';
import type { RunLook } from './pieces.ts';
import { type Reading, readingParts } from './reading.ts';

/** A piece of a line that is still being filled. */
export interface Item {
  text: string;
  w: number;
  look: RunLook;
  blank: boolean;
  tab?: NonNullable<LineItem['tab']>;
}

/** Where a paragraph's lines stand; lengths in points. */
export interface LineSpace {
  /** Where a line starts that is aligned to the left. */
  start: number;
  /** What lies between the paragraph's left indent and the start. */
  inset: number;
  /** The room from there to the right indent. */
  width: number;
}

const DEFAULT_TAB = 36;

/**
 * The next tab stop behind a position, both measured from the left indent. For a first line that hangs out the indent
 * itself is one.
 */
export function tabAfter(at: number, { tabs = [], defaultTab }: ParaStyle): NonNullable<LineItem['tab']> {
  if (at < -0.5) return { stop: 0, align: 'left', at };
  let next: TabStop | undefined;
  for (const stop of tabs) if (stop.pos > at + 0.5 && (!next || stop.pos < next.pos)) next = stop;
  if (next) return { stop: next.pos, align: next.align, at };
  const step = defaultTab && defaultTab > 0 ? defaultTab : DEFAULT_TAB;
  return { stop: (Math.floor(at / step) + 1) * step, align: 'left', at };
}

const sumOf = (items: readonly Item[]) => items.reduce((sum, item) => sum + item.w, 0);

/** Where the decimals of a number begin; a comma before three digits parts thousands. */
const DECIMALS = /\.|,(?=\d)(?!\d{3}(?!\d))/;

/** How much of the text behind a tab lies before its stop. */
function beforeStop(items: readonly Item[], align: string): number {
  if (align === 'right') return sumOf(items);
  if (align === 'center') return sumOf(items) / 2;
  if (align !== 'decimal') return 0;
  let width = 0;
  for (const { text, w, look } of items) {
    const point = text.search(DECIMALS);
    if (point >= 0) return width + (point && look.measure(text.slice(0, point)));
    width += w;
  }
  return width;
}

/** Gives tabs the width that brings the text behind them to their stops; gives the width of all. */
export function resolveTabs(items: readonly Item[], inset: number): number {
  let at = inset;
  items.forEach((item, i) => {
    if (item.tab) {
      let next = i + 1;
      while (next < items.length && !items[next]!.tab) next++;
      item.w = Math.max(0, item.tab.stop - at - beforeStop(items.slice(i + 1, next), item.tab.align));
    }
    at += item.w;
  });
  return at - inset;
}

/** Ends a line with "…" where its room ends, or behind all of it when the text goes on. */
export function cutLine(items: Item[], room: number, goesOn: boolean, inset: number): void {
  let before = resolveTabs(items, inset);
  if (!goesOn && before <= room + 0.01) return;
  while (items.length > 0) {
    const last = items.at(-1)!;
    before -= last.w;
    if (!last.tab) {
      const { measure } = last.look;
      const left = room - before - measure('…');
      const text = longestWithin([...last.text], left, measure).trimEnd();
      if (text || items.length === 1) {
        Object.assign(last, { text: `${text}…`, w: measure(`${text}…`), blank: false });
        return;
      }
    }
    items.pop();
  }
}

/** As many of the first characters as fit into a width. */
function longestWithin(characters: readonly string[], width: number, measure: (text: string) => number): string {
  let [fits, over] = [0, characters.length + 1];
  while (over - fits > 1) {
    const count = (fits + over) >> 1;
    if (measure(characters.slice(0, count).join('')) <= width) fits = count;
    else over = count;
  }
  return characters.slice(0, fits).join('');
}

/**
 * Places a filled line whose top lies at `top`. `wrapped` says that the paragraph goes on below: only then is the line
 * justified, and the blanks at its end count for nothing.
 */
export function placeLine(
  items: Item[],
  space: LineSpace,
  top: number,
  para: number,
  wrapped: boolean,
  char: CharStyle,
  style: ParaStyle,
  reading?: Reading,
): { line: LayoutLine; height: number } {
  while (items.length && items.at(-1)!.blank && !items.at(-1)!.tab) items.pop();
  const last = items.at(-1);
  if (wrapped && last && !last.tab) last.text = last.text.trimEnd();
  let size = items.length ? 0 : (char.size ?? DEFAULT_SIZE);
  for (const item of items) {
    if (!item.tab) item.w = item.look.measure(item.text);
    size = Math.max(size, item.look.size);
  }
  if (items.some(item => item.tab)) resolveTabs(items, space.inset);

  const natural = sumOf(items);
  const ascent = 0.8 * size;
  const descent = 0.2 * size;
  const height = size * (style.lineSpacing ?? 1.2);
  const room = Math.max(0, space.width);
  const line: LayoutLine = {
    x: space.start,
    y: top + (height - size) / 2 + ascent,
    w: natural,
    ascent,
    descent,
    runs: [],
    para,
  };
  const blanks = wrapped && style.align === 'justify' ? items.filter(item => item.blank && !item.tab).length : 0;
  if (blanks) {
    line.justify = (room - natural) / blanks;
    line.w = room;
  } else if ((style.align ?? 'center') === 'center') line.x += (room - natural) / 2;
  else if (style.align === 'right') line.x += room - natural;

  // The web engine orders what is written at once.
  const isOrdered = items.length < 2 || items.some(item => item.tab);
  const texts = items.map(item => item.text);
  const read = reading && !isOrdered ? readingParts(texts, reading) : undefined;
  const parts = read?.parts ?? texts.map((text, index) => ({ text, index, reading: undefined }));
  let x = line.x;
  for (const i of read?.order ?? parts.keys()) {
    const { text, index, reading } = parts[i]!;
    const { look, blank, tab, ...whole } = items[index]!;
    const w = text === whole.text ? whole.w : look.measure(text);
    const item: LineItem = { x, text, s: look.s, w, size: look.size, shift: tab ? 0 : look.shift };
    if (reading) item.reading = reading;
    if (look.field) item.field = true;
    if (tab) item.tab = tab;
    x += w + (blank && !tab ? (line.justify ?? 0) : 0);
    line.runs[i] = item;
  }
  return { line, height };
}
