import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import type { Direction, Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { rounded } from '../../lib/round.ts';
import { noteStep } from '../../ui/commands.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { clearOverlay } from '../gesture/feedback.ts';
import { findGlue, fixedGlue } from '../snap/glue.ts';
import type { GlueTarget } from '../snap/glue-target.ts';
import { snapPoint, snapReach } from '../snap/snap-point.ts';
import { autoConnect } from './auto-connect.ts';
import { drawnConnectorMaster, placeConnector } from './connector-master.ts';
import { showGlue, snappedOnto } from './line-end.ts';
import { GLUE_REACH, isGlueOn, snapDragPoint } from './snap-drag.ts';

/** Inches below which a connector that ends nowhere is not drawn. */
const SHORTEST_CONNECTOR = 0.05;

/** Inches by which nobody means a line to be slanted, unless these are seen enlarged. */
const ASLANT = 0.05;

/** Brings an end in line with the beginning when it all but is: both may have come onto marks of different things. */
function inLine(from: Point, to: Point): Point {
  if (!store.view.snap) return to;
  const reach = Math.min(ASLANT, snapReach());
  const near = (axis: 'x' | 'y') => (Math.abs(to[axis] - from[axis]) < reach ? from[axis] : to[axis]);
  return { x: near('x'), y: near('y') };
}

/** The connector that is about to be drawn, as far as it is known. */
function lineFrom(begin: ConnEnd | undefined): Shape {
  const { id: master, sol } = drawnConnectorMaster();
  const conn = { route: 'rightAngle' as const, dynamic: true, ...(begin && { begin }) };
  return { id: '', kind: 'line', name: '', master, x: 0, y: 0, w: 0, h: 0, conn, ...(sol && { sol }) };
}

function glueNear(
  page: Page,
  p: Point,
  exclude: ReadonlySet<string>,
  { from, begin }: { from?: Point; begin?: ConnEnd | undefined } = {},
): GlueTarget | null {
  const search = { points: true, shapes: true, from, line: lineFrom(begin) };
  return isGlueOn() ? findGlue(dragBaseDoc(), page, p, GLUE_REACH / ppi(), exclude, search) : null;
}

/** The shape that was clicked with the Connector tool, where, and the selection since: a click on another one connects them. */
let clicked: { shape: string; at: Point; sel: readonly string[] } | undefined;

/** Draws a connector; from an AutoConnect arrow a click connects to the next shape in its direction. */
export class ConnectDrag implements Drag {
  readonly kind = 'connect';
  private glue?: ConnEnd;
  private isOnPaper = false;
  private line?: string;
  private end: Point;
  /** Where it begins when it is glued to nothing. */
  private readonly free: Point;
  /** It was away from the shape where it begins: back there it joins that with itself. */
  private hasLeft = false;

  constructor(
    private readonly start: Point,
    isFree: boolean,
    private readonly arrow?: { shape: string; dir: Direction },
  ) {
    this.end = start;
    this.free = start;
    if (arrow) this.glue = { shape: arrow.shape };
    else if (!isFree) {
      const page = store.docPage;
      this.free = snapPoint(page, start, { isEnd: true });
      this.glue = (glueNear(page, start, new Set()) ?? snappedOnto(page, this.free, new Set(), start))?.glue;
    }
  }

  move(q: Point, keys: Keys): void {
    this.end = q;
    const page = dragBasePage();
    // Some shapes are left on the side that looks to the other end.
    if (this.glue && !this.arrow) {
      this.glue = glueNear(page, this.start, new Set(), { from: { x: q.x, y: this.start.y } })?.glue ?? this.glue;
    }
    // Within a container it is drawn on the container's paper, not from it.
    const around = this.glue && !this.arrow && !fixedGlue(this.glue) ? page.shapes[this.glue.shape] : undefined;
    this.isOnPaper = around?.cont !== undefined && pointInRect(shapeBounds(page, around), q);
    const from = this.startPoint(page);
    const own = new Set(this.begin && !this.joinsItself(page, from, q) ? [this.begin.shape] : []);
    let found = keys.altKey ? null : glueNear(page, q, own, { from, begin: this.begin });
    let to = q;
    if (found && fixedGlue(found.glue)) to = found.at;
    else if (!found && !keys.altKey) {
      to = snapDragPoint(page, q, { from, isEnd: true });
      if (!this.begin) to = inLine(from, to);
      found = snappedOnto(page, to, own, from, lineFrom(this.begin));
    }
    showGlue(found);
    if (!found && pointDistance(from, to) < SHORTEST_CONNECTOR) store.cancelPreview();
    else this.show(from, to, found?.glue);
  }

  /** Whether the shape where it begins may take its end, too: once it has left that, and at another side than it began. */
  private joinsItself(page: Page, from: Point, q: Point): boolean {
    const shape = this.begin && page.shapes[this.begin.shape];
    if (!shape) return false;
    const box = shapeBounds(page, shape);
    const reach = GLUE_REACH / ppi();
    this.hasLeft ||= !pointInRect(box, q, 2 * reach);
    if (pointDistance(from, q) < reach) return false;
    const sidesAt = ({ x, y }: Point) =>
      [x - box.x, box.x + box.w - x, y - box.y, box.y + box.h - y].map(way => Math.abs(way) < reach);
    const began = sidesAt(from);
    const isAtOther = began.includes(true) && sidesAt(q).some((isAt, side) => isAt && !began[side]);
    return this.hasLeft || isAtOther;
  }

  private get begin(): ConnEnd | undefined {
    return this.isOnPaper ? undefined : this.glue;
  }

  /** Shows the connector on its way, as it will be. */
  private show(from: Point, to: Point, end: ConnEnd | undefined): void {
    const master = drawnConnectorMaster();
    store.preview((doc, page) => {
      const ends = { begin: this.begin, end };
      const line = placeConnector(doc, page, master, { ...ends, dynamic: master.conn?.dynamic ?? true });
      line.begin = { ...from };
      line.end = { ...to };
      line.route = [{ ...from }, { ...to }];
      this.line = line.id;
    });
  }

  /** Where the connector seems to begin: at its glue, or in the middle of the shape that it is glued to. */
  private startPoint(page: Page): Point {
    const shape = this.begin && page.shapes[this.begin.shape];
    if (!this.begin || !shape) return this.free;
    const { point, rel } = this.begin;
    const glued = point === undefined ? undefined : connPoints(dragBaseDoc(), page, shape)[point];
    if (glued) return glued.p;
    if (rel) return apply(worldMatrix(page, shape), { x: rel.x * shape.w, y: rel.y * shape.h });
    return centerOf(shapeBounds(page, shape));
  }

  drop(): void {
    if (!store.previewing || !this.line) return;
    const from = this.startPoint(dragBasePage());
    store.commitPreview('Connector', [this.line]);
    const place = ({ x, y }: Point) => ({ x: rounded(x, 4), y: rounded(y, 4) });
    noteStep('drawShape', { tool: 'connector', from: place(from), to: place(this.end) });
  }

  click(): void {
    if (this.arrow) {
      autoConnect(this.arrow.shape, this.arrow.dir);
      return;
    }
    const shape = this.glue?.shape;
    const first = clicked?.sel === store.sel ? clicked : undefined;
    clicked = undefined;
    if (shape === undefined) store.select([]);
    else if (first && first.shape !== shape) drawConnector(first.at, this.end);
    else {
      store.select([store.topOf(shape)]);
      clicked = { shape, at: this.end, sel: store.sel };
    }
  }
}

/** Draws a connector between two page points as if the user did. */
export function drawConnector(from: Point, to: Point): void {
  const drag = new ConnectDrag(from, false);
  drag.move(to, { altKey: false, shiftKey: false, ctrlKey: false, metaKey: false });
  drag.drop();
  clearOverlay();
}
