import { type Span, spanAt } from '../geometry/coverage.ts';
import { GAVE_WAY, GIVING_WAY_IN_FIXED } from '../text/giving-way.ts';
import { layoutText, type TextLayout, wrapOf } from '../text/layout.ts';
import { DEFAULT_SIZE, fontsSeen } from '../text/measure.ts';
import type { Doc, FullStyle, ResolvedGeom, RichText, Segments, Shape, TextRect } from '../types/index.ts';
import { plain } from '../update.ts';
import { isSettled } from './settled.ts';
import { shapeGeometry } from './shape-geometry.ts';
import { roomWithin, setUpwards, setWithin, type TextWithin } from './within-outline.ts';
import { wordWidth } from './word-width.ts';

type TextStyle = Pick<FullStyle, 'char' | 'para' | 'block'>;

/**
 * The rectangle of its box that a shape's text is laid out in: that of its outline, or as much wider as the text needs
 * where the outline has room for it.
 */
export function textArea(doc: Doc, shape: Shape, style: TextStyle, most = GIVING_WAY_IN_FIXED): TextRect {
  if (shape.beh?.keepsTextIn && shape.text) return keptArea(doc, shape, style, most) ?? usualArea(doc, shape, style);
  return usualArea(doc, shape, style);
}

interface Kept {
  geometry: ResolvedGeom;
  most: number;
  text: RichText;
  style: TextStyle;
  fonts: number;
  rect: TextRect | undefined;
}

const kept = new WeakMap<Shape, Kept>();

/** The rectangle of a text that keeps to its outline on all sides, by record; nothing where it stands elsewhere. */
function keptArea(doc: Doc, given: Shape, style: TextStyle, most: number): TextRect | undefined {
  const shape = plain(given);
  const geometry = shapeGeometry(doc, shape);
  const text = shape.text!;
  const last = kept.get(shape);
  const isSame =
    last?.geometry === geometry &&
    last.most === most &&
    last.text === text &&
    last.fonts === fontsSeen() &&
    (['char', 'para', 'block'] as const).every(key => last.style[key] === style[key]);
  if (isSame) return last.rect;
  const rect = textWithin(doc, shape, style, most)?.rect;
  if (isSettled(doc, shape)) kept.set(shape, { geometry, most, text, style, fonts: fontsSeen(), rect });
  return rect;
}

/**
 * Where a shape's text stands within its outline in letters that give way by so much of their size at most, and whether that
 * is enough; nothing for texts that no outline holds, or that have room by themselves.
 */
export function textWithin(doc: Doc, shape: Shape, style: TextStyle, most: number): TextWithin | undefined {
  const geometry = shapeGeometry(doc, shape);
  const { text: rect, textRoom } = geometry;
  if (!shape.text || shape.kind === 'line' || shape.beh?.textAutoHeight || wrapOf(shape) !== true) return undefined;
  const room = roomWithin(geometry);
  if (!room) return undefined;
  if (style.block.direction === 'vertical') return setUpwards(shape, style, rect, most);
  const area = textRoom && !room.isStraight ? holdingWords(shape, style, rect, textRoom) : rect;
  return setWithin(shape, style, area, room, most);
}

/** Where text stood before it kept to its outline on all sides. */
function usualArea(doc: Doc, shape: Shape, style: TextStyle): TextRect {
  const { text: rect, textRoom: room, paths } = shapeGeometry(doc, shape);
  if (!room || room.r - room.l <= rect.r - rect.l || !shape.text || style.block.direction === 'vertical') return rect;
  const area = holdingWords(shape, style, rect, room);
  if (shape.beh?.textAutoHeight || wrapOf(shape) !== true || (style.block.vAlign ?? 'middle') !== 'middle') return area;
  // Most texts fit, and then need no look at the outline.
  if (area === rect && linesIn(shape, style, roomIn(area, style)).h <= 72 * (rect.b - rect.t)) return area;
  return withinOutline(
    shape,
    style,
    area,
    paths.flatMap(({ fill, segs }) => (fill ? [segs] : [])),
  );
}

/** The length of lines in a rectangle, in points. */
const roomIn = ({ l, r }: TextRect, { block: { marginL = 4, marginR = 4 } }: TextStyle) =>
  Math.max(1, 72 * (r - l) - marginL - marginR);

/** A text in lines of a length in points, about the middle of its height. */
const linesIn = ({ text }: Shape, { char, para }: TextStyle, width: number, less = 0): TextLayout =>
  layoutText(text!, char, para, width, 0, 'middle', { less });

/** The width of the longest word of a text with the margins beside it, in inches. */
export function longestWord(shape: Shape, style: TextStyle): number {
  const { marginL = 4, marginR = 4 } = style.block;
  return (wordWidth(shape, style) + marginL + marginR) / 72;
}

/** A text's rectangle, as much wider as the longest word needs. */
function holdingWords(shape: Shape, style: TextStyle, rect: TextRect, room: { l: number; r: number }): TextRect {
  const width = Math.min(longestWord(shape, style), room.r - room.l);
  if (width <= rect.r - rect.l) return rect;
  const l = Math.min(Math.max(room.l, (rect.l + rect.r - width) / 2), room.r - width);
  return { ...rect, l, r: l + width };
}

/** Points that letters keep from their outline where the text's own area can't hold them. */
const LEAST_MARGIN = 1;

/** Of two faults a line that is a little too long for its shape is less than one that has no room at all. */
const WIDER = 1.1;

/** How much of a text may stand over its outline, in points, before its lines are broken otherwise. */
const UNSEEN = 1;

/** A way to set a text: the middle and the length of its lines in points, and how much smaller its letters are. */
interface Setting {
  middle: number;
  width: number;
  less: number;
}

/**
 * A text's rectangle, or one where its letters stand within the outline: as wide as that is at the height of the text, and
 * with slightly smaller letters if need be. Where nothing helps, fewer of them stand over it.
 */
function withinOutline(shape: Shape, style: TextStyle, area: TextRect, outlines: readonly Segments[]): TextRect {
  const { marginL = 4, marginR = 4 } = style.block;
  const [x, y] = [(area.l + area.r) / 2 + (marginL - marginR) / 144, (area.t + area.b) / 2];
  if (!spanAt(outlines, x, y)) return area;
  const spans = new Map<number, Span>();
  /** From where to where the outline reaches, in points from the box's left side; `down` points below the middle. */
  const spanOf = (down: number): Span => {
    const level = Math.round(2 * down) / 2;
    let span = spans.get(level);
    if (!span) {
      const [l, r] = spanAt(outlines, x, y + level / 72) ?? [x, x];
      span = [72 * l, 72 * r];
      spans.set(level, span);
    }
    return span;
  };

  /** What stands over, in points. */
  const over = ({ middle, width, less }: Setting): { sum: number; h: number; count: number } => {
    const { lines, h } = linesIn(shape, style, width, less);
    const left = middle - width / 2;
    let sum = 0;
    for (const { x: start, w, y: base, ascent, runs } of lines) {
      if (runs.length === 0) continue;
      for (const level of [base - 0.8 * ascent, base]) {
        const [l, r] = spanOf(level);
        sum += Math.min(w, Math.max(0, l - left - start) + Math.max(0, left + start + w - r));
      }
    }
    return { sum, h, count: lines.length };
  };
  const areaOf = ({ middle, width, less }: Setting): TextRect => ({
    ...area,
    l: (middle - width / 2 - marginL) / 72,
    r: (middle + width / 2 + marginR) / 72,
    ...(less > 0 && { less }),
  });

  const own: Setting = { middle: 72 * x, width: roomIn(area, style), less: 0 };
  const first = over(own);
  const isWhole = ({ width, less }: Setting) => wordWidth(shape, style, less) <= width + 0.1;
  if (first.sum <= UNSEEN && isWhole(own)) return area;

  /** The room that a number of lines has within the outline. */
  const roomFor = (count: number, height: number, less: number): Setting => {
    const half = (count * height) / 2;
    const [l, r] = [-half, 0, half]
      .map(spanOf)
      .reduce(([l, r], span) => [Math.max(l, span[0]), Math.min(r, span[1])] as const);
    return { middle: (l + r) / 2, width: r - l - 2 * LEAST_MARGIN, less };
  };
  const size = style.char.size ?? DEFAULT_SIZE;
  for (let less = 0; less <= GAVE_WAY.toSides * size && (less === 0 || size - less >= GAVE_WAY.smallest); less++) {
    const height = ((first.h / first.count) * (size - less)) / size;
    const counts = Array.from({ length: first.count + 1 }, (_, i) => i + 1);
    // The letters of the outer lines are less high than these.
    const rooms = [...counts, ...counts.map(count => count - 0.3)].map(count => roomFor(count, height, less));
    const settings = [{ ...own, less }, ...rooms].filter(setting => setting.width > 0 && isWhole(setting));
    const clean = settings.find(setting => over(setting).sum <= UNSEEN);
    if (clean) return areaOf(clean);
  }

  let best = { ...own, sum: first.sum - UNSEEN };
  const [l, r] = spanOf(0);
  const widest = 2 * Math.min(own.middle - l, r - own.middle);
  for (const width of [widest, WIDER * widest]) {
    const setting = { ...own, width };
    const { sum } = over(setting);
    if (width > own.width && sum < best.sum) best = { ...setting, sum };
  }
  return areaOf(best);
}
