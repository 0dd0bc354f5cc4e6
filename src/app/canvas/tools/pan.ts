/*
 * Rewrites the store's scroll on each move of a drag, leaving nothing to do at the drop.
 */
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';

/** Scrolls with the pointer. */
export class PanDrag implements Drag {
  readonly kind = 'pan';
  private readonly scroll = store.scroll;

  constructor(private readonly from: Point) {}

  move(_q: Point, _keys: Keys, at: Point): void {
    // Counted from the scroll at the start, so moves don't add up: 50 pixels rightwards at 100 ppi
    // lower x by 0.5.
    store.scroll = {
      x: this.scroll.x - (at.x - this.from.x) / ppi(),
      y: this.scroll.y - (at.y - this.from.y) / ppi(),
    };
  }

  drop(): void {}
}
