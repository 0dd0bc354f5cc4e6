import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { pointsBounds, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints } from '../../core/model/frame.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import type { Drag, Keys } from '../gesture/entry-points.ts';
import { overlay } from '../gesture/feedback.ts';

/** Selects the top-level shapes whose corners pass the test. */
function selectWhere(isTaken: (corners: Point[]) => boolean, keys: Keys): void {
  const page = store.docPage;
  const taken = page.root.filter(id => {
    const shape = page.shapes[id];
    return shape !== undefined && isSelectable(page, shape) && isTaken(cornerPoints(page, shape));
  });
  store.select(taken, { add: keys.shiftKey || keys.ctrlKey || keys.metaKey });
}

/** Selects what lies in a rectangle, or what the rectangle touches when the user wants it so. */
export class MarqueeDrag implements Drag {
  readonly kind = 'marquee';

  constructor(
    private readonly start: Point,
    /** What a press means that draws no area. */
    readonly click?: () => void,
  ) {}

  move(q: Point): void {
    overlay.rubber = { kind: 'marquee', pts: [this.start, q] };
  }

  drop(q: Point, keys: Keys): void {
    const area = pointsBounds([this.start, q]);
    const { selectPartial } = store.settings;
    selectWhere(corners => {
      const bounds = pointsBounds(corners);
      return selectPartial ? rectsIntersect(bounds, area, 1e-6) : rectInside(bounds, area, 1e-6);
    }, keys);
  }
}

/** Selects what a line drawn by hand encloses. */
export class LassoDrag implements Drag {
  readonly kind = 'lasso';
  private readonly pts: Point[];

  constructor(
    start: Point,
    readonly click?: () => void,
  ) {
    this.pts = [start];
  }

  move(q: Point): void {
    this.pts.push(q);
    overlay.rubber = { kind: 'lasso', pts: this.pts };
  }

  drop(_q: Point, keys: Keys): void {
    selectWhere(corners => corners.every(corner => pointInPolygon(this.pts, corner)), keys);
  }
}
