import { PlaceIndex } from '../../core/geometry/place-index.ts';
import { inflateRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { slots } from '../../core/slots.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { clearGrown, mayStayNear } from './clear-step.ts';
import { AIR } from './make-strip.ts';

/** So often others make room at most: each time, all that is further down or to the right moves on. */
const MOST = 100;

const boxesOn = (page: Page): PlaceIndex<{ id: string; r: Rect }> =>
  new PlaceIndex(
    page.root.flatMap(id => {
      const shape = page.shapes[id];
      return shape && shape.kind !== 'line' && shape.kind !== 'guide' ? { id, r: shapeBounds(page, shape) } : [];
    }),
  );

/** From the top: what makes room for one shape takes along what the next would touch. */
slots.roomForGrown = (doc, page, before, ids) => {
  const boundsOf = (on: Page, id: string) => shapeBounds(on, on.shapes[id]!);
  let now = plain(page);
  let boxes = boxesOn(now);
  let count = 0;
  for (const id of ids.toSorted((a, b) => boundsOf(before, a).y - boundsOf(before, b).y)) {
    const [was, is] = [boundsOf(before, id), boundsOf(now, id)];
    const isMet = boxes
      .near(inflateRect(is, AIR))
      .some(
        ({ id: other, r }) =>
          other !== id &&
          rectsIntersect(r, inflateRect(is, AIR)) &&
          !mayStayNear({ was, is }, { was: boundsOf(before, other), is: r }, AIR),
      );
    if (!isMet) continue;
    if (++count > MOST) return;
    clearGrown(doc, page, before, id, AIR);
    now = plain(page);
    boxes = boxesOn(now);
  }
};
