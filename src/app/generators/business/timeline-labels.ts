import { layoutText } from '../../core/text/layout.ts';
import type { Rect, Shape, TextRect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { textRect } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { measuredWidth, textWidth } from '../text-width.ts';
import { fmtDateAs } from './date-format.ts';

/** What is written at a marker of a timeline, in its box. */
export interface MarkerLabels {
  /** The rectangle that its name is laid out in, which holds all lines of it. */
  text: TextRect;
  /** What the letters of the name take up, broken as they are. */
  name?: Rect & { lines: number };
  /** Where its dates stand, in letters of that size. */
  dates?: Rect & { text: string; size: number; isInBody?: boolean };
}

/** The usual font sizes of names, in points. */
const MILESTONE_SIZE = 9;
const INTERVAL_SIZE = 8;

/** Dates are smaller than the name of their marker, whose usual size is given. */
const dateSize = (shape: Pick<Shape, 'style'>, usual: number): number => 7 * letterScale(shape, usual);

const MARGIN = 4;

/** How large the name of a marker is, in inches, in lines of a width. */
function nameSize({ text, style }: Pick<Shape, 'text' | 'style'>, usual: number, width: number) {
  if (!text) return undefined;
  const { marginL = MARGIN, marginR = MARGIN } = style?.block ?? {};
  const char = { ...style?.char, size: style?.char?.size || usual };
  const room = Math.max(1, 72 * width - marginL - marginR);
  const layout = layoutText(plain(text), char, plain(style?.para ?? {}), room, 0, 'top');
  return layout.empty ? undefined : { w: layout.w / 72, h: layout.h / 72, lines: layout.lines.length };
}

/** Lets a name that needs more lines than its rectangle has grow away from what is below it. */
function withName(shape: Pick<Shape, 'text' | 'style'>, usual: number, rect: TextRect): MarkerLabels {
  const size = nameSize(shape, usual, rect.r - rect.l);
  if (!size) return { text: rect };
  const { w, h, lines } = size;
  const text = { ...rect, t: Math.min(rect.t, rect.b - h) };
  const { vAlign = 'middle', marginT = MARGIN, marginB = MARGIN } = shape.style?.block ?? {};
  const y = { top: text.t + marginT / 72, middle: (text.t + text.b - h) / 2, bottom: text.b - marginB / 72 - h }[
    vAlign
  ];
  return { text, name: { x: (rect.l + rect.r - w) / 2, y, w, h, lines } };
}

type Marker = Pick<Shape, 'sol' | 'style' | 'text'>;

const BLOCK = 7;

export function milestoneLabels(shape: Marker, w: number, h: number, style: number): MarkerLabels {
  const { sol } = shape;
  const isBlock = style === BLOCK;
  const rect = isBlock ? textRect(0, 0, w, 0.3 * h) : textRect(-0.6, 0, w + 0.6, 0.3 * h);
  const labels = withName(shape, MILESTONE_SIZE, rect);
  if (!sol?.date || sol.showDate === false) return isBlock ? labels : aside(labels, sol?.aside);
  const size = dateSize(shape, MILESTONE_SIZE);
  const text = fmtDateAs(sol.date, sol.fmt);
  const width = textWidth(text, size);
  const y = 0.3 * h + (isBlock ? 0.01 : -0.02);
  const all = { ...labels, dates: { x: (w - width) / 2, y, w: width, h: (0.18 * size) / 7, text, size } };
  return isBlock ? all : aside(all, sol.aside);
}

/** Between a marker and what stands beside it. */
const BESIDE = 0.05;

/** What is written at a milestone, to the left of its line or to the right: it begins where the line ends. */
function aside(labels: MarkerLabels, side: number | undefined): MarkerLabels {
  if (side !== -1 && side !== 1) return labels;
  const { text, name, dates } = labels;
  const by = (width = 0) => side * (width / 2 + BESIDE);
  const margin = MARGIN / 72;
  const foot = name ? name.h + 2 * margin : 0;
  // The lines of a broken name are centred, and so are dates below it that are no wider.
  const isBroken = name && dates && name.lines > 1 && dates.w < name.w;
  return {
    text: { l: text.l + by(name?.w), r: text.r + by(name?.w), t: 0, b: foot },
    ...(name && { name: { ...name, x: name.x + by(name.w), y: margin } }),
    ...(dates && { dates: { ...dates, x: dates.x + by(isBroken ? name.w : dates.w), y: Math.max(0, foot - 0.02) } }),
  };
}

/** How far above its body an interval has its name and its dates. */
export const raiseOf = ({ sol }: Pick<Shape, 'sol'>): number => Math.max(0, Number(sol?.raise) || 0);

/** What the text and the dates of an interval have at least, however short it is. */
const TEXT_WIDTH = 1.2;
const DATE_H = 0.14;
/** Names beside an interval need several lines only when they are longer. */
const LINE_WIDTH = 2.4;

/** `top` says where the room for dates in the body begins, as a share of the height; bodies that are lines have none. */
export function intervalLabels(shape: Marker, w: number, h: number, top: number | undefined): MarkerLabels {
  const { sol } = shape;
  const text = sol?.start && sol.showDate !== false ? datesOf(sol.start, sol.end, sol.fmt) : '';
  const size = dateSize(shape, INTERVAL_SIZE);
  const dates = textWidth(text, size);
  const width = Math.max(w, TEXT_WIDTH, dates);
  const x = (w - width) / 2;
  const inBody =
    text && top !== undefined && dates <= w && !sol?.datesOut
      ? { x: 0, y: top * h, w, h: (1 - top) * h, text, size, isInBody: true }
      : undefined;
  if (sol?.aside) {
    const beside = besideBody(shape, w, 0.75 * h, sol.aside, inBody ? '' : text, size);
    return inBody ? { ...beside, dates: inBody } : beside;
  }
  const foot = 0.5 * h - raiseOf(shape);
  const above = (bottom: number, from = foot - 0.5 * h) =>
    withName(shape, INTERVAL_SIZE, textRect(x, Math.min(foot - 0.5 * h, from), x + width, bottom));
  if (!text) return above(foot);
  if (inBody) return { ...above(foot), dates: inBody };
  const room = (DATE_H * size) / 7;
  const y = foot - room;
  return { ...above(y, y - room), dates: { x: (w - dates) / 2, y, w: dates, h: room, text, size } };
}

/** Name and dates of an interval in one line beside its body, whose middle is given. */
function besideBody(shape: Marker, w: number, middle: number, side: number, dates: string, size: number): MarkerLabels {
  const name = nameSize(shape, INTERVAL_SIZE, LINE_WIDTH) ?? { w: 0, h: 0, lines: 0 };
  const room = dates ? measuredWidth(dates, size) : 0;
  const height = (DATE_H * size) / 7;
  const gap = name.w > 0 && room > 0 ? BESIDE : 0;
  // The name is next to the body, and so the dates beyond it.
  const x = side < 0 ? -BESIDE - name.w : w + BESIDE;
  const datesX = side < 0 ? x - gap - room : x + name.w + gap;
  const center = x + name.w / 2;
  const half = name.h / 2 + MARGIN / 72;
  return {
    text: textRect(center - LINE_WIDTH / 2, middle - half, center + LINE_WIDTH / 2, middle + half),
    ...(name.w > 0 && { name: { x, y: middle - name.h / 2, ...name } }),
    ...(dates && {
      dates: { x: datesX, y: middle - height / 2, w: room, h: height, text: dates, size },
    }),
  };
}

const datesOf = (start: string, end: string | undefined, fmt: string | undefined): string =>
  [start, end || start].map(day => fmtDateAs(day, fmt)).join(' – ');
