import { rectInside, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { legendScale, ROW_H } from '../../generators/business/legend.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { hasRoom, placeAnywhere } from '../../ui/next-place.ts';
import { isClear } from '../../ui/view-area.ts';

export const WIDTH = 2.4;
/** What a legend of a data graphic is higher than its rows. */
const FRAME = 0.35;
export const heightOf = (rows: number, frame = FRAME): number => frame + ROW_H * rows;

const MOST_COLUMNS = 3;
/** Between a legend and what is beside it, and the edge of the page. */
const GAP = 0.1;

type Size = Pick<Rect, 'w' | 'h'>;

/** How large a legend of so many rows may be: with one column, or with more. */
export const legendSizes = (rows: number, frame = FRAME): Size[] =>
  Array.from({ length: Math.max(1, Math.min(MOST_COLUMNS, rows)) }, (_, i) => ({
    w: WIDTH * (i + 1),
    h: heightOf(Math.ceil(rows / (i + 1)), frame),
  }));

/**
 * Where a legend of a plain page goes that needs another size: it grows from one of its corners, gets a further column, or
 * goes elsewhere, so that it hides nothing. It may go on hiding what it hid before.
 */
export function placeOfLegend(page: Page, id: string, box: Rect, sizes: readonly Size[]): Rect {
  const others = page.root.flatMap(other => {
    const shape = page.shapes[other];
    if (!shape || other === id || (shape.conn?.begin && shape.conn.end)) return [];
    return takesPart(page, shape) && !isScenery(shape)
      ? { box: unionRect(shapeBounds(page, shape), besideBounds(store.doc, page, shape)), holds: Boolean(shape.cont) }
      : [];
  });
  const taken = others.filter(other => hasRoom(box, { taken: [other], gap: 0, margin: 0 }));
  const paper = { x: 0, y: 0, w: page.w, h: page.h };
  for (const { w, h } of sizes) {
    const [right, bottom] = [box.x + box.w - w, box.y + box.h - h];
    for (const { x, y } of [box, { x: right, y: box.y }, { x: box.x, y: bottom }, { x: right, y: bottom }]) {
      const place = { x, y, w, h };
      if (rectInside(place, paper) && hasRoom(place, { taken, gap: 0, margin: 0 })) return place;
    }
  }
  const room = { area: paper, taken: others, gap: GAP, margin: GAP };
  for (const size of sizes) {
    const place = placeAnywhere(size, room);
    if (place) return place;
  }
  return { ...box, ...sizes[0]! };
}

/**
 * The place and size that a legend of a plain page needs for another number of rows. One that the user made smaller or
 * larger stays so, for its rows find their places in it, unless `frame` says that it always follows them.
 */
export function sizeForRows(page: Page, id: string, count: number, frame?: number): Partial<Shape> {
  const shape = page.shapes[id]!;
  const { sol, w, h, angle, parent, locX = 0.5, locY = 0.5 } = shape;
  const k = legendScale(shape);
  const was = sol?.rows?.length ?? 0;
  const fits = (columns: number) => Math.abs(h - k * heightOf(Math.ceil(was / columns), frame)) < 1e-3;
  const columns = [1, 2, 3].find(fits) ?? (frame && 1);
  if (was === count || !columns) return {};
  const wider = w / columns / WIDTH;
  const sizes = legendSizes(count, frame).map(size => ({ w: wider * size.w, h: k * size.h }));
  const box = { x: shape.x - locX * w, y: shape.y - locY * h, w, h };
  const place = parent || angle ? { ...box, h: sizes[0]!.h } : placeOfLegend(page, id, box, sizes);
  const at = { x: place.x + locX * place.w, y: place.y + locY * place.h };
  return { w: place.w, h: place.h, ...(!angle && at) };
}

/** Moves a new legend to the first corner of its draft page where it hides nothing, in the first size that has room. */
export function toFreeCorner(page: Page, id: string, sizes: readonly Size[]): boolean {
  const legend = page.shapes[id]!;
  const fromRight = page.w - legend.x - legend.w / 2;
  const top = legend.y - legend.h / 2;
  for (const { w, h } of sizes) {
    const [right, bottom] = [page.w - fromRight - w, page.h - top - h];
    if (bottom < 0 || right < 0) continue;
    for (const at of [
      { x: right, y: top },
      { x: fromRight, y: top },
      { x: right, y: bottom },
      { x: fromRight, y: bottom },
    ]) {
      if (!isClear({ ...at, w, h })) continue;
      Object.assign(legend, { x: at.x + w / 2, y: at.y + h / 2, w, h });
      return true;
    }
  }
  return false;
}
