import { apply, multiplyMatrix, scaleMatrix } from '../core/geometry/matrix.ts';
import { pointInPolygon } from '../core/geometry/polyline.ts';
import { pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { intoBox, worldMatrix } from '../core/model/frame.ts';
import { hasText, textOf } from '../core/model/rich-text.ts';
import { slots } from '../core/slots.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import { hidesText } from '../core/style/hides-text.ts';
import { layoutText, type TextLayout, wrapOf } from '../core/text/layout.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, Matrix, Page, Point, Rect, Shape, TextRect } from '../core/types/index.ts';
import { extrasBounds } from './extras-bounds.ts';
import { lineTextPlace } from './line-text.ts';
import { styleBeside, textTurn } from './text-turn.ts';

/**
 * The rectangle of the page that is covered by texts which stand beside their shape, such as the names of icons and those
 * of lines, with those of the shape's members; null when there are none.
 */
export function outsideTexts(doc: Doc, page: Page, shape: Shape): Rect | null {
  let all = ownText(doc, page, shape);
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    const texts = member && !member.hidden ? outsideTexts(doc, page, member) : null;
    if (texts) all = unionRect(all, texts);
  }
  return all;
}

/** The rectangle of the page that is covered by all that a shape shows beside itself: texts, dates, data graphics. */
export const besideBounds = (doc: Doc, page: Page, shape: Shape): Rect | null =>
  unionRect(outsideTexts(doc, page, shape), extrasBounds(doc, page, shape));

slots.besideBounds = besideBounds;
slots.dataBounds = extrasBounds;
slots.nameBounds = outsideTexts;

/** How far texts may run out of their rectangles, in inches. */
const BEYOND = 0.25;

const isOutside = ({ l, t, r, b }: TextRect, { w, h }: Shape) => l < 0 || t < 0 || r > w || b > h;

function ownText(doc: Doc, page: Page, shape: Shape): Rect | null {
  const boxes = [...itemBoxes(doc, page, shape), ...textBoxes(doc, page, shape)];
  return boxes.length > 0 ? pointsBounds(boxes.flat()) : null;
}

/** The corners of what a text covers in a rectangle, which a matrix takes to the page. */
function cornersOf({ lines }: TextLayout, M: Matrix, left: number, top: number): Point[][] {
  return lines.map(({ x, y, w, ascent, descent }) =>
    [x, x + w].flatMap(across =>
      [y - ascent, y + descent].map(down => apply(M, { x: left + across / 72, y: top + down / 72 })),
    ),
  );
}

/** Texts that the shape's figure comes with. */
function itemBoxes(doc: Doc, page: Page, shape: Shape, isCounted = isOutside): Point[][] {
  if (shape.kind === 'line') return [];
  const items = shapeGeometry(doc, shape).extra?.items ?? [];
  return items.flatMap(({ x, y, w, h, size = 10, align = 'center', vAlign = 'middle', ...item }) => {
    if (!item.text || item.angle || !isCounted({ l: x, t: y, r: x + w, b: y + h }, shape)) return [];
    const { char } = effectiveStyle(doc, shape, themeOf(doc, page));
    const layout = layoutText(textOf(item.text), { ...char, size }, { align }, w * 72, h * 72, vAlign);
    return cornersOf(layout, worldMatrix(page, shape), x, y);
  });
}

/** What a shape's own text covers beside it, in the coordinates of its box; null when it stands within. */
export function textBeside(doc: Doc, page: Page, shape: Shape): Rect | null {
  const corners = shape.kind === 'line' ? [] : textBoxes(doc, page, shape, scaleMatrix(1)).flat();
  return corners.length > 0 ? pointsBounds(corners) : null;
}

/** The rectangle of the page that a shape's own text covers, in it or beside it; null when it has none. */
export function textOnPage(doc: Doc, page: Page, shape: Shape): Rect | null {
  const corners = [...itemBoxes(doc, page, shape, () => true), ...textBoxes(doc, page, shape, undefined, () => true)];
  return corners.length > 0 ? pointsBounds(corners.flat()) : null;
}

slots.textBounds = textOnPage;

/** Whether a page point lies on a line of text that belongs to the shape, in it or beside it. */
export function isOnText(doc: Doc, page: Page, shape: Shape, p: Point): boolean {
  const { x, y } = intoBox(page, shape, p);
  const isThere = ({ l, t, r, b }: TextRect) => x > l - BEYOND && x < r + BEYOND && y > t - BEYOND && y < b + BEYOND;
  return [...itemBoxes(doc, page, shape, isThere), ...textBoxes(doc, page, shape, undefined, isThere)].some(
    ([a, b, c, d]) => pointInPolygon([a!, b!, d!, c!], p),
  );
}

function textBoxes(
  doc: Doc,
  page: Page,
  shape: Shape,
  toPage = worldMatrix(page, shape),
  isCounted = isOutside,
): Point[][] {
  if (!shape.text || !hasText(shape) || hidesText(doc, shape)) return [];
  const place = shape.kind === 'line' ? lineTextPlace(page, shape) : placeInBox(doc, page, shape, isCounted);
  if (!place) return [];
  const { rect, turn, wrap } = place;
  const style = effectiveStyle(doc, shape, themeOf(doc, page));
  const { char, para, block } = styleBeside(page, shape, style, rect);
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle' } = block;
  const [w, h] = [(rect.r - rect.l) * 72 - marginL - marginR, (rect.b - rect.t) * 72 - marginT - marginB];
  const room = [Math.max(1, w), Math.max(1, h)] as const;
  const layout = layoutText(shape.text, char, para, ...room, vAlign, undefined, wrap, Math.min(marginL, marginR));
  const M = turn ? multiplyMatrix(toPage, turn) : toPage;
  return cornersOf(layout, M, rect.l + marginL / 72, rect.t + marginT / 72);
}

function placeInBox(doc: Doc, page: Page, shape: Shape, isCounted: typeof isOutside) {
  const { text: rect } = shapeGeometry(doc, shape);
  return isCounted(rect, shape) ? { rect, turn: textTurn(page, shape, rect), wrap: wrapOf(shape) } : undefined;
}
