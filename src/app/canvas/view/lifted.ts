import { rectsIntersect } from '../../core/geometry/rect.ts';
import type { Rect } from '../../core/types/index.ts';
import { finder, type Item, type PageView } from './item.ts';
import { coverOf } from './reach.ts';

/** With more than this many shapes apart, nothing is gained by it. */
const MOST = 300;

/**
 * While something is dragged, it is drawn in a layer of its own, so that the rest of the page stays an untouched
 * picture. What lies over it joins it there, so that the stacking order looks as it is.
 */
export class Lifted {
  private ids = new Set<string>();
  /** The items as they were when the drag began; null when none is going on. */
  private resting: readonly Item[] | null = null;
  private isTooMuch = false;

  has({ id }: Item): boolean {
    return this.ids.has(id);
  }

  follow({ doc, page, near, atRest }: PageView, items: readonly Item[], before: readonly Item[]): void {
    if (!atRest) {
      this.resting = null;
      this.isTooMuch = false;
      if (this.ids.size > 0) this.ids = new Set();
      return;
    }
    this.resting ??= before;
    if (this.isTooMuch) return;
    const restingItem = finder(this.resting);
    const covers: Rect[][] = [];
    for (const item of items) {
      const rest = restingItem(item.id);
      const isMoved = rest !== item && !isChangedWithin(rest, item);
      if (!isMoved && covers.length === 0) continue;
      if (!rectsIntersect(item.reach, near)) continue;
      // Merged roads and walls lie under everything that stands on them.
      if (!item.shape) {
        if (!isMoved) continue;
        this.giveUp();
        return;
      }
      item.cover ??= coverOf(doc, page, item.shape);
      const isApart = isMoved || this.ids.has(item.id) || covers.some(cover => meet(cover, item.cover!));
      if (!isApart) continue;
      this.ids.add(item.id);
      covers.push(item.cover);
      if (covers.length <= MOST) continue;
      this.giveUp();
      return;
    }
  }

  private giveUp(): void {
    this.isTooMuch = true;
    this.ids = new Set();
  }
}

/** All elements of a group with more members would be made anew to draw it elsewhere. */
const LARGE_GROUP = 100;

/** Whether the drag goes on within a large group, which then stays where it is. */
function isChangedWithin(rest: Item | undefined, { shape, reads = [] }: Item): boolean {
  if ((shape?.children?.length ?? 0) < LARGE_GROUP || !rest?.reads) return false;
  return rest.reads.length !== reads.length || reads.some((read, i) => i > 0 && read !== rest.reads![i]);
}

const meet = (a: readonly Rect[], b: readonly Rect[]): boolean => a.some(r => b.some(q => rectsIntersect(r, q)));
