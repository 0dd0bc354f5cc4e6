import { textBeside } from '../connectors/route/texts-in-way.ts';
import { inflateRect, rectInside, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { keptBounds } from '../model/bounds.ts';
import { printSheetSize, SAME_LENGTH } from '../model/paper.ts';
import { hasText } from '../model/rich-text.ts';
import { isScenery } from '../model/scenery.ts';
import { slots } from '../slots.ts';
import { effectiveStyle } from '../style/effective.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { freeOf, marksOn } from './free-sheet.ts';
import { moveShapes } from './move.ts';

/** Less than this is no difference. */
const TOLERANCE = 1e-6;

const isSame = (a: number, b: number) => Math.abs(a - b) <= TOLERANCE;

/** Nothing that a shape shows beside itself, such as its name or its data, reaches further from it; in inches. */
const REACH = 3;

/** What hangs over by less, in inches, is worth no sheet: printers leave a wider edge free. */
const HAIR = 1 / 16;

/** Whether nothing is seen of a shape but its text. */
function isBareText(doc: Doc, page: Page, shape: Shape): boolean {
  if (shape.kind !== 'shape' || shape.image || shape.dg || !hasText(shape)) return false;
  const { fill, line } = effectiveStyle(doc, shape, themeOf(doc, page));
  return fill.type === 'none' && line.pattern === 0;
}

/** The box of a shape; beyond the page that of its text where this is all that is seen of it. */
function seenBox(doc: Doc, page: Page, shape: Shape): Rect {
  const box = keptBounds(page, shape);
  const { w, h, autoBase = { x: 0, y: 0, w, h } } = page;
  if (rectInside(box, autoBase) || !isBareText(doc, page, shape)) return box;
  return slots.textBounds?.(doc, page, shape) ?? box;
}

/** What a shape covers on a plain page, with its texts and data beside it where that lies at the edge of a box or beyond. */
export function shownBounds(doc: Doc, page: Page, shape: Shape, inner: Rect): Rect {
  const box = seenBox(doc, page, shape);
  if (rectInside(inflateRect(box, REACH), inner)) return box;
  const beside = shape.children ? slots.besideBounds?.(doc, page, shape) : textBeside(doc, page, shape);
  return unionRect(box, beside ?? null);
}

/** The rectangle around all shapes but the background and those that never show, or some of them, with what stands beside them. */
function contentBox(doc: Doc, page: Page, ids: readonly string[] = page.root): Rect | null {
  const { shapes } = page;
  // Numbers alone: a page may hold thousands.
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  const add = ({ x, y, w, h }: Rect) => {
    if (x < left) left = x;
    if (y < top) top = y;
    if (x + w > right) right = x + w;
    if (y + h > bottom) bottom = y + h;
  };
  const isShown = ({ hidden, sol }: Shape) => !hidden && !(sol && 'background' in sol);
  const shown = ids.flatMap(id => (shapes[id] && isShown(shapes[id]) ? shapes[id] : []));
  for (const shape of shown) add(seenBox(doc, page, shape));
  const around = { x: left, y: top, w: right - left, h: bottom - top };
  for (const shape of shown) add(shownBounds(doc, page, shape, around));
  return right < left ? null : { x: left, y: top, w: right - left, h: bottom - top };
}

const sheetOf = (page: Page) => printSheetSize(page) ?? { w: 8.5, h: 11 };

/**
 * The part of a page where a shape has no say in its size: all of it but the sheets at edges that have grown, which are
 * there for what lies on them.
 */
export function innerBox(page: Page): Rect {
  const { w, h, autoBase: base = { x: 0, y: 0, w, h } } = page;
  const sheet = sheetOf(page);
  const x = isSame(base.x, 0) ? 0 : sheet.w;
  const y = isSame(base.y, 0) ? 0 : sheet.h;
  const right = isSame(base.x + base.w, w) ? w : w - sheet.w;
  const bottom = isSame(base.y + base.h, h) ? h : h - sheet.h;
  return { x, y, w: right - x, h: bottom - y };
}

/** The box that a page should have around its shapes but some, in its present coordinates; null when it has it. */
export function autoSizeBox(doc: Doc, page: Page, without: ReadonlySet<string> = new Set()): Rect | null {
  if (!page.autoSize || page.bg) return null;
  return boxAround(doc, page, without.size ? page.root.filter(id => !without.has(id)) : page.root);
}

/** The box of whole sheets that a page needs to hold the given shapes; null when it has it. */
export function boxAround(doc: Doc, page: Page, ids: readonly string[]): Rect | null {
  const content = contentBox(doc, page, ids);
  if (!content) return page.autoBase ?? null;
  const sheet = sheetOf(page);
  const base = page.autoBase ?? { x: 0, y: 0, w: page.w, h: page.h };
  const [x, width] = span(base.x, base.w, content.x, content.w, sheet.w);
  const [y, height] = span(base.y, base.h, content.y, content.h, sheet.h);
  const isRight = isSame(width, page.w) && isSame(height, page.h) && isSame(x, 0) && isSame(y, 0);
  return isRight ? null : { x, y, w: width, h: height };
}

/** The base, longer at each end by the whole tiles that cover what hangs over. */
function span(start: number, size: number, from: number, length: number, tile: number): [number, number] {
  const tiles = (overhang: number) => (overhang > HAIR ? Math.ceil((overhang - SAME_LENGTH) / tile) : 0);
  const before = tiles(start - from) * tile;
  const after = tiles(from + length - start - size) * tile;
  return [start - before, before + size + after];
}

/**
 * The shortest way for a drawing onto a sheet, a little off its edges, and off what lies at these on the pages behind if there is
 * room. Null when it is too large; where the page `grows` for it, it begins at the edge then.
 */
export function wayOntoSheet(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  { x = 0, y = 0, w, h }: Partial<Point> & { w: number; h: number },
  grows = false,
): Point | null {
  const content = contentBox(doc, page, ids);
  if (!content) return { x: 0, y: 0 };
  const isWithin = (room: Rect) => content.w <= room.w + SAME_LENGTH && content.h <= room.h + SAME_LENGTH;
  const sheet = { x, y, w, h };
  if (!grows && !isWithin(sheet)) return null;
  const way = wayInto(page, content, sheet);
  // What lies behind a page grows with it.
  const tile = sheetOf(page);
  const [left, width] = span(x, w, content.x + way.x, content.w, tile.w);
  const [top, height] = span(y, h, content.y + way.y, content.h, tile.h);
  const paper = { x: left, y: top, w: width, h: height };
  const marks = marksOn(doc, page, paper);
  if (marks.length === 0) return way;
  const free = freeOf(marks, paper);
  const isCovered = ids.some(id => {
    const shape = page.shapes[id];
    if (!shape || isScenery(shape)) return false;
    const box = keptBounds(page, shape);
    return marks.some(mark => rectsIntersect(mark, { ...box, x: box.x + way.x, y: box.y + way.y }));
  });
  return isCovered && (grows || isWithin(free)) ? wayInto(page, content, free) : way;
}

function wayInto(page: Page, content: Rect, sheet: Rect): Point {
  const margin = page.print?.margins ?? 0.25;
  const way = (from: number, length: number, side: number) => {
    if (from >= -SAME_LENGTH && from + length <= side + SAME_LENGTH) return 0;
    if (length > side + SAME_LENGTH) return Math.max(0, margin - from);
    const gap = Math.min(margin, (side - length) / 2);
    return Math.min(Math.max(from, gap), side - gap - length) - from;
  };
  const { x, y, w, h } = content;
  return { x: way(x - sheet.x, w, sheet.w), y: way(y - sheet.y, h, sheet.h) };
}

/**
 * The box that a page which fits its drawing has after an edit, in its present coordinates: its edges go along with those of the
 * drawing. Null when they stay.
 */
export function fittedBox(before: Doc, old: Page, doc: Doc, page: Page): Rect | null {
  const [was, is] = [contentBox(before, old), contentBox(doc, page)];
  if (!was || !is) return null;
  const [x, y] = [is.x - was.x, is.y - was.y];
  const [w, h] = [page.w + is.w - was.w, page.h + is.h - was.h];
  return isSame(x, 0) && isSame(y, 0) && isSame(w, page.w) && isSame(h, page.h) ? null : { x, y, w, h };
}

/** Gives a draft page another box; everything on it moves so that the box begins at the origin. Gives that way. */
export function setPageBox(page: Page, { x, y, w, h }: Rect): Point {
  const dx = isSame(x, 0) ? 0 : -x;
  const dy = isSame(y, 0) ? 0 : -y;
  if (page.fitted) {
    page.fitted = { x: page.fitted.x + dx, y: page.fitted.y + dy };
    page.w = w;
    page.h = h;
    movePageContents(page, page.root, dx, dy);
    return { x: dx, y: dy };
  }
  const base = page.autoBase ?? { x: 0, y: 0, w: page.w, h: page.h };
  const moved: Rect = { x: base.x + dx, y: base.y + dy, w: base.w, h: base.h };
  const isWhole = isSame(moved.x, 0) && isSame(moved.y, 0) && isSame(moved.w, w) && isSame(moved.h, h);
  if (!isWhole) page.autoBase = moved;
  else if (page.autoBase) delete page.autoBase;
  page.w = w;
  page.h = h;
  movePageContents(page, page.root, dx, dy);
  return { x: dx, y: dy };
}

/** Where the first sheet of a page begins: the difference between two states of it says how far everything moved. */
export const startOf = ({ autoBase, fitted }: Page): Point => autoBase ?? fitted ?? { x: 0, y: 0 };

/** How far everything moved on pages that grew or shrank at their left or top since earlier records of them. */
export function shiftsSince(before: readonly Page[], pages: readonly Page[]): Map<string, Point> {
  const shifts = new Map<string, Point>();
  for (const page of pages) {
    const old = before.find(({ id }) => id === page.id);
    const by = old && old !== page ? shiftSince(old, page) : undefined;
    if (by) shifts.set(page.id, by);
  }
  return shifts;
}

function shiftSince(old: Page, page: Page): Point | undefined {
  const [was, is] = [startOf(old), startOf(page)];
  const by = { x: is.x - was.x, y: is.y - was.y };
  if (!by.x && !by.y) return undefined;
  // A page that was given another size forgets how it grew, but nothing on it moves.
  const went = (id: string) => {
    const [was, is] = [old.shapes[id], page.shapes[id]];
    return was && is && isSame(is.x - was.x, by.x) && isSame(is.y - was.y, by.y);
  };
  return page.autoBase || page.fitted || page.root.some(went) ? by : undefined;
}

/** Moves top-level shapes of a draft page and all its guides. */
export function movePageContents(page: Page, ids: readonly string[], dx: number, dy: number): void {
  if (!dx && !dy) return;
  moveShapes(page, ids, dx, dy, { withMembers: false });
  for (const guide of page.guides) {
    guide.pos += guide.point || guide.vertical ? dx : dy;
    if (guide.point) guide.py = (guide.py ?? 0) + dy;
    if (guide.pin !== undefined) guide.pin += guide.vertical ? dy : dx;
  }
}
