import { centerOf, inflateRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { containerMargin, headingInsets } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { isTaker, standsFree } from '../../core/pages/covered.ts';
import { takesIn } from '../../core/pages/drop-target.ts';
import { seenBox } from '../../core/pages/seen-box.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { ClipboardPayload } from './payload.ts';

/** Inches between what a container holds and what is pasted into it. */
const GAP = 0.2;

/** The container that the user has selected for what he pastes; nothing when it is what he copied. */
export function chosenContainer({ root, docId, pageId, isCut }: ClipboardPayload): Shape | undefined {
  const { docPage: page, selShapes } = store;
  const [container] = selShapes;
  if (!container || selShapes.length > 1 || !isTaker(page, container)) return undefined;
  const isCopied = !isCut && docId === store.doc.id && pageId === store.pageId && root.includes(container.id);
  return isCopied ? undefined : container;
}

/** The middle of the first place in a container where a box hides nothing, or else below all that it holds. */
export function placeIn(container: Shape, { w, h }: Rect): Point {
  const { doc, docPage: page } = store;
  const margin = containerMargin(container.cont!);
  const { l, t, r, b } = headingInsets(container.cont);
  const box = shapeBounds(page, container);
  const inside = { x: box.x + l, y: box.y + t, w: box.w - l - r, h: box.h - t - b };
  const room = inflateRect(inside, -margin);
  const held = container.cont!.members.flatMap(id => {
    const member = page.shapes[id];
    return member && member.kind !== 'line' ? seenBox(doc, page, member) : [];
  });
  const columns = [room.x, ...held.map(other => other.x + other.w + GAP)].sort((a, b) => a - b);
  const rows = [room.y, ...held.map(other => other.y + other.h + GAP)].sort((a, b) => a - b);
  const isFree = (place: Rect) =>
    rectInside(place, room, 1e-6) && !held.some(other => rectsIntersect(inflateRect(other, GAP - 1e-6), place));
  const places = rows.flatMap(y => columns.map(x => ({ x, y, w, h })));
  const { x, y } = places.find(isFree) ?? { x: room.x, y: rows.at(-1)! };
  return { x: x + w / 2, y: y + h / 2 };
}

/** Puts pasted shapes of a draft page into a container, as far as that takes them. */
export function putInto(page: Page, id: string, pasted: readonly string[]): void {
  const now = plain(page);
  for (const one of pasted) {
    const shape = now.shapes[one]!;
    if (shape.memberOf !== undefined || !standsFree(now, shape)) continue;
    if (takesIn(now, now.shapes[id]!, shape, centerOf(shapeBounds(now, shape)))) setContainer(page, one, id);
  }
}
