import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { isOnShownLayer } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import { outlinePolylines, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { ppi, toPage } from '../../core/view/viewport.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { lineSegs } from '../../render/plan/road.ts';
import type { Direction, Hit } from '../gesture/entry-points.ts';
import { allTargets } from '../snap/targets.ts';

/** Canvas pixels on both sides of a line, and of an outline without a filling, that answer the pointer. */
const LINE_REACH = 5.6;
const OUTLINE_REACH = 4;

/** What an element on the canvas stands for. */
function hitOf(element: Element): Hit {
  const handle = element.closest('[data-handle]');
  if (handle) {
    return { handle: handle.getAttribute('data-handle')!, index: Number(handle.getAttribute('data-index') ?? 0) };
  }
  const arrow = element.closest('[data-ac]');
  if (arrow) return { ac: arrow.getAttribute('data-ac')!, acDir: arrow.getAttribute('data-dir') as Direction };
  return { sid: element.closest('[data-sid]')?.getAttribute('data-sid') ?? undefined };
}

/** What lies under the pointer: what is drawn there, or a line that passes near and in front of it. */
export function hitAt(element: Element | null, at: Point): Hit {
  const hit = element ? hitOf(element) : {};
  if (hit.handle !== undefined || hit.ac) return hit;
  return { sid: thinShapeAt(store.doc, store.docPage, toPage(at), hit.sid) ?? hit.sid };
}

/** The shape under all that lies on it at a place in the window. */
export function shapeBelow({ clientX, clientY }: MouseEvent): string | undefined {
  for (const element of document.elementsFromPoint(clientX, clientY)) {
    const shape = element.closest('[data-sid]');
    if (shape) return shape.getAttribute('data-sid')!;
  }
  return undefined;
}

/** The frontmost line or unfilled outline that passes near a page point, in front of the shape `over` when one is given. */
export function thinShapeAt(doc: Doc, page: Page, p: Point, over?: string): string | undefined {
  const targets = allTargets(page);
  for (let i = targets.length - 1; i >= 0; i--) {
    const { shape, bounds } = targets[i]!;
    if (shape.id === over) return undefined;
    // The bounds of an arc are those of its ends.
    const reach = LINE_REACH / ppi() + 2 * Math.abs(shape.arc ?? 0);
    if (!pointInRect(bounds, p, reach) || !isOnShownLayer(page, shape)) continue;
    if (isNear(doc, page, shape, p)) return shape.id;
  }
  return undefined;
}

function isNear(doc: Doc, page: Page, shape: Shape, p: Point): boolean {
  // Between its ends lies what it measures.
  if (isDimension(shape)) return false;
  if (shape.kind === 'line')
    return linePolylines(page, shape).some(pts => distanceToPolyline(p, pts) < LINE_REACH / ppi());
  const { paths } = shapeGeometry(doc, shape);
  if (paths.length === 0 || paths.some(path => path.fill || !path.stroke)) return false;
  return outlinePolylines(doc, page, shape).some(pts => distanceToPolyline(p, pts) < OUTLINE_REACH / ppi());
}

/** The way of a line on the page as it is drawn. */
const linePolylines = (page: Page, line: Shape): Point[][] =>
  flattenPath(transformSegs(lineSegs(line), parentMatrix(page, line))).map(({ pts }) => pts);
