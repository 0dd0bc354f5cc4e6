import { clamp } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { cropPicture, UNCROPPED, wholeLength } from '../../core/pages/crop-picture.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { MIN_SIDE, pullOf } from './resize.ts';

/** The picture whose sides the crop tool moves: that of the only selected shape. */
export function cropTarget(): Shape | null {
  const shape = store.tool === 'crop' && store.sel.length === 1 ? store.primary : null;
  return shape?.image && !shape.image.box && !shape.prot?.crop ? shape : null;
}

/** Moves a side or a corner of the frame over a picture that stays where it is. */
export class CropDrag implements Drag {
  readonly kind = 'resize';

  constructor(
    private readonly id: string,
    private readonly handle: string,
  ) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const shape = page.shapes[this.id];
    if (!shape?.image) return;
    const { l, t, r, b } = shape.image.crop ?? UNCROPPED;
    const isFree = keys.altKey || Boolean(shape.angle);
    const snapped = isFree ? q : snapPoint(page, q, { exclude: new Set([this.id]) });
    const p = intoBox(page, shape, snapped);
    const pull = pullOf(this.handle);
    const [left, right] = cut(shape.w, l, r, pull.x, p.x);
    const [top, bottom] = cut(shape.h, t, b, pull.y, p.y);
    store.preview((_, draft) => {
      const cropped = draft.shapes[this.id]!;
      cropPicture(draft, cropped, { l: left, t: top, r: right, b: bottom });
      overlay.size = { w: cropped.w, h: cropped.h };
    });
  }

  drop(): void {
    store.commitPreview('Crop');
  }
}

/** The fractions cut away along an axis once the side that is pulled is at a place in the shape's box. */
function cut(shown: number, before: number, after: number, pull: number, at: number): [before: number, after: number] {
  if (!pull) return [before, after];
  const whole = wholeLength(shown, before, after);
  const place = before + at / whole;
  const least = MIN_SIDE / whole;
  if (pull < 0) return [clamp(place, 0, 1 - after - least), after];
  return [before, 1 - clamp(place, before + least, 1)];
}
