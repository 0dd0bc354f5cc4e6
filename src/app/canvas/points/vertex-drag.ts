import { topAncestor } from '../../core/model/tree.ts';
import type { VertexRef } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { snapPoint } from '../snap/snap-point.ts';
import { dragBasePage } from '../tools/drag.ts';
import { MoveDrag } from '../tools/move.ts';
import { selectTarget } from '../tools/select-target.ts';
import type { Drag, Keys, Press, PressAnswer } from '../view/entry-points.ts';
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
    if (!dragBasePage().shapes[this.id]) return;
    const p = keys.altKey ? q : snapPoint(this.others, q);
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
  const shape = deepCopy(page.shapes[id]!);
  const shapes = { ...page.shapes, [id]: shape };
  if (bends || !deleteVertex(store.doc, page, shape, vertex)) delete shapes[id];
  return { ...page, shapes, root: shapes[id] ? page.root : page.root.filter(other => other !== id) };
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

/** With Ctrl a press on the edited shape adds a corner; with the pencil it moves the shape. */
export function pressShape(press: Press): PressAnswer {
  const { hit, p } = press;
  const target = hit.sid === undefined ? null : editPointsTarget();
  if (!target) return undefined;
  const { id } = target;
  if (isAdding(press) && (hit.sid === id || topAncestor(store.docPage, hit.sid!) === id)) return addVertex(id, p);
  if (store.tool !== 'pencil' || selectTarget(hit.sid!) !== id) return undefined;
  store.set('vertexSel', null);
  return new MoveDrag(p, [id]);
}
