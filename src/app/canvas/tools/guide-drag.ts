/*
 * Each move starts again from the page as it was when the drag began, so previews don't add up.
 * The new place goes into the draft first, as `followGuides` reads the draft to shift what is
 * glued; `drop` then commits the last preview.
 */
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Guide, Page, Point } from '../../core/types/index.ts';
import '../snap/guide-glue.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { followGuides } from '../snap/guides.ts';
import { snapPoint } from '../snap/snap-point.ts';

/** Moves a guide with everything that is glued to it. */
export class GuideDrag implements Drag {
  readonly kind = 'guide';

  constructor(
    private readonly id: string,
    private readonly start: Point,
  ) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const guide = page.guides.find(({ id }) => id === this.id);
    if (!guide) return;
    const to = keys.altKey ? q : snapPoint(page, q, { skipGuide: this.id });
    const place = this.placed(page, guide, to);
    store.preview((_doc, draft) => {
      Object.assign(draft.guides[page.guides.indexOf(guide)]!, place);
      followGuides(draft, (ids, dx, dy) => moveShapes(draft, ids, dx, dy));
    });
  }

  /**
   * A slanted guide moves by the pointer's way since `start`, along both axes: with `vertical`,
   * pos 4, no pin, page height 8 and a way of (1, 0.5), it gets pos 5 and pin 4.5. Others jump to
   * the pointer.
   */
  private placed(page: Page, { point, angle, vertical, pos, pin }: Guide, { x, y }: Point): Partial<Guide> {
    if (point) return { pos: x, py: y };
    if (!angle) return { pos: vertical ? x : y };
    const dx = x - this.start.x;
    const dy = y - this.start.y;
    return vertical
      ? { pos: pos + dx, pin: (pin ?? page.h / 2) + dy }
      : { pos: pos + dy, pin: (pin ?? page.w / 2) + dx };
  }

  click(): void {
    store.select([]);
    store.set('guideSel', this.id);
  }

  drop(): void {
    store.commitPreview('Move Guide');
    this.click();
  }
}
