import { clamp, unionRect } from '../geometry/rect.ts';
import { boundsOfAll } from '../model/bounds-of-all.ts';
import { store } from '../store/store.ts';
import type { Page, Point, Rect } from '../types/index.ts';
import { PPI } from './units.ts';

interface Size {
  w: number;
  h: number;
}

/** Room around a page that fits the window, and around a part of it, in pixels on both sides together. */
const PAGE_ROOM = 40;
const PART_ROOM = 80;

/** The size of the canvas in pixels. */
export let lastViewport: Size = { w: 1000, h: 700 };

/** The canvas tells its size whenever that changes. */
export function setViewport(w: number, h: number): void {
  lastViewport = { w, h };
}

/** Canvas pixels per page inch at the present zoom. */
export const ppi = (): number => PPI * store.zoom;

/** From page inches to canvas pixels. */
export const toScreen = ({ x, y }: Point): Point => ({
  x: (x - store.scroll.x) * ppi(),
  y: (y - store.scroll.y) * ppi(),
});

/** From canvas pixels to page inches. */
export const toPage = ({ x, y }: Point): Point => ({ x: x / ppi() + store.scroll.x, y: y / ppi() + store.scroll.y });

/** The part of the page in sight. */
export const visibleRect = (): Rect => ({ ...store.scroll, w: lastViewport.w / ppi(), h: lastViewport.h / ppi() });

/** How far the page can be scrolled: all it holds, and a page's room around that. */
export function scrollExtents(page: Page): Rect {
  const all = unionRect({ x: 0, y: 0, w: page.w, h: page.h }, boundsOfAll(page));
  const [dx, dy] = [Math.max(page.w, 4), Math.max(page.h, 4)];
  return { x: all.x - dx, y: all.y - dy, w: all.w + 2 * dx, h: all.h + 2 * dy };
}

function show(zoom: number, scroll: (ppi: number) => Point): void {
  store.zoom = clamp(zoom, 0.1, 36);
  store.scroll = scroll(ppi());
  store.emit();
}

/** Zooms; the page point under the given canvas point, or in the middle, stays where it is. */
export function zoomTo(zoom: number, at?: Point, size: Size = lastViewport): void {
  const { x, y } = at ?? { x: size.w / 2, y: size.h / 2 };
  const still = toPage({ x, y });
  show(zoom, ppi => ({ x: still.x - x / ppi, y: still.y - y / ppi }));
}

function showRect({ x, y, w, h }: Rect, room: number): void {
  const view = lastViewport;
  show(Math.min((view.w - room) / (w * PPI), (view.h - room) / (h * PPI)), ppi => ({
    x: x + w / 2 - view.w / 2 / ppi,
    y: y + h / 2 - view.h / 2 / ppi,
  }));
}

/** Shows the whole page. */
export const fitPage = ({ w, h }: Pick<Page, 'w' | 'h'> = store.docPage): void =>
  showRect({ x: 0, y: 0, w, h }, PAGE_ROOM);

/** Shows the page in its full width, from its top edge. */
export function fitWidth({ w }: Pick<Page, 'w'> = store.docPage): void {
  const view = lastViewport;
  show((view.w - PAGE_ROOM) / (w * PPI), ppi => ({ x: w / 2 - view.w / 2 / ppi, y: -PAGE_ROOM / 2 / ppi }));
}

/** Shows a part of the page as large as it fits. */
export function zoomToRect({ x, y, w, h }: Rect): void {
  const [width, height] = [Math.max(w, 0.2), Math.max(h, 0.2)];
  showRect({ x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height }, PART_ROOM);
}

const scrolled = (start: number, length: number, from: number, seen: number) =>
  start < from || start + length > from + seen ? start + length / 2 - seen / 2 : from;

/** Scrolls a part of the page into the middle, on each axis on which it is not in sight. */
export function scrollIntoView(rect: Rect): void {
  const seen = visibleRect();
  const x = scrolled(rect.x, rect.w, seen.x, seen.w);
  const y = scrolled(rect.y, rect.h, seen.y, seen.h);
  if (x !== seen.x || y !== seen.y) store.set('scroll', { x, y });
}
