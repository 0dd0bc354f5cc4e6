import {
  centerOf,
  clamp,
  inflateRect,
  pointDistance,
  rectInside,
  rectsIntersect,
  unionRect,
} from '../core/geometry/rect.ts';
import { boundsOfIds, keptBounds } from '../core/model/bounds.ts';
import { takesPart } from '../core/model/layers.ts';
import { isPageSized } from '../core/model/paper.ts';
import { isScenery } from '../core/model/scenery.ts';
import { headingInsets } from '../core/model/tree.ts';
import { moveShapes } from '../core/pages/move.ts';
import { stepGap } from '../core/process/step-gap.ts';
import { store } from '../core/store/store.ts';
import type { Page, Point, Rect, Shape, SolutionData } from '../core/types/index.ts';
import { copyStep } from '../core/view/units.ts';
import { scrollIntoView, visibleRect } from '../core/view/viewport.ts';
import { besideBounds } from '../render/outside-texts.ts';
import { hasRoom, type Obstacle, placeAfter, placeAnywhere, placeNearby, slideDown } from './next-place.ts';

export { visibleRect };

/** The page point in the middle of the canvas. */
export const viewCenter = (): Point => centerOf(visibleRect());

/** What of a part of the plane lies on a page. */
function cutToPage(seen: Rect, { w, h }: Page): Rect {
  const [x, y] = [Math.max(seen.x, 0), Math.max(seen.y, 0)];
  return { x, y, w: Math.min(seen.x + seen.w, w) - x, h: Math.min(seen.y + seen.h, h) - y };
}

/** The part of the current page in sight; all that is in sight where that is beside the page. */
export function pageInSight(seen = visibleRect()): Rect {
  const paper = cutToPage(seen, store.docPage);
  return paper.w > 0 && paper.h > 0 ? paper : seen;
}

/** The part of the page in sight; all that is in sight where no page is in its middle. */
function paperInSight(seen: Rect, page: Page): Rect {
  const paper = cutToPage(seen, page);
  return rectInside({ ...centerOf(seen), w: 0, h: 0 }, paper) ? paper : seen;
}

interface There extends Obstacle {
  shape: Shape;
}

/** What a new box must not hide. */
function obstacles(page: Page, seen: Rect, isContainer: boolean): There[] {
  return page.root.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape || !takesPart(page, shape) || isScenery(shape) || (shape.conn?.begin && shape.conn.end)) return [];
    const box = unionRect(keptBounds(page, shape), besideBounds(store.doc, page, shape));
    const holds = Boolean(shape.cont) && !isContainer;
    // What fills the view lies behind everything.
    return rectInside(seen, box) && !holds ? [] : [{ shape, box, holds }];
  });
}

/** Whether a box at a place of the page hides nothing and has a little room about it. */
export function isClear(box: Rect): boolean {
  const page = store.docPage;
  const margin = copyStep(page) * 0.9;
  return hasRoom(box, { taken: obstacles(page, visibleRect(), false), gap: margin, margin });
}

interface New {
  w: number;
  h: number;
  cont?: unknown;
  sol?: SolutionData;
}

/** Behind the last lane of the frontmost chart that another lane can join. */
function behindLanes(page: Page, { w, h, sol }: New): Rect | undefined {
  if (sol?.cff !== 'lane') return undefined;
  const isMeant = (shape: Shape | undefined) =>
    shape?.sol?.cff === 'frame' && shape.sol.dir === sol.dir && takesPart(page, shape);
  const chart = page.shapes[page.root.findLast(id => isMeant(page.shapes[id])) ?? ''];
  if (!chart) return undefined;
  const box = keptBounds(page, chart);
  return sol.dir === 'v' ? { x: box.x + box.w, y: box.y, w, h } : { x: box.x, y: box.y + box.h, w, h };
}

/** A place in the container that is selected, such as a lane: at its beginning, or else after what was put there last. */
function inSelected(page: Page, { w, h, cont }: New): Rect | undefined {
  const container = store.sel.length === 1 ? page.shapes[store.sel[0]!] : undefined;
  const own = container?.cont;
  if (!own || cont || own.locked || own.kind === 'list' || own.kind === 'cff') return undefined;
  const box = keptBounds(page, container);
  const { l, t, r, b } = headingInsets(own);
  const area = { x: box.x + l, y: box.y + t, w: box.w - l - r, h: box.h - t - b };
  const taken = obstacles(page, area, false);
  const last = taken.findLast(({ shape, holds }) => !holds && shape.memberOf === container.id);
  const margin = copyStep(page) * 0.9;
  const { x, y } = centerOf(area);
  const isRow = area.w > area.h;
  const first = { x: isRow ? area.x + margin : x - w / 2, y: isRow ? y - h / 2 : area.y + margin, w, h };
  for (const gap of [stepGap(page), margin]) {
    const room = { area, taken, gap, margin };
    const found = last ? placeAfter(last.box, first, room) : slideDown(first, room);
    if (found) return found;
  }
  return placeAnywhere(first, { area, taken, gap: margin, margin });
}

/** The place nearest to a box at which it keeps a margin to the edge of the page, if it is small enough for that. */
export function onPaper({ x, y, w, h }: Rect, page: Page, margin = 0): Rect {
  const within = (at: number, length: number, side: number) =>
    length > side - 2 * margin ? at : clamp(at, margin, side - margin - length);
  return { x: within(x, w, page.w), y: within(y, h, page.h), w, h };
}

/**
 * Where the centre of a new box belongs that nobody has given a place, so that it hides nothing: in the container that is
 * selected, else in the middle of the view, then below what was put there last, and where no room is left below, at the top of a new column. A place out of sight is
 * scrolled to. What `staysInSight`, such as a picture, lies on the page in view, over others where no room is left.
 */
export function freePlace(master: New, staysInSight = false): Point {
  const page = store.docPage;
  const { w, h, cont } = master;
  if (isPageSized(page, { w, h })) return { x: page.w / 2, y: page.h / 2 };
  const visible = visibleRect();
  const lane = behindLanes(page, master) ?? (staysInSight ? undefined : inSelected(page, master));
  if (lane) return centerOf(inSight(lane, visible));
  const center = centerOf(visible);
  const seen = paperInSight(visible, page);
  const taken = obstacles(page, seen, Boolean(cont));
  const margin = copyStep(page) * 0.9;
  // What is larger than the page begins at its edge.
  const x = w > page.w ? margin : center.x - w / 2;
  const inMiddle = { x, y: h > page.h ? margin : center.y - h / 2, w, h };
  const isOverPage = seen !== visible;
  const middle = staysInSight || isOverPage ? onPaper(inMiddle, page, staysInSight ? 0 : margin) : inMiddle;
  if (hasRoom(middle, { taken, gap: margin, margin })) return centerOf(middle);

  if (!staysInSight) return centerOf(inSight(nextPlace(page, middle, seen, taken, margin), visible));
  const room = { area: seen, taken, gap: margin, margin };
  const place = placeNearby(middle, room) ?? placeAnywhere(middle, room) ?? middle;
  return centerOf(rectsIntersect(place, visible) ? place : inSight(place, visible));
}

/** Scrolls to a place that is out of sight; gives it. */
function inSight(place: Rect, visible: Rect): Rect {
  const [w, h] = [Math.min(place.w, visible.w), Math.min(place.h, visible.h)];
  if (!rectInside(place, visible)) scrollIntoView({ ...place, w, h });
  return place;
}

function nextPlace(page: Page, middle: Rect, seen: Rect, taken: There[], margin: number): Rect {
  const paper = { x: 0, y: 0, w: page.w, h: page.h };
  const last = taken.findLast(({ box, holds }) => !holds && rectsIntersect(box, seen));
  const container = page.shapes[last?.shape.memberOf ?? ''];
  for (const area of container ? [keptBounds(page, container), seen, paper] : [seen, paper]) {
    for (const gap of [stepGap(page), margin]) {
      const room = { area, taken, gap, margin };
      const found = last ? placeAfter(last.box, middle, room) : slideDown(middle, room);
      if (found) return found;
    }
  }
  for (const area of [seen, paper]) {
    const found = placeAnywhere(middle, { area, taken, gap: margin, margin });
    if (found) return found;
  }
  // A photo that fills the page is there to be written on.
  const others = taken.filter(({ shape }) => !shape.image);
  if (others.length < taken.length) {
    const isRoom = hasRoom(middle, { taken: others, gap: margin, margin });
    return isRoom ? middle : nextPlace(page, middle, seen, others, margin);
  }
  // The page is full.
  const all = taken.reduce<Rect | null>((box, other) => unionRect(box, other.box), null) ?? seen;
  return { ...middle, x: all.x + all.w + stepGap(page), y: all.y };
}

/**
 * Moves what an edit has just put on its draft page, in the middle of the view, to where it hides nothing. `room` is what its
 * lines need round it.
 */
export function clearOfOthers(page: Page, ids: string[], staysInSight = false, room = 0): string[] {
  const box = boundsOfIds(page, ids);
  if (!box) return ids;
  const from = centerOf(box);
  const to = freePlace(inflateRect(box, room), staysInSight);
  if (pointDistance(to, from) > 1e-9) moveShapes(page, ids, to.x - from.x, to.y - from.y);
  return ids;
}
