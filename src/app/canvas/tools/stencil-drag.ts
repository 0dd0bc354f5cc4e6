import { polylineLength } from '../../core/geometry/polyline.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { containerAt, listInsertBar } from '../../core/pages/drop-target.ts';
import { mayTurn } from '../../core/pages/turn.ts';
import type { Direction } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Master, Point, Shape } from '../../core/types/index.ts';
import { ppi, toPage } from '../../core/view/viewport.ts';
import { clearOverlay, overlay } from '../gesture/feedback.ts';
import { snapBox } from '../snap/snap-box.ts';
import { keepsToWalls } from '../snap/wall-faces.ts';
import { autoConnect } from './auto-connect.ts';
import { connectorAt, connectorsAt } from './connector-at.ts';
import { dropMaster } from './drop-master.ts';
import { mirrorForFlow } from './one-way.ts';
import { liesInLines, ontoConnector } from './onto-connector.ts';
import { findPointGlue } from './point-glue.ts';

/** On a connector of fewer canvas pixels an AutoConnect arrow leaves no place for what is dropped on the line. */
const ROOM_BESIDE_ARROW = 60;

const NONE: ReadonlySet<string> = new Set();

/** Stands for the shape that is not on the page yet. */
function incoming(master: Master, { x, y }: Point): Shape {
  const { kind, cont, sol } = master;
  const { w, h } = sizeOnPage(master, store.docPage);
  return { id: '', kind: kind ?? 'shape', name: '', x, y, w, h, sol, ...(cont && { cont: { members: [], ...cont } }) };
}

/** The master that is being dragged from a stencil. */
let dragged: Master | null = null;

/** The Shapes window calls this when a master is pressed; the canvas does the rest until the release. */
export function startStencilDrag(master: Master): void {
  dragged = master;
}

export const stencilDragging = (): Master | null => dragged;

/** Ends the drag without a drop. */
export function cancelStencilDrag(): void {
  dragged = null;
  clearOverlay();
  store.emit();
}

/** The pointer is over a canvas point, or over none; `arrow` tells that it is on an AutoConnect arrow. */
export function stencilDragOver(at: Point | null, arrow: boolean): void {
  if (!dragged) return;
  clearOverlay();
  if (at) show(dragged, toPage(at), arrow);
  store.emit();
}

function show(master: Master, q: Point, arrow: boolean): void {
  const page = store.docPage;
  const { kind } = master;
  const splits =
    kind !== 'line' && !master.cont && !isChartPart(master) && !arrow && store.settings.splitConnectors !== false;
  /** How the shape would lie in a connector. */
  const inLine = (connector: Shape, at: Point) =>
    ontoConnector(page, connector, at, pointsOf(master, at), mayTurn(incoming(master, at)));
  const passed = splits ? page.shapes[connectorAt(page, q) ?? ''] : undefined;
  let at = q;
  if (kind !== 'line') {
    const angle = passed ? inLine(passed, q).turn : 0;
    const size = sizeOnPage(master, page);
    const [w, h] = angle === 0 ? [size.w, size.h] : [size.h, size.w];
    const { dx, dy, lines } = snapBox(page, { x: q.x - w / 2, y: q.y - h / 2, w, h }, NONE, {
      points: pointsOf(master, q, angle),
      isWallPart: keepsToWalls(master),
      isWall: Boolean(master.sol?.wallRoom),
    });
    at = { x: q.x + dx, y: q.y + dy };
    overlay.guides = lines;
  }
  const found =
    kind === 'line' || isChartPart(master) ? undefined : findPointGlue(store.doc, page, pointsOf(master, at), NONE);
  if (found) {
    at = { x: at.x + found.by.x, y: at.y + found.by.y };
    overlay.glue = { point: found.at };
    overlay.guides = [];
  }
  const ghost = { master, at, ...(found && { glue: found.glue }) };
  overlay.ghost = ghost;
  // Lanes and phases become parts of the chart on which they are let go, whatever step or connector lies there.
  if (master.cont || isChartPart(master)) return;
  const container = containerAt(page, at, NONE, incoming(master, at));
  if (container) {
    overlay.container = container.id;
    overlay.listBar = listInsertBar(page, container.id, at, NONE) ?? undefined;
  }
  if (!splits) return;
  // The pointer is on a connector, or the shape snapped onto it.
  const connector = passed ?? page.shapes[connectorAt(page, at) ?? ''];
  overlay.dropConnector = connector?.id;
  if (!connector || found) return;
  const { at: place, turn, ends } = inLine(connector, at);
  Object.assign(ghost, { at: place, turn, mirror: ends && mirrorForFlow(master.id, ends[0]) });
}

/** The connection points that the master will have there. */
const pointsOf = (master: Master, at: Point, angle = 0) =>
  connPoints(store.doc, store.docPage, { ...incoming(master, at), master: master.id, angle });

/** Whether what is dragged is no next step for an AutoConnect arrow that lies at a canvas point. */
export const passesArrow = (at: Point): boolean => (dragged !== null && isChartPart(dragged)) || isForConnector(at);

/** Whether what is dragged splits a connector at a canvas point, though an AutoConnect arrow lies there. */
export function isForConnector(at: Point): boolean {
  if (!dragged || dragged.kind === 'line' || dragged.cont || store.settings.splitConnectors === false) return false;
  const page = store.docPage;
  const lines = connectorsAt(page, toPage(at));
  // Valves and resistors are made to lie in lines, above all next to what these lead to.
  if (lines.length > 0 && liesInLines(pointsOf(dragged, toPage(at)))) return true;
  return lines.some(id => polylineLength(pageRoutePoints(page, page.shapes[id]!)) * ppi() < ROOM_BESIDE_ARROW);
}

/** Released over a canvas point, or outside the canvas. */
export function endStencilDrag(at: Point | null, arrow?: { id: string; dir: Direction }): void {
  const master = dragged;
  dragged = null;
  const { ghost, dropConnector } = overlay;
  clearOverlay();
  store.emit();
  if (!master || !at || !ghost) return;
  if (arrow) autoConnect(arrow.id, arrow.dir, master.id);
  else dropMaster(master, ghost.at, dropConnector, ghost.glue);
}
