import { spanAt } from '../geometry/coverage.ts';
import { flattenPath } from '../geometry/path.ts';
import { layoutText, type TextLayout } from '../text/layout.ts';
import { DEFAULT_SIZE } from '../text/measure.ts';
import type { FullStyle, ResolvedGeom, Segments, Shape, TextRect } from '../types/index.ts';
import { wordWidth } from './word-width.ts';

type TextStyle = Pick<FullStyle, 'char' | 'para' | 'block'>;

/** What stays between letters and the edge above and below them, by their size; some letters reach below their line. */
const AIR = { above: 0.35, below: 0.45 };
/** The same where an outline narrows there, and has more room for the other letters of the line. */
const AIR_AT_SLOPE = { above: 0.2, below: 0.25 };

/** Points beside letters. */
const LEAST_MARGIN = 1.5;

/** How much of a text may stand over its outline, in points, before that is seen. */
const UNSEEN = 1;

/** Sides that lean by so few points are straight. */
const STRAIGHT = 1;

/** From where to where there is room on a level, in points from the box's left side. */
type Span = readonly [left: number, right: number];

/** A way to set a text: the middle and the length of its lines in points, and how much smaller its letters are. */
interface Setting {
  middle: number;
  width: number;
  less: number;
}

/** Where a text may stand in a shape; levels are points from the top of the box. */
export interface TextRoom {
  spanOf(level: number): Span;
  /** The room is as wide at the top of the text as in its middle and at its end: a higher shape is enough for more lines. */
  isStraight: boolean;
}

/** Where strokes cross a level. */
function crossings(outlines: readonly { pts: readonly { x: number; y: number }[]; closed: boolean }[], y: number) {
  return outlines.flatMap(({ pts, closed }) =>
    pts.flatMap((a, i) => {
      const b = i + 1 < pts.length ? pts[i + 1]! : closed ? pts[0]! : a;
      return a.y > y === b.y > y ? [] : a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x);
    }),
  );
}

/**
 * The room that an outline has for a text about a place in it; nothing where that text stands on no fill. Where a shape says
 * itself in which part of it the text belongs, there is none beside that.
 */
export function roomWithin(geometry: ResolvedGeom): TextRoom | undefined {
  if (!rooms.has(geometry)) rooms.set(geometry, findRoom(geometry));
  return rooms.get(geometry);
}

/** By geometry: most shapes share theirs with others. */
const rooms = new WeakMap<ResolvedGeom, TextRoom | undefined>();

function findRoom({ paths, text, textRoom = text }: ResolvedGeom): TextRoom | undefined {
  const { l, t, r, b } = text;
  const fills = paths.flatMap(({ fill, tone, segs }): Segments[] => (fill && tone !== 'none' ? [segs] : []));
  const [x, y] = [(l + r) / 2, (t + b) / 2];
  const middle = spanAt(fills, x, y);
  if (!middle) return undefined;
  const strokes = paths.flatMap(({ stroke, segs }) => (stroke ? flattenPath(segs, 0.02) : []));
  const between = (level: number, [left, right]: Span): Span => {
    const met = crossings(strokes, level);
    return [Math.max(left, ...met.filter(at => at <= x)), Math.min(right, ...met.filter(at => at > x))];
  };
  // Lines that cross the text itself bound nothing.
  const [from, to] = between(y, middle);
  const isBounded = to - from > (r - l) / 2;
  const widthAt = (level: number) => {
    const span = spanAt(fills, x, level);
    return span ? span[1] - span[0] : 0;
  };
  const point = 1 / 72;
  // Where an outline gets no narrower beyond the part for text, something else stands there, such as a lid or a heading.
  const isHead = text.t > point && widthAt(text.t / 2) >= widthAt(text.t + point) - point;
  const foot =
    paths.length > 0
      ? Math.max(...paths.flatMap(({ segs }) => flattenPath(segs, 0.1)).flatMap(({ pts }) => pts.map(p => p.y)))
      : b;
  const isFoot = foot - text.b > point && widthAt((text.b + foot) / 2) >= widthAt(text.b - point) - point;
  const known = new Map<number, Span>();
  const spanOf = (level: number): Span => {
    const rounded = Math.round(2 * level) / 2;
    let span = known.get(rounded);
    if (!span) {
      const at = rounded / 72;
      const isBarred = (isHead && at < text.t - point / 2) || (isFoot && at > text.b + point / 2);
      const filled = isBarred ? undefined : spanAt(fills, x, at);
      const [left, right] = !filled ? [x, x] : isBounded ? between(at, filled) : filled;
      span = [72 * Math.max(left, Math.min(l, textRoom.l)), 72 * Math.min(right, Math.max(r, textRoom.r))];
      known.set(rounded, span);
    }
    return span;
  };
  const spans = [0.1, 0.5, 0.9].map(part => spanOf(72 * (text.t + part * (text.b - text.t))));
  const isStraight = [0, 1].every(side => {
    const ends = spans.map(span => span[side]!);
    return Math.max(...ends) - Math.min(...ends) <= STRAIGHT;
  });
  return { spanOf, isStraight };
}

/** The size of the smallest letters of a text that its shape's format or their own give them. */
function smallestSize({ text }: Shape, { char }: Pick<TextStyle, 'char'>): number {
  const own = char.size ?? DEFAULT_SIZE;
  const sizes = (text?.paras ?? []).flatMap(({ runs }) => runs.map(({ s }) => s?.size ?? own));
  return sizes.length > 0 ? Math.min(...sizes) : own;
}

/** A text's rectangle, and whether all of it stands within the outline there. */
export interface TextWithin {
  rect: TextRect;
  holds: boolean;
  /** See `TextRoom`. */
  isStraight: boolean;
}

/** The same for lines that run up a shape: they need room side by side. */
export function setUpwards(shape: Shape, { char, para, block }: TextStyle, rect: TextRect, most: number): TextWithin {
  const { marginL = 4, marginR = 4, vAlign = 'middle' } = block;
  const [width, height] = [72 * (rect.b - rect.t) - marginL - marginR, 72 * (rect.r - rect.l)];
  const limit = most * smallestSize(shape, { char });
  let less = 0;
  for (; ; less++) {
    const { h } = layoutText(shape.text!, char, para, Math.max(1, width), height, vAlign, { less });
    const holds = h <= height && wordWidth(shape, { char }, less) <= width + 0.1;
    if (holds || less + 1 > limit + 1e-6) return { rect: less > 0 ? { ...rect, less } : rect, holds, isStraight: true };
  }
}

/**
 * The rectangle in which a text stands within its outline, with letters that are smaller by `most` of their size at most, if
 * need be; `holds` is false where that doesn't do, and as little as possible stands over the edge.
 */
export function setWithin(
  shape: Shape,
  style: TextStyle,
  area: TextRect,
  { spanOf, isStraight }: TextRoom,
  most: number,
): TextWithin {
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle' } = style.block;
  const margin = Math.min(marginL, marginR);
  const top = 72 * area.t + marginT;
  const height = Math.max(1, 72 * (area.b - area.t) - marginT - marginB);
  const layoutOf = ({ width, less }: Setting): TextLayout =>
    layoutText(shape.text!, style.char, style.para, width, height, vAlign, { less, margin });

  const air = isStraight ? AIR : AIR_AT_SLOPE;
  /** What stands over, in points. */
  const over = (setting: Setting): number => {
    const { lines } = layoutOf(setting);
    const left = setting.middle - setting.width / 2;
    let sum = 0;
    for (const { x, y, w, ascent, runs } of lines) {
      if (runs.length === 0) continue;
      const [size, base] = [ascent / 0.8, top + y];
      for (const level of [base - (0.64 + air.above) * size, base - 0.3 * size, base + air.below * size]) {
        const [l, r] = spanOf(level);
        const [before, behind] = [l + LEAST_MARGIN - left - x, left + x + w + LEAST_MARGIN - r];
        sum += Math.min(w, Math.max(0, before) + Math.max(0, behind));
      }
    }
    return sum;
  };
  /** A long word may reach into the margins. */
  const beside = Math.max(0, margin - LEAST_MARGIN) * ((style.para.align ?? 'center') === 'center' ? 2 : 1);
  const size = style.char.size ?? DEFAULT_SIZE;
  const limit = most * smallestSize(shape, style);
  const widest = spanOf(36 * (area.t + area.b));
  // A word for which no line is wide enough is broken in letters of any size.
  const isEndless = wordWidth(shape, style, limit) > (isStraight ? 1 : 2) * (widest[1] - widest[0]);
  const isWhole = ({ width, less }: Setting) => isEndless || wordWidth(shape, style, less) <= width + beside + 0.1;
  const rectOf = ({ middle, width, less }: Setting): TextRect => ({
    ...area,
    l: (middle - width / 2 - marginL) / 72,
    r: (middle + width / 2 + marginR) / 72,
    ...(less > 0 && { less }),
  });

  const own: Setting = {
    middle: 36 * (area.l + area.r) + (marginL - marginR) / 2,
    width: Math.max(1, 72 * (area.r - area.l) - marginL - marginR),
    less: 0,
  };
  if (isWhole(own) && over(own) <= UNSEEN) return { rect: area, holds: true, isStraight };

  const center = top + height / 2;
  /** The room that a number of lines has within the outline. */
  const roomFor = (count: number, lineHeight: number, less: number): Setting => {
    const half = (count * lineHeight) / 2;
    const [l, r] = [-half, 0, half]
      .map(down => spanOf(center + down))
      .reduce(([l, r], span) => [Math.max(l, span[0]), Math.min(r, span[1])] as const);
    return { middle: (l + r) / 2, width: r - l - 2 * LEAST_MARGIN - beside, less };
  };
  let best = { sum: Infinity, setting: own };
  for (let less = 0; less <= limit + 1e-6; less++) {
    const { h, lines } = layoutOf({ ...own, less });
    const lineHeight = h / Math.max(1, lines.length);
    const counts = isStraight || vAlign !== 'middle' ? [] : Array.from({ length: lines.length + 1 }, (_, i) => i + 1);
    // The letters of the outer lines are less high than these.
    const rooms = [...counts, ...counts.map(count => count - 0.3)].map(count => roomFor(count, lineHeight, less));
    for (const setting of [{ ...own, less }, ...rooms]) {
      if (setting.width <= 0.5 * size) continue;
      const broken = isWhole(setting) ? 0 : size;
      const sum = over(setting) + broken;
      if (sum <= UNSEEN) return { rect: rectOf(setting), holds: true, isStraight };
      if (less + 1 > limit + 1e-6 && sum < best.sum) best = { sum, setting };
    }
  }
  return { rect: rectOf(best.setting), holds: false, isStraight };
}
