/*
 * Two drags that reshape a connector: one moves an inner leg, the other the text. Both work from
 * the page of `dragBasePage` and the whole way of the pointer so far, write a preview with each
 * move, and commit it on `drop`.
 */
import { dropRedundantPoints } from '../../core/geometry/polyline.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { intoFrame, routePoints, wayIntoFrame } from '../../core/model/frame.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Conn, Page, Point, Shape } from '../../core/types/index.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { heldGlue } from '../snap/glue.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { keepsToWalls } from '../snap/wall-faces.ts';

/** Moves an inner leg of a connector sideways. */
export class SegmentDrag implements Drag {
  readonly kind = 'segment';

  constructor(
    private readonly id: string,
    private readonly index: number,
  ) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const line = page.shapes[this.id];
    if (line?.kind !== 'line' || !line.conn) return;
    const points = routePoints(line);
    const i = this.index;
    // Leg i joins the points i and i + 1. The first and the last leg hold the ends, so of five
    // points only the legs 1 and 2 can move.
    if (i < 1 || i > points.length - 3) return;
    const [a, b] = [points[i]!, points[i + 1]!];
    const options = { exclude: new Set([line.id]), isWallPart: keepsToWalls(line) };
    const onPage = keys.altKey ? q : snapPoint(page, q, options);
    const p = intoFrame(page, line, onPage);
    const isLevel = Math.abs(a.y - b.y) < 1e-6;
    // Both points of the leg move across it, and the legs beside it get longer or shorter: a level
    // leg from 1, 2 to 4, 2 that is dragged to y 3 runs from 1, 3 to 4, 3.
    const moved = points.map((point, k) =>
      k !== i && k !== i + 1 ? point : isLevel ? { x: point.x, y: p.y } : { x: p.x, y: point.y },
    );
    // A leg moved level with its neighbour's far end leaves points in one line. Dropping them
    // doesn't upset `index`, which counts the points of the base page.
    const route = dropRedundantPoints(moved, 1e-9);
    const ends = this.heldEnds(page, line);
    store.preview((_doc, draft) => {
      const target = draft.shapes[this.id]!;
      target.route = route.map(point => ({ ...point }));
      // The manual way gets points of its own, so a later change to the route can't reach into it.
      Object.assign(target.conn!, ends, { manual: route.map(point => ({ ...point })) });
    });
  }

  /** A way that the user has shaped doesn't look for other sides of its shapes. */
  private heldEnds(page: Page, line: Shape): Pick<Conn, 'begin' | 'end'> {
    const { begin, end } = line.conn!;
    const points = pageRoutePoints(page, line);
    const doc = dragBaseDoc();
    return {
      ...(begin && { begin: heldGlue(doc, page, begin, points[0]!) }),
      ...(end && { end: heldGlue(doc, page, end, points.at(-1)!) }),
    };
  }

  drop(): void {
    store.commitPreview('Move Segment');
  }
}

/** Moves the text of a line. */
export class LabelDrag implements Drag {
  readonly kind = 'segment';

  constructor(
    private readonly id: string,
    private readonly start: Point,
  ) {}

  move(q: Point): void {
    const page = dragBasePage();
    const line = page.shapes[this.id];
    if (line?.kind !== 'line' || !line.conn) return;
    // This is a distance and not a place, so it is turned into the line's frame without the
    // frame's origin.
    const { x: dx, y: dy } = wayIntoFrame(page, line, { x: q.x - this.start.x, y: q.y - this.start.y });
    const { x, y } = line.conn.textOffset ?? { x: 0, y: 0 };
    store.preview((_doc, draft) => {
      const conn = draft.shapes[this.id]!.conn!;
      // The offset from before the drag plus the whole way, so repeated moves don't add up.
      conn.textOffset = { x: x + dx, y: y + dy };
      // From now on it is the user's place.
      delete conn.textFree;
    });
  }

  drop(): void {
    store.commitPreview('Move Text');
  }
}
