import { centerOf, inflateRect, pointDistance, rectInside, rectsIntersect } from '../core/geometry/rect.ts';
import { boundsOfIds, keptBounds } from '../core/model/bounds.ts';
import { takesPart } from '../core/model/layers.ts';
import { moveShapes } from '../core/pages/move.ts';
import { store } from '../core/store/store.ts';
import type { Page, Point, Rect } from '../core/types/index.ts';
import { copyStep } from '../core/view/units.ts';
import { visibleRect } from '../core/view/viewport.ts';

export { visibleRect };

/** The page point in the middle of the canvas. */
export const viewCenter = (): Point => centerOf(visibleRect());

/** Places tried along each side of the view at most. */
const TRIES = 60;

/** What a new box must not lie on, with whether it may lie within. */
function inTheWay(page: Page, area: Rect, isContainer: boolean): (readonly [box: Rect, holds: boolean])[] {
  return page.root.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape || !takesPart(page, shape) || (shape.conn?.begin && shape.conn.end)) return [];
    const box = keptBounds(page, shape);
    // What fills the view lies behind everything.
    return rectInside(area, box) || !rectsIntersect(box, area) ? [] : [[box, Boolean(shape.cont) && !isContainer]];
  });
}

/** The page point nearest to the middle of the view where the centre of a new box can be, so that it hides nothing. */
export function freePlace({ w, h, cont }: { w: number; h: number; cont?: unknown }): Point {
  const page = store.docPage;
  const center = viewCenter();
  const step = copyStep(page);
  const seen = visibleRect();
  const [left, top] = [Math.max(seen.x, 0), Math.max(seen.y, 0)];
  const onPage = {
    x: left,
    y: top,
    w: Math.min(seen.x + seen.w, page.w) - left,
    h: Math.min(seen.y + seen.h, page.h) - top,
  };
  const area = rectInside({ ...center, w: 0, h: 0 }, onPage) ? onPage : seen;
  const taken = inTheWay(page, area, Boolean(cont));
  const boxAt = ({ x, y }: Point): Rect => ({ x: x - w / 2, y: y - h / 2, w, h });
  const isFree = (at: Point, room: number) => {
    const box = inflateRect(boxAt(at), room);
    return taken.every(([other, holds]) => !rectsIntersect(box, other, 1e-6) || (holds && rectInside(box, other)));
  };
  if (isFree(center, 0)) return center;

  const stride = Math.max(step, Math.max(area.w, area.h) / TRIES);
  const places: Point[] = [];
  const reach = Math.ceil(Math.max(area.w, area.h) / stride);
  for (let i = -reach; i <= reach; i++) {
    for (let j = -reach; j <= reach; j++) {
      const at = { x: center.x + i * stride, y: center.y + j * stride };
      if (rectInside(boxAt(at), area)) places.push(at);
    }
  }
  places.sort((a, b) => pointDistance(a, center) - pointDistance(b, center));
  const free = places.find(at => isFree(at, step * 0.9));
  if (free) return free;

  // A full view: at least no pin lies on another.
  const pins = page.root.flatMap(id => page.shapes[id] ?? []);
  let at = center;
  while (pins.some(pin => pointDistance(pin, at) < step / 2)) at = { x: at.x + step, y: at.y + step };
  return at;
}

/** Moves what an edit has just put on its draft page, in the middle of the view, to where it hides nothing. */
export function clearOfOthers(page: Page, ids: string[]): string[] {
  const box = boundsOfIds(page, ids);
  if (!box) return ids;
  const from = centerOf(box);
  const to = freePlace(box);
  const isFree = pointDistance(to, viewCenter()) < 1e-9;
  if (!isFree) moveShapes(page, ids, to.x - from.x, to.y - from.y);
  return ids;
}
