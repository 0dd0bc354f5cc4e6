/*
 * Scales the hidden people's positions into the given room when their common bounds reach beyond
 * it. Sizes and bounds come from the plain page, so writing to the draft shape by shape doesn't
 * disturb the later ones.
 */
import { rectInside } from '../../core/geometry/rect.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { orgPeople } from './positions.ts';

/** Hidden people keep their order, but not places at which the page would have to hold them. */
export function gatherHidden(page: Page, room: Rect): void {
  const now = plain(page);
  const hidden = orgPeople(now).filter(id => now.shapes[id]!.hidden);
  const all = boundsOfIds(now, hidden);
  if (!all || rectInside(all, room, 1e-6)) return;
  for (const id of hidden) {
    const { x, y, w, h } = now.shapes[id]!;
    // Coordinates are centres, so half the shape's own size comes off and is added back. With at
    // 30, from 0, length 40, own 2, to 0 and size 10 the centre lands at 1 + 29/40 * 8 = 6.8.
    const into = (at: number, from: number, length: number, to: number, size: number, own: number) =>
      to + own / 2 + ((at - from - own / 2) / Math.max(length, own)) * Math.max(0, size - own);
    const shape = page.shapes[id]!;
    shape.x = into(x, all.x, all.w, room.x, room.w, w);
    shape.y = into(y, all.y, all.h, room.y, room.h, h);
  }
}
