import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { pointsBounds, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints } from '../../core/model/frame.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { overlay } from '../gesture/feedback.ts';

/** Selects the top-level shapes whose corners pass the test. */
function selectWhere(isTaken: (corners: Point[], shape: Shape) => boolean, keys: Keys): void {
  const page = store.docPage;
  const taken = page.root.filter(id => {
    const shape = page.shapes[id];
    return shape !== undefined && isSelectable(page, shape) && isTaken(cornerPoints(page, shape), shape);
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
    /** Inches by which shapes may reach out of the area: who begins in a room can't begin behind what stands at its wall. */
    private readonly beyond = 1e-6,
  ) {}

  move(q: Point): void {
    overlay.rubber = { kind: 'marquee', pts: [this.start, q] };
  }

  drop(q: Point, keys: Keys): void {
    const area = pointsBounds([this.start, q]);
    const { selectPartial } = store.settings;
    selectWhere((corners, shape) => {
      const bounds = pointsBounds(corners);
      // An area in a room is drawn for what furnishes it.
      if ((isSpace(shape) || isWall(shape)) && rectInside(area, bounds)) return false;
      return selectPartial ? rectsIntersect(bounds, area, 1e-6) : rectInside(bounds, area, this.beyond);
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
