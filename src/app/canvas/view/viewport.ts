import { clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';

/** Canvas pixels per page inch at the present zoom. */
export const ppi = (): number => PPI * store.zoom;

/** From page inches to canvas pixels. */
export const toScreen = ({ x, y }: Point): Point => ({
  x: (x - store.scroll.x) * ppi(),
  y: (y - store.scroll.y) * ppi(),
});

/** From canvas pixels to page inches. */
export const toPage = ({ x, y }: Point): Point => ({
  x: x / ppi() + store.scroll.x,
  y: y / ppi() + store.scroll.y,
});

/** Zooms about a canvas point. */
export function zoomTo(zoom: number, at: Point): void {
  const still = toPage(at);
  store.zoom = clamp(zoom, 0.1, 36);
  store.scroll = { x: still.x - at.x / ppi(), y: still.y - at.y / ppi() };
  store.emit();
}
