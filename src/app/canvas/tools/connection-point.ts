/*
 * Adds a connection point to a shape and moves an existing one. Both start from the points of the
 * shape's computed geometry and write the complete list to the shape's own `conns`, not just the
 * point concerned. Adding is one edit; a drag previews the list on each move and commits it on
 * drop.
 */
import { boxFraction } from '../../core/model/frame.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnPoint, Page, Point } from '../../core/types/index.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { snapPoint } from '../snap/snap-point.ts';

/**
 * Copies each point together with its `dir`, so that changing or storing the copies leaves the
 * geometry's list as it was. A null `dir` adds nothing to the spread and stays null.
 */
const ownPoints = (points: readonly ConnPoint[]): ConnPoint[] =>
  points.map(point => ({ ...point, ...(point.dir && { dir: { ...point.dir } }) }));

/** Gives a shape a further connection point. */
export function addConnectionPoint(id: string, p: Point): void {
  const { doc, docPage } = store;
  const shape = docPage.shapes[id];
  if (!shape) return;
  const conns = [...ownPoints(shapeGeometry(doc, shape).cxn), { ...boxFraction(docPage, shape, p), dir: null }];
  store.exec('Add Connection Point', (_doc, page) => {
    page.shapes[id]!.conns = conns;
  });
}

export class ConnectionPointDrag implements Drag {
  readonly kind = 'cpoint';
  /** The page without the point, whose old place would hold it. */
  private readonly others: Page;

  constructor(
    private readonly id: string,
    private readonly index: number,
  ) {
    // Only the objects on the way to this shape are copied and `toSpliced` returns a new array, so
    // the page in the store keeps its point.
    const page = store.docPage;
    const shape = page.shapes[id]!;
    const conns = shapeGeometry(store.doc, shape).cxn.toSpliced(index, 1);
    this.others = { ...page, shapes: { ...page.shapes, [id]: { ...shape, conns } } };
  }

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const shape = page.shapes[this.id];
    if (!shape) return;
    const conns = ownPoints(shapeGeometry(dragBaseDoc(), shape).cxn);
    const point = conns[this.index];
    if (!point) return;
    Object.assign(point, boxFraction(page, shape, snapPoint(this.others, q, { grid: !keys.altKey })));
    store.preview((_doc, draft) => {
      draft.shapes[this.id]!.conns = conns;
    });
  }

  drop(): void {
    store.commitPreview('Move Connection Point');
  }
}
