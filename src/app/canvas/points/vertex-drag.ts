import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { topAncestor } from '../../core/model/tree.ts';
import type { Drag, Keys, Press, PressAnswer } from '../../core/registries/canvas.ts';
import type { VertexRef } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { ppi } from '../../core/view/viewport.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { keepsToWalls } from '../snap/wall-faces.ts';
import { MoveDrag } from '../tools/move.ts';
import { selectTarget } from '../tools/select-target.ts';
import { editPointsTarget } from './target.ts';
import { vertexAt } from './vertex-index.ts';
import { bendSegment, deleteVertex, insertVertex, moveVertex } from './vertices.ts';

/** Moves a corner, or bends a segment by its middle. */
class VertexDrag implements Drag {
  readonly kind = 'vertex';
  /** What the point snaps to: all but where it was itself. */
  private readonly others: Page;

  constructor(
    private readonly id: string,
    private readonly vertex: VertexRef,
    private readonly bends: boolean,
  ) {
    this.others = withoutPoint(store.docPage, id, vertex, bends);
  }

  move(q: Point, keys: Keys): void {
    const shape = dragBasePage().shapes[this.id];
    if (!shape) return;
    const p = keys.altKey ? q : snapPoint(this.others, q, { isWallPart: keepsToWalls(shape) });
    const change = this.bends ? bendSegment : moveVertex;
    store.preview((doc, page) => change(doc, page, page.shapes[this.id]!, this.vertex, p));
  }

  drop(): void {
    store.commitPreview(this.bends ? 'Bend Segment' : 'Move Vertex');
    this.click();
  }

  click(): void {
    store.set('vertexSel', this.bends ? null : this.vertex);
  }
}

/** The page without the corner, or without the whole shape when a segment bends or no outline would be left. */
function withoutPoint(page: Page, id: string, vertex: VertexRef, bends: boolean): Page {
  return update(page, draft => {
    if (!bends && deleteVertex(store.doc, draft, draft.shapes[id]!, vertex)) return;
    delete draft.shapes[id];
    draft.root = draft.root.filter(other => other !== id);
  });
}

const isAdding = ({ keys }: Press): boolean => keys.ctrlKey || keys.metaKey;

function addVertex(id: string, p: Point): true {
  let added: VertexRef | null = null;
  store.exec('Add Vertex', (doc, page) => {
    added = insertVertex(doc, page, page.shapes[id]!, p);
  });
  store.set('vertexSel', added);
  return true;
}

export function pressHandle(press: Press): PressAnswer {
  const shape = editPointsTarget();
  if (!shape) return true;
  const bends = press.hit.handle === 'vmid';
  // The handle lies on the outline.
  if (bends && isAdding(press)) return addVertex(shape.id, press.p);
  return new VertexDrag(shape.id, vertexAt(press.hit.index), bends);
}

/** How far beside an outline a press still means it, in pixels. */
const REACH = 5;

function isOnOutline(shape: Shape, p: Point): boolean {
  if (shape.kind === 'line') return distanceToPolyline(p, pageRoutePoints(store.docPage, shape)) * ppi() <= REACH;
  const toPage = worldMatrix(store.docPage, shape);
  return shapeGeometry(store.doc, shape).paths.some(({ segs }) =>
    flattenPath(transformSegs(segs, toPage)).some(
      ({ pts, closed }) => distanceToPolyline(p, closed ? [...pts, pts[0]!] : pts) * ppi() <= REACH,
    ),
  );
}

/**
 * With Ctrl a press on the edited shape adds a corner, on its outline also where other shapes lie over it; with the pencil
 * it moves the shape.
 */
export function pressShape(press: Press): PressAnswer {
  const { hit, p } = press;
  const target = hit.sid === undefined ? null : editPointsTarget();
  if (!target) return undefined;
  const { id } = target;
  const isOn = () => topAncestor(store.docPage, hit.sid!) === id || isOnOutline(target, p);
  if (isAdding(press) && (hit.sid === id || isOn())) return addVertex(id, p);
  if (store.tool !== 'pencil' || selectTarget(hit.sid!) !== id) return undefined;
  store.set('vertexSel', null);
  return new MoveDrag(p, [id]);
}
