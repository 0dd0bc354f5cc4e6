import { centerOf, pointInRect, rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { hasText, textOf } from '../model/rich-text.ts';
import { descendants, topAncestor } from '../model/tree.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';
import { isWithinReach } from './touch.ts';

/** Inches that two texts keep from each other, at least. */
const APART = 0.08;

/**
 * The shape in whose text the user writes on `shape`, of which the part `pressed` was clicked, perhaps at the point `at`. A
 * group and its parts never get an empty text over one that is seen there: then that is meant, whosever it is.
 */
export function textMeant(doc: Doc, page: Page, shape: Shape, pressed: string | undefined, at?: Point): string {
  const { id } = shape;
  if (hasText(shape) || (!shape.parent && !shape.children)) return id;
  const top = topAncestor(page, id);
  const boxOf = (other: Shape) => slots.textBounds?.(doc, page, other) ?? undefined;
  const texts = [top, ...descendants(page, top)].flatMap(each => {
    const other = page.shapes[each]!;
    const box = hasText(other) && takesPart(page, other) && isWithinReach(page, other) ? boxOf(other) : undefined;
    return box ? { id: each, box } : [];
  });
  const under = at && texts.findLast(({ box }) => pointInRect(box, at));
  if (under) return under.id;

  const part = page.shapes[pressed ?? ''];
  // Keys go on from part to part, and what was pressed stays behind.
  if (part && (part === shape || descendants(page, id).includes(part.id))) {
    if (texts.some(text => text.id === part.id)) return part.id;
    const area = shapeBounds(page, part);
    const [only, ...others] = texts.filter(({ box }) => pointInRect(area, centerOf(box)));
    if (only && others.length === 0) return only.id;
  }

  // Who writes on a figure whose name stands beside it means the name.
  const name = texts.find(text => text.id === top);
  if (name && !rectsIntersect(name.box, shapeBounds(page, page.shapes[top]!), -APART)) return top;

  const own = boxOf({ ...shape, text: textOf('x') });
  return (own && texts.findLast(({ box }) => rectsIntersect(box, own, APART))?.id) ?? id;
}
