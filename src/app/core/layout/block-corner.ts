import { centerOf, pointDistance, pointInRect, rectInside, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { isChartPart } from '../model/chart-part.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { SAME_LENGTH } from '../model/paper.ts';
import { freeOf, marksOn } from '../pages/free-sheet.ts';
import type { Doc, Page, Point, Rect } from '../types/index.ts';
import { isPinned } from './graph.ts';
import { isLegend, isNode } from './is-node.ts';
import { titlesOf } from './titles.ts';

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
  /** Inches at its top where nothing is to be seen: as much room as shapes need for names and data below them. */
  blank: number;
  /** They were chosen: the other shapes stay. */
  isChosen: boolean;
}

/**
 * Where the top-left corner of a block goes: where it is now, or further in so that all of it is on the page, and not on a
 * title or a band of colour that lies behind the page.
 */
export function blockCorner(doc: Doc, page: Page, block: Block): Point {
  // Where a page has grown, it gets smaller again when all of it fits on the first sheets.
  const sheet = (!block.isChosen && page.autoBase) || { x: 0, y: 0, w: page.w, h: page.h };
  const corner = cornerOn(sheet, page, block);
  const marks = marksOn(doc, page, sheet);
  const places = placesAt(block, corner);
  if (!marks.some(mark => places.some(place => rectsIntersect(place, mark)))) return corner;
  return cornerOn(freeOf(marks, sheet), page, block);
}

function cornerOn({ x, y, w, h }: Rect, page: Page, block: Block): Point {
  const { boxes, isChosen } = block;
  const now = cornerOf(boxes);
  const size = sizeOf(block);
  const lowest = y + h - size.h - MARGIN;
  const left = (!isChosen && leftBelowTitle(page, block, size.w)) || now.x;
  const corner = {
    x: Math.max(x + MARGIN, Math.min(Math.max(left, x + block.beside), x + w - size.w - MARGIN)),
    y: Math.max(y + MARGIN - block.blank, Math.min(now.y, lowest)),
  };
  if (isArranged(block)) {
    // It was found then how near to the edges the shapes may be.
    const { x: left, y: top, w: width, h: height } = boundsOfIds(page, block.ids)!;
    if (left >= x - SAME_LENGTH && left + width <= x + w + SAME_LENGTH) corner.x = now.x;
    if (top >= y - SAME_LENGTH && top + height <= y + h + SAME_LENGTH) corner.y = now.y;
  }
  // Where there is no room below a title, or beside the shapes that stay, the page grows.
  const still = stillOn(page, block);
  if (still.some(box => rectsIntersect(box, { ...corner, ...size }))) corner.y = Math.max(y + MARGIN, now.y);
  Object.assign(corner, clearCorner(page, block, corner));
  const middle = now.y + Math.max(...boxes.map(box => box.y + box.h - now.y)) / 2;
  for (const box of still.sort((a, b) => a.y - b.y)) {
    if (centerOf(box).y < middle && placesAt(block, corner).some(place => rectsIntersect(place, box))) {
      const end = box.y + box.h;
      // Where it would stay if it were laid out again.
      corner.y = lowest > end ? Math.min(end + MARGIN / 2, lowest) : end + MARGIN / 2;
    }
  }
  return besideLegends(page, block, corner, { x: x + MARGIN, y: y + MARGIN, w: w - 2 * MARGIN, h: h - 2 * MARGIN });
}

/** Whether the shapes stand to each other as they are to stand. */
function isArranged({ boxes, offsets }: Block): boolean {
  const { x, y } = cornerOf(boxes);
  const isThere = (box: Rect, at: Point) => pointDistance(centerOf(box), { x: x + at.x, y: y + at.y }) < 1e-6;
  return boxes.every((box, i) => isThere(box, offsets[i]!));
}

/** The wanted corner of a block, or the next one in an area where it covers no legend, if there is one. */
function besideLegends(page: Page, block: Block, wanted: Point, area: Rect): Point {
  const legends = legendsOn(page, block).map(({ box }) => box);
  const size = sizeOf(block);
  const isClear = (corner: Point) => {
    const places = placesAt(block, corner);
    return !legends.some(legend => places.some(place => rectsIntersect(place, legend)));
  };
  if (isClear(wanted)) return wanted;
  const gap = MARGIN / 2;
  const beside = legends.flatMap(({ x, y, w, h }) => [
    { x: wanted.x, y: y + h + gap },
    { x: wanted.x, y: y - size.h - gap },
    { x: x + w + gap, y: wanted.y },
    { x: x - size.w - gap, y: wanted.y },
  ]);
  const [next] = beside
    .filter(corner => rectInside({ ...corner, ...size }, area) && isClear(corner))
    .sort((a, b) => pointDistance(a, wanted) - pointDistance(b, wanted));
  return next ?? wanted;
}

/** Where the legends go that a block covers at a corner of a plain page, for want of other room: below it or beside it. */
export function legendsInWay(page: Page, block: Block, corner: Point): { id: string; by: Point }[] {
  const places = placesAt(block, corner);
  const { w, h } = sizeOf(block);
  const gap = MARGIN / 2;
  const paper = { x: 0, y: 0, w: page.w, h: page.h };
  return legendsOn(page, block).flatMap(({ id, box }) => {
    const isCovered = (at: Rect) => places.some(place => rectsIntersect(place, at));
    if (!isCovered(box)) return [];
    const below = { ...box, y: corner.y + h + gap };
    const beside = { ...box, x: corner.x + w + gap };
    const place = rectInside(beside, paper) && !rectInside(below, paper) ? beside : below;
    places.push(place);
    return { id, by: { x: place.x - box.x, y: place.y - box.y } };
  });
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

/** The legends of a page that a block may not cover. */
function legendsOn(page: Page, { ids }: Block): { id: string; box: Rect }[] {
  return page.root.flatMap(id => {
    const shape = page.shapes[id];
    const isMeant = shape && isLegend(shape) && takesPart(page, shape) && !ids.includes(id);
    return isMeant ? { id, box: shapeBounds(page, shape) } : [];
  });
}

/** The lanes of a page's charts, and its titles. */
function stillOn(page: Page, block: Block): Rect[] {
  const lanes = page.root.filter(id => page.shapes[id] && isChartPart(page.shapes[id]));
  return [...lanes.map(id => shapeBounds(page, page.shapes[id]!)), ...placesOfOthers(page, titlesOf(page), block)];
}

/**
 * The wanted corner of a block, or else one at which it covers no other shapes: where it has been, or right of what is in its
 * way there.
 */
function clearCorner(page: Page, block: Block, wanted: Point): Point {
  const size = sizeOf(block);
  const [pinned, others] = [true, false].map(isPinned => stayingBeside(page, block, isPinned)) as [Rect[], Rect[]];
  const inWay = (corner: Point) => {
    const places = pinned.length > 0 ? placesAt(block, corner) : [];
    const covered = pinned.filter(box => places.some(place => rectsIntersect(box, place)));
    return [...others.filter(box => rectsIntersect(box, { ...corner, ...size })), ...covered];
  };
  const { x, y, w, h } = block.boxes.reduce((all, box) => unionRect(all, box));
  const [left, top] = [Math.max(MARGIN, x), Math.max(MARGIN, y)];
  const [right, bottom] = [Math.max(left, x + w - size.w), Math.max(top, y + h - size.h)];
  const corners = [left, right].flatMap(x => [top, bottom].map(y => ({ x, y })));
  const clear = [wanted, ...corners].find(corner => inWay(corner).length === 0);
  if (clear) return clear;
  const corner = { x: left, y: top };
  for (let boxes = inWay(corner); boxes.length > 0; boxes = inWay(corner)) {
    corner.x = Math.max(...boxes.map(box => box.x + box.w)) + MARGIN;
  }
  return page.autoSize || corner.x + size.w <= page.w ? corner : corners[0]!;
}

/**
 * The places of shapes that stay while others are arranged: those that weren't chosen, and those on locked layers, or single
 * ones that are `pinned`, between which others may stand. What a block's shapes lie on now, they may cover again.
 */
function stayingBeside(page: Page, { ids, boxes, isChosen }: Block, pinned: boolean): Rect[] {
  const others = new Set([...ids, ...titlesOf(page)]);
  const stays = (id: string) => {
    const shape = page.shapes[id];
    if (!shape || shape.cont || others.has(id) || !isNode(shape) || !takesPart(page, shape)) return false;
    const isAmongOthers = isChosen || isOnLockedLayer(page, shape);
    return pinned ? !isAmongOthers && isPinned(shape) : isAmongOthers;
  };
  const places = page.root.filter(stays).map(id => shapeBounds(page, page.shapes[id]!));
  return places.filter(place => !boxes.some(box => rectsIntersect(box, place)));
}

/** Where those of some shapes stand that aren't in a block, and don't lie on one of its shapes now. */
function placesOfOthers(page: Page, shapes: readonly string[], { ids }: Block): Rect[] {
  const placeOf = (id: string) => shapeBounds(page, page.shapes[id]!);
  const own = ids.map(placeOf);
  const others = shapes.filter(id => !ids.includes(id)).map(placeOf);
  return others.filter(place => !own.some(box => pointInRect(box, centerOf(place))));
}
