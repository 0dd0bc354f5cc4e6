import { centerOf, pointInRect, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Page, Point, Rect } from '../types/index.ts';
import { layoutNodes, titlesOf } from './graph.ts';
import { isLane } from './levels.ts';

/** Inches that the arranged shapes keep from the edges of the page where they fit on it. */
const MARGIN = 0.5;

export const cornerOf = (boxes: readonly Rect[]): Point => ({
  x: Math.min(...boxes.map(({ x }) => x)),
  y: Math.min(...boxes.map(({ y }) => y)),
});

/** Shapes that are arranged among themselves. */
export interface Block {
  ids: readonly string[];
  /** Where they stand now. */
  boxes: readonly Rect[];
  /** Their new middles from the block's corner. */
  offsets: readonly Point[];
  /** Inches that it needs beside its left side where the page has them. */
  beside: number;
  /** They were chosen: the other shapes stay. */
  isChosen: boolean;
}

/** Where the top-left corner of a block goes: where it is now, or further in so that all of it is on the page. */
export function blockCorner(page: Page, block: Block): Point {
  const { boxes, isChosen } = block;
  const now = cornerOf(boxes);
  const size = sizeOf(block);
  // Where a page has grown, it gets smaller again when all of it fits on the first sheets.
  const { x, y, w, h } = (!isChosen && page.autoBase) || { x: 0, y: 0, w: page.w, h: page.h };
  const lowest = y + h - size.h - MARGIN;
  const left = (!isChosen && leftBelowTitle(page, block, size.w)) || now.x;
  const corner = {
    x: Math.max(x + MARGIN, Math.min(Math.max(left, x + block.beside), x + w - size.w - MARGIN)),
    y: Math.max(y + MARGIN, Math.min(now.y, lowest)),
  };
  // Where there is no room below a title, or beside the shapes that stay, the page grows.
  const still = stillOn(page, block);
  if (still.some(box => rectsIntersect(box, { ...corner, ...size }))) corner.y = Math.max(MARGIN, now.y);
  if (isChosen && coversOthers(page, block, { ...corner, ...size })) {
    Object.assign(corner, { x: Math.max(MARGIN, now.x), y: Math.max(MARGIN, now.y) });
  }
  const middle = now.y + Math.max(...boxes.map(box => box.y + box.h - now.y)) / 2;
  for (const box of still.sort((a, b) => a.y - b.y)) {
    if (centerOf(box).y < middle && placesAt(block, corner).some(place => rectsIntersect(place, box))) {
      const end = box.y + box.h;
      // Where it would stay if it were laid out again.
      corner.y = lowest > end ? Math.min(end + MARGIN / 2, lowest) : end + MARGIN / 2;
    }
  }
  return corner;
}

/** The left side of a block that stays in the middle below a title, if its shapes stand so. */
function leftBelowTitle(page: Page, { boxes }: Block, width: number): number | undefined {
  const middle = centerOf(boxes.reduce((all, box) => unionRect(all, box))).x;
  const isBelow = titlesOf(page).some(
    id => Math.abs(centerOf(shapeBounds(page, page.shapes[id]!)).x - middle) < MARGIN,
  );
  return isBelow ? middle - width / 2 : undefined;
}

function placesAt({ boxes, offsets }: Block, { x, y }: Point): Rect[] {
  return boxes.map(({ w, h }, i) => ({ x: x + offsets[i]!.x - w / 2, y: y + offsets[i]!.y - h / 2, w, h }));
}

function sizeOf(block: Block): { w: number; h: number } {
  const places = placesAt(block, { x: 0, y: 0 });
  return { w: Math.max(...places.map(({ x, w }) => x + w)), h: Math.max(...places.map(({ y, h }) => y + h)) };
}

/** The lanes of a page's charts, and its titles. */
function stillOn(page: Page, block: Block): Rect[] {
  const lanes = page.root.filter(id => page.shapes[id] && isLane(page.shapes[id]));
  return [...lanes.map(id => shapeBounds(page, page.shapes[id]!)), ...placesOfOthers(page, titlesOf(page), block)];
}

/** Whether a block of arranged shapes would cover other shapes. */
function coversOthers(page: Page, block: Block, place: Rect): boolean {
  const shapes = layoutNodes(page).filter(id => !page.shapes[id]!.cont);
  return placesOfOthers(page, shapes, block).some(box => rectsIntersect(box, place));
}

/** Where those of some shapes stand that aren't in a block, and don't lie on one of its shapes now. */
function placesOfOthers(page: Page, shapes: readonly string[], { ids }: Block): Rect[] {
  const placeOf = (id: string) => shapeBounds(page, page.shapes[id]!);
  const own = ids.map(placeOf);
  const others = shapes.filter(id => !ids.includes(id)).map(placeOf);
  return others.filter(place => !own.some(box => pointInRect(box, centerOf(place))));
}
