import { centerOf, pointInRect } from '../geometry/rect.ts';
import type { Page, Shape } from '../types/index.ts';
import { shapeBounds } from './frame.ts';
import { hasText } from './rich-text.ts';
import { descendants } from './tree.ts';

/** Inches between the middles of two texts that don't lie on each other, at least. */
const APART = 0.3;

/** The part of a group whose text stands where that of the group would lie on it; nothing when the group has one already. */
export function textInMiddle(page: Page, group: Shape): string | undefined {
  if (hasText(group) || group.textBlock) return undefined;
  const middle = centerOf(shapeBounds(page, group));
  return descendants(page, group.id).findLast(id => {
    const part = page.shapes[id];
    if (!part || part.kind === 'line' || part.hidden || !hasText(part) || part.textBlock) return false;
    if (part.beh?.hideText || (part.style?.block?.vAlign ?? 'middle') !== 'middle') return false;
    const box = shapeBounds(page, part);
    return pointInRect(box, middle) && Math.abs(centerOf(box).y - middle.y) < APART;
  });
}
