import { apply } from '../../core/geometry/matrix.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { centerOf } from '../../core/pages/bounds.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Page, Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { findGlue, fixedGlue } from '../snap/glue.ts';
import type { Direction, Drag, Keys } from '../view/entry-points.ts';
import { autoConnect } from './auto-connect.ts';
import { currentConnectorMaster, placeConnector } from './connector-master.ts';
import { dragBaseDoc, dragBasePage } from './drag.ts';
import { overlay } from './feedback.ts';
import { showGlue } from './line-end.ts';
import { GLUE_REACH, isGlueOn, snapDragPoint } from './snap-drag.ts';

/** Inches below which a connector that ends nowhere is not drawn. */
const SHORTEST_CONNECTOR = 0.05;

const glueNear = (page: Page, p: Point, exclude: ReadonlySet<string>) =>
  isGlueOn() ? findGlue(dragBaseDoc(), page, p, GLUE_REACH / ppi(), exclude, { points: true, shapes: true }) : null;

/** Draws a connector; from an AutoConnect arrow a click connects to the next shape in its direction. */
export class ConnectDrag implements Drag {
  readonly kind = 'connect';
  private readonly start: Point;
  private readonly glue?: ConnEnd;
  private end?: Point;
  private endGlue?: ConnEnd;

  constructor(
    p: Point,
    isFree: boolean,
    private readonly arrow?: { shape: string; dir: Direction },
  ) {
    const found = arrow || isFree ? undefined : glueNear(store.docPage, p, new Set());
    this.glue = arrow ? { shape: arrow.shape } : found?.glue;
    this.start = found && fixedGlue(found.glue) ? found.at : p;
  }

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const from = this.startPoint(page);
    const found = keys.altKey ? null : glueNear(page, q, new Set(this.glue && [this.glue.shape]));
    this.endGlue = found?.glue;
    if (found) this.end = fixedGlue(found.glue) ? found.at : q;
    else this.end = keys.altKey ? q : snapDragPoint(page, q, { from });
    showGlue(found);
    overlay.rubber = { kind: 'line', pts: [from, this.end] };
  }

  /** Where the connector seems to begin: at its glue, or in the middle of the shape that it is glued to. */
  private startPoint(page: Page): Point {
    const shape = this.glue && page.shapes[this.glue.shape];
    if (!this.glue || !shape) return this.start;
    const { point, rel } = this.glue;
    const glued = point === undefined ? undefined : connPoints(dragBaseDoc(), page, shape)[point];
    if (glued) return glued.p;
    if (rel) return apply(worldMatrix(page, shape), { x: rel.x * shape.w, y: rel.y * shape.h });
    return centerOf(shapeBounds(page, shape));
  }

  drop(q: Point): void {
    const begin = this.startPoint(dragBasePage());
    const end = this.end ?? q;
    if (!this.endGlue && pointDistance(begin, end) < SHORTEST_CONNECTOR) return;
    const master = currentConnectorMaster();
    store.exec('Connector', (doc, page) => {
      const ends = { begin: this.glue, end: this.endGlue };
      const line = placeConnector(doc, page, master, { ...ends, dynamic: master.conn?.dynamic ?? true });
      line.begin = { ...begin };
      line.end = { ...end };
      line.route = [{ ...begin }, { ...end }];
      return [line.id];
    });
  }

  click(): void {
    if (this.arrow) autoConnect(this.arrow.shape, this.arrow.dir);
  }
}
