import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../core/registries/generators.ts';
import type { Rect, ResolvedPath, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { addDays, dayParts, todayIso } from '../../lib/days.ts';
import { strokePath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';
import { inOwnInk } from '../own-ink.ts';
import { measuredWidth, textWidth } from '../text-width.ts';
import { fmtDateAs } from './date-format.ts';
import { type TimelineRecord, timelineFraction, timelineScale, timelineTicks } from './timeline-scale.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    timeline?: TimelineRecord;
    /** The days at the ends of a timeline stand below its bar: the page has no room for them beside it. */
    endsBelow?: boolean;
    /** Where the timeline that this one expands shows its start and its end, in this shape's box. */
    expand?: { x0: number; y0: number; x1: number; y1: number };
  }
}

const { rect, rrect, line, P } = PATH_KIT;

const [ARROW, CYLINDER, LINE, RULER, DIVIDED] = [1, 2, 3, 4, 5];

/** How thick the bar of a timeline is that stands in a shape of that height. */
export const timelineBarHeight = (style: number, h: number): number => Math.min(h / 2, style === RULER ? 0.34 : 0.28);

interface Bar {
  style: number;
  w: number;
  h: number;
  /** Thickness and top. */
  r: number;
  s: number;
  /** Points of the dates. */
  size: number;
}

/** Points of the dates of a new timeline. */
export const DATE_SIZE = 7;
/** Between the bar and the days at its ends, where the first and the last milestone may stand. */
const BESIDE = 0.13;

interface Mark {
  x: number;
  label: string;
  major: boolean;
  /** The year that begins here, where years are the unit. */
  year?: number;
}

type Look = Pick<Shape, 'sol' | 'style'>;

const recordIn = ({ sol }: Look): TimelineRecord =>
  sol?.timeline ?? { start: todayIso(), end: addDays(todayIso(), 180) };

function barIn(shape: Look, w: number, h: number): Bar {
  const style = Number(recordIn(shape).style ?? shape.sol?.style ?? 0);
  const r = timelineBarHeight(style, h);
  return { style, w, h, r, s: (h - r) / 2, size: shape.style?.char?.size ?? DATE_SIZE };
}

function marksOf(record: TimelineRecord, w: number): Mark[] {
  if (record.showTicks === false) return [];
  const isYears = timelineScale(record) === 'year';
  return timelineTicks(record)
    .map(({ day, label, major }): Mark => {
      const mark = { x: timelineFraction(record, day) * w, label, major };
      return isYears ? { ...mark, year: dayParts(day).year } : mark;
    })
    .filter(({ x }) => x >= -1e-6 && x <= w + 1e-6);
}

const lineHeight = ({ size }: Bar): number => (1.25 * size) / 72;

type Sized = Look & Pick<Shape, 'w' | 'h'>;

/** The dates at the marks of a timeline that stand below its bar, in its box. */
export function markDatesBelow(shape: Sized): Rect[] {
  const record = recordIn(shape);
  const bar = barIn(shape, shape.w, shape.h);
  if (record.showTickDates === false || bar.style === DIVIDED) return [];
  return markDates(bar, marksOf(record, shape.w)).map(({ x, y, w, text }) => {
    const width = measuredWidth(text, bar.size);
    return { x: x + (w - width) / 2, y, w: width, h: lineHeight(bar) };
  });
}

/** The days at its ends, when they stand below the bar. */
export function endDatesBelow(shape: Sized): Rect[] {
  if (!shape.sol?.endsBelow) return [];
  const bar = barIn(shape, shape.w, shape.h);
  return endDates(shape, bar).map(({ x, y, w, text, align }) => {
    const width = measuredWidth(text, bar.size);
    return { x: align === 'right' ? x + w - width : x, y, w: width, h: lineHeight(bar) };
  });
}

/** All dates below its bar. */
export const datesBelow = (shape: Sized): Rect[] => [...markDatesBelow(shape), ...endDatesBelow(shape)];

const endTexts = ({ start, end, endFmt }: TimelineRecord) =>
  [start, end].map(day => fmtDateAs(day, endFmt)) as [string, string];

/** How far the days at the ends of a timeline reach beyond its bar when they stand beside it. */
export function reachOfEnds(shape: Sized): number {
  const record = recordIn(shape);
  if (record.showEnds === false) return 0;
  const { size } = barIn(shape, shape.w, shape.h);
  return BESIDE + Math.max(...endTexts(record).map(text => measuredWidth(text, size)));
}

/** The days at the ends: beside the bar, or below it and the dates there. */
function endDates(shape: Look, bar: Bar): TextItem[] {
  const record = recordIn(shape);
  if (record.showEnds === false) return [];
  const { w, s, r, size } = bar;
  const ends = endTexts(record);
  const width = Math.max(1.25, ...ends.map(text => textWidth(text, size)));
  if (shape.sol?.endsBelow) {
    const hasDates = record.showTicks !== false && record.showTickDates !== false && bar.style !== DIVIDED;
    const y = s + r + 0.1 + (hasDates ? lineHeight(bar) : 0);
    const end = { y, w: width, h: lineHeight(bar), size, color: 'dim' };
    return [
      { ...end, x: 0, text: ends[0], align: 'left' },
      { ...end, x: w - width, text: ends[1], align: 'right' },
    ];
  }
  const end = { y: s, w: width, h: r, size, color: 'dim' };
  return [
    { ...end, x: -width - BESIDE, text: ends[0], align: 'right' },
    { ...end, x: w + BESIDE, text: ends[1], align: 'left' },
  ];
}

GENERATORS.timeline = (shape, w, h) => {
  const { sol, style: look } = shape;
  const record = recordIn(shape);
  const bar = barIn(shape, w, h);
  const { style, r, s } = bar;
  const marks = marksOf(record, w);

  const paths = [...drawBar(bar, marks), ...drawMarks(bar, marks)];
  const items = record.showTickDates === false ? [] : style === DIVIDED ? cellDates(bar, marks) : markDates(bar, marks);
  items.push(...endDates(shape, bar));
  const written = inOwnInk(items, { style: look });
  const today = timelineFraction(record, todayIso());
  if (record.showToday && today >= 0 && today <= 1) {
    paths.push(strokePath(line({ x: today * w, y: 0 }, { x: today * w, y: h }), '#d63b2f', 1.5, 2));
  }
  const { x0, y0, x1, y1 } = sol?.expand ?? {};
  if ([x0, y0, x1, y1].every(Number.isFinite)) {
    const guides = [...line({ x: 0, y: s }, { x: x0!, y: y0! }), ...line({ x: w, y: s }, { x: x1!, y: y1! })];
    paths.push(strokePath(guides, '#7f7f7f', 0.75, 2));
  }
  if (style === LINE) return onPaper(drawing(paths, textRect(0, 0, w, h / 2 - 0.05), undefined, written));
  const band = drawing(paths, textRect(0, s, w, s + r), undefined, written);
  return style === RULER ? onPaper(band) : band;
};
ADAPTABLE.add('timeline');

function drawBar({ style, w, h, r, s }: Bar, marks: readonly Mark[]): ResolvedPath[] {
  switch (style) {
    case ARROW: {
      const tip = Math.max(0, w - r);
      const [top, bottom] = [s, s + r];
      const corners = [
        { x: 0, y: top },
        { x: tip, y: top },
        { x: w, y: h / 2 },
        { x: tip, y: bottom },
        { x: 0, y: bottom },
      ];
      return [P([...line(...corners), [3]])];
    }
    case CYLINDER: {
      const shine = rrect(0.25 * r, s + 0.12 * r, Math.max(0, w - 0.5 * r), 0.22 * r, 0.11 * r);
      return [P(rrect(0, s, w, r, r / 2)), P(shine, 'lighter', true, false)];
    }
    case LINE:
      return [P(line({ x: 0, y: h / 2 }, { x: w, y: h / 2 }), 'line', false)];
    case RULER:
      return [P(rect(0, s, w, r), 'white')];
    case DIVIDED: {
      const cells = cellsOf(w, marks).map(({ x, w }, i) => P(rect(x, s, w, r), i % 2 ? 'light' : 'norm', true, false));
      return [...cells, P(rect(0, s, w, r), 'line', false)];
    }
    default:
      return [P(rect(0, s, w, r))];
  }
}

/** The cells of a divided bar, each with the label of the mark at its beginning. */
function cellsOf(w: number, marks: readonly Mark[]): { x: number; w: number; label?: string }[] {
  const inside = marks.filter(({ x }) => x > 1e-6 && x < w - 1e-6);
  const first = marks.find(({ x }) => x <= 1e-6);
  const starts = [{ x: 0, label: first?.label }, ...inside];
  return starts.map(({ x, label }, i) => ({ x, w: (starts[i + 1]?.x ?? w) - x, label }));
}

function drawMarks({ style, h, r, s }: Bar, marks: readonly Mark[]): ResolvedPath[] {
  if (style === DIVIDED || marks.length === 0) return [];
  const bottom = s + r;
  const up = (x: number, from: number, to: number): Segments => line({ x, y: from }, { x, y: to });
  const segs = marks.flatMap(({ x, major }, i) => {
    if (style === LINE) return up(x, h / 2 - 0.05, h / 2 + 0.05);
    if (style !== RULER) return up(x, bottom, bottom + 0.08);
    const next = marks[i + 1];
    const half = next ? up((x + next.x) / 2, bottom, bottom - 0.18 * r) : [];
    return [...up(x, bottom, bottom - (major ? 0.6 : 0.32) * r), ...half];
  });
  return [P(segs, 'line', false)];
}

/** The steps in which years are counted, up to thousands. */
const YEARS = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000];

/** Every nth mark; of years, those that come in even steps of at least as many. */
function everyNth(marks: readonly Mark[], n: number): Mark[] {
  const step = YEARS.find(step => step >= n) ?? n;
  const even = marks.filter(({ year }) => year !== undefined && year % step === 0);
  return even.length > 1 ? even : marks.filter((_, i) => i % n === 0);
}

/** Below the bar, at every second, third … mark where they stand closer than their dates are wide. */
function markDates({ style, w, h, r, s, size }: Bar, marks: readonly Mark[]): TextItem[] {
  const widest = Math.max(0.55, ...marks.map(({ label }) => textWidth(label, size)));
  const n = Math.max(1, Math.ceil(widest / Math.max(0.01, w / Math.max(1, marks.length))));
  const width = Math.max(0.8, widest);
  return everyNth(marks, n).map(({ x, label }) => ({
    x: x - width / 2,
    y: style === LINE ? h / 2 + 0.1 : s + r + 0.08,
    w: width,
    h: 0.2,
    text: label,
    size,
    vAlign: 'top',
    color: '@dk1',
  }));
}

/** In the cells that are wide enough. */
const cellDates = ({ w, r, s, size }: Bar, marks: readonly Mark[]): TextItem[] =>
  cellsOf(w, marks).flatMap((cell, i) =>
    cell.label && cell.w >= textWidth(cell.label, size)
      ? [{ x: cell.x, y: s, w: cell.w, h: r, text: cell.label, size, color: i % 2 ? '@dk1' : 'light' }]
      : [],
  );
