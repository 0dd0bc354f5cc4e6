import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { isWithinReach } from '../../core/pages/touch.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { allTargets } from '../snap/targets.ts';

/**
 * The shape whose text is meant by a place in a group, where `target` would be written on: with no text of its own that
 * would write over the one that is seen there. That is the group's own text or a member's: the one under the pointer, or
 * else the only one that stands on what was pressed.
 */
export function withSeenText(target: string, pressed: string | undefined, p: Point): string {
  const { doc, docPage } = store;
  const { [target]: shape, [pressed ?? target]: below } = docPage.shapes;
  if (!shape || !below || hasText(shape) || (!shape.parent && !shape.children)) return target;
  const top = store.topOf(target);
  if (docPage.shapes[top]!.beh?.groupOnly) return target;
  const texts = allTargets(docPage).flatMap(({ shape: { id }, shape: other }) => {
    if (!hasText(other) || store.topOf(id) !== top || !isWithinReach(docPage, other)) return [];
    const box = textOnPage(doc, docPage, other);
    return box ? { id, box } : [];
  });
  const under = texts.findLast(({ box }) => pointInRect(box, p));
  const area = shapeBounds(docPage, below);
  const [only, ...others] = under ? [under] : texts.filter(({ box }) => pointInRect(area, centerOf(box)));
  return only && others.length === 0 ? only.id : target;
}
