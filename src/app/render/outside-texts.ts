import { apply, multiplyMatrix, scaleMatrix } from '../core/geometry/matrix.ts';
import { pointInPolygon } from '../core/geometry/polyline.ts';
import { pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { endTextBox, endTexts } from '../core/model/end-texts.ts';
import { intoBox, parentMatrix, routePoints, worldMatrix } from '../core/model/frame.ts';
import { textOf } from '../core/model/rich-text.ts';
import { slots } from '../core/slots.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import { layoutText, type TextLayout } from '../core/text/layout.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, Matrix, Page, Point, Rect, Shape, TextRect } from '../core/types/index.ts';
import { extrasBounds, extrasBoxes } from './extras-bounds.ts';
import { writtenText } from './written-text.ts';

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
slots.dataBoxes = extrasBoxes;
slots.nameBounds = outsideTexts;

/** How far texts may run out of their rectangles, in inches. */
const BEYOND = 0.25;

const isOutside = ({ l, t, r, b }: TextRect, { w, h }: Shape) => l < 0 || t < 0 || r > w || b > h;

function ownText(doc: Doc, page: Page, shape: Shape): Rect | null {
  const boxes = [...itemBoxes(doc, page, shape), ...textBoxes(doc, page, shape), ...endBoxes(doc, page, shape)];
  return boxes.length > 0 ? pointsBounds(boxes.flat()) : null;
}

/** The corners of what the lines of a text cover, which a matrix takes to the page. */
const cornersOf = ({ lines }: TextLayout, M: Matrix): Point[][] =>
  lines.map(({ x, y, w, ascent, descent }) =>
    [x, x + w].flatMap(across => [y - ascent, y + descent].map(down => apply(M, { x: across, y: down }))),
  );

/** Texts at the ends of a line. */
function endBoxes(doc: Doc, page: Page, line: Shape): Point[][] {
  const ends = line.kind === 'line' ? line.sol?.ends : undefined;
  if (!ends) return [];
  const { char } = effectiveStyle(doc, line, themeOf(doc, page));
  const M = parentMatrix(page, line);
  return endTexts(routePoints(line), ends, char.size).map(text => {
    const { x, y, w, h } = endTextBox(text);
    return [x, x + w].flatMap(across => [y, y + h].map(down => apply(M, { x: across, y: down })));
  });
}

/** Texts that the shape's figure comes with. */
function itemBoxes(doc: Doc, page: Page, shape: Shape, isCounted = isOutside): Point[][] {
  if (shape.kind === 'line') return [];
  const items = shapeGeometry(doc, shape).extra?.items ?? [];
  return items.flatMap(({ x, y, w, h, size = 10, align = 'center', vAlign = 'middle', ...item }) => {
    if (!item.text || item.angle || !isCounted({ l: x, t: y, r: x + w, b: y + h }, shape)) return [];
    const { char } = effectiveStyle(doc, shape, themeOf(doc, page));
    const layout = layoutText(textOf(item.text), { ...char, size }, { align }, w * 72, h * 72, vAlign);
    return cornersOf(layout, multiplyMatrix(worldMatrix(page, shape), [1 / 72, 0, 0, 1 / 72, x, y]));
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
  if (!shape.text || (shape.kind !== 'line' && !isCounted(widestArea(doc, shape), shape))) return [];
  const written = writtenText(doc, page, shape, effectiveStyle(doc, shape, themeOf(doc, page)));
  if (!written || (shape.kind !== 'line' && !isCounted(written.rect, shape))) return [];
  return cornersOf(written.layout, multiplyMatrix(toPage, written.toBox));
}

/** The rectangle that a shape's text doesn't leave, however long it is. */
function widestArea(doc: Doc, shape: Shape): TextRect {
  const { text, textRoom = text } = shapeGeometry(doc, shape);
  return { ...text, l: Math.min(text.l, textRoom.l), r: Math.max(text.r, textRoom.r) };
}
