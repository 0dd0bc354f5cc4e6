import { spanAt } from '../geometry/coverage.ts';
import { layoutText, type TextLayout, wrapOf } from '../text/layout.ts';
import { DEFAULT_SIZE } from '../text/measure.ts';
import { runsOf, wholeWords, wordsOf } from '../text/pieces.ts';
import type { Doc, FullStyle, Segments, Shape, TextRect } from '../types/index.ts';
import { shapeGeometry } from './shape-geometry.ts';

type TextStyle = Pick<FullStyle, 'char' | 'para' | 'block'>;

/**
 * The rectangle of its box that a shape's text is laid out in: that of its outline, or as much wider as the text needs
 * where the outline has room for it.
 */
export function textArea(doc: Doc, shape: Shape, style: TextStyle): TextRect {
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
const linesIn = ({ text }: Shape, { char, para }: TextStyle, width: number): TextLayout =>
  layoutText(text!, char, para, width, 0, 'middle');

/** The width of the longest word of a text with the margins beside it, in inches. */
export function longestWord({ text }: Shape, { char, block }: TextStyle): number {
  const { marginL = 4, marginR = 4 } = block;
  let longest = 0;
  for (const para of text?.paras ?? []) {
    for (const group of wholeWords(runsOf(para, char, undefined))) {
      // No letter is wider than its size.
      if (group.reduce((sum, { text, look }) => sum + text.length * (look.s.size ?? DEFAULT_SIZE), 0) <= longest)
        continue;
      for (const word of wordsOf(group))
        longest = Math.max(
          longest,
          word.reduce((sum, { text, look }) => sum + look.measure(text.trim()), 0),
        );
    }
  }
  return (longest + marginL + marginR) / 72;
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

/**
 * A text's rectangle, or one as wide as the outline is at the height of the text, where fewer letters stand over the
 * outline then.
 */
function withinOutline(shape: Shape, style: TextStyle, area: TextRect, outlines: readonly Segments[]): TextRect {
  const { marginL = 4, marginR = 4 } = style.block;
  const [x, y] = [(area.l + area.r) / 2 + (marginL - marginR) / 144, (area.t + area.b) / 2];
  const spanOf = (down: number) => spanAt(outlines, x, y + down / 72) ?? [x, x];
  if (!spanAt(outlines, x, y)) return area;
  /** How far the outline reaches to both sides, in points. */
  const reachAt = (down: number) => {
    const [l, r] = spanOf(down);
    return 72 * Math.min(x - l, r - x);
  };

  /** What stands over, in points, when the text runs in so many points. */
  const over = (width: number): { sum: number; h: number; count: number } => {
    const { lines, h } = linesIn(shape, style, width);
    const left = 72 * x - width / 2;
    let sum = 0;
    for (const { x: start, w, y: base, ascent, runs } of lines) {
      if (runs.length === 0) continue;
      for (const level of [base - 0.8 * ascent, base]) {
        const [l, r] = spanOf(level);
        sum += Math.min(w, Math.max(0, 72 * l - left - start) + Math.max(0, left + start + w - 72 * r));
      }
    }
    return { sum, h, count: lines.length };
  };

  const own = roomIn(area, style);
  const first = over(own);
  if (first.sum <= UNSEEN) return area;
  let best = { sum: first.sum - UNSEEN, width: own };
  const widest = 2 * reachAt(0);
  const widths = [widest, WIDER * widest];
  for (let count = first.count; count > 0; count--) {
    const half = (count * first.h) / first.count / 2;
    widths.unshift(2 * (Math.min(reachAt(-half), reachAt(half)) - LEAST_MARGIN));
  }
  for (const width of widths) {
    if (width <= own) continue;
    const { sum } = over(width);
    if (sum < best.sum) best = { sum, width };
  }
  return { ...area, l: x - (best.width / 2 + marginL) / 72, r: x + (best.width / 2 + marginR) / 72 };
}
