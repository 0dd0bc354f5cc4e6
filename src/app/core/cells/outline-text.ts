import { shapeGeometry } from '../style/geometry.ts';
import type { Doc, Rect, Shape, TextBlock, TextRect } from '../types/index.ts';

/** What the outline of a shape says about its text, which a shape with paths of its own has to say itself. */

/** Whether a shape can get paths for its outline: not where the outline itself writes, such as the rows of a table. */
export const canTakePaths = (doc: Doc, shape: Shape): boolean => !shapeGeometry(doc, shape).extra?.items.length;

const WHOLE = 1e-6;

/** The text block that an outline gives its shape; nothing where that is the whole box. */
export function outlineTextBlock(doc: Doc, shape: Shape): TextBlock | undefined {
  const { text, textRoom: room } = shapeGeometry(doc, shape);
  const { w, h } = shape;
  const isWhole = [text.l, text.t, text.r - w, text.b - h].every(off => Math.abs(off) < WHOLE);
  if (isWhole || !(w > 0 && h > 0)) return undefined;
  const reach = room && { l: Math.max(0, text.l - room.l) / w, r: Math.max(0, room.r - text.r) / w };
  return { ...inParts(text, shape), ...(reach && (reach.l > 0 || reach.r > 0) && { reach }) };
}

export const inParts = ({ l, t, r, b }: TextRect, { w, h }: Shape): Rect => ({
  x: l / (w || 1),
  y: t / (h || 1),
  w: (r - l) / (w || 1),
  h: (b - t) / (h || 1),
});
