import { apply } from '../../core/geometry/matrix.ts';
import { pointsBounds, rectInside } from '../../core/geometry/rect.ts';
import { cornerPoints, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { descendants } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { rounded } from '../../lib/round.ts';
import { simplifyPolyline } from '../tools/freeform.ts';
import { pathBox } from '../tools/new-path.ts';
import { strokeCurve } from '../tools/stroke-curve.ts';

/** Canvas pixels by which a stroke may be smoothed. */
const TOLERANCE = 0.6;

/** The strokes of a page that are in no group. */
export const topInk = (page: Page): Shape[] => page.root.flatMap(id => (isInk(page.shapes[id]) ? page.shapes[id] : []));

/** Makes a shape of a stroke drawn with the current pen. */
export function addInkStroke(drawn: readonly Point[]): void {
  const tolerance = TOLERANCE / ppi();
  const points = drawn.length > 2 ? simplifyPolyline(drawn, tolerance) : drawn;
  const { id: pen, color, width, opacity, highlighter } = store.inkPen;
  const { box, inBox } = pathBox(points);
  const name = highlighter ? 'Highlighter' : 'Ink';
  store.exec(name, (doc, page) => {
    const id = nextShapeId(doc);
    page.shapes[id] = {
      id,
      kind: 'shape',
      name,
      ...box,
      geom: { t: 'path', paths: [{ segs: strokeCurve(points, drawn, tolerance, inBox), fill: false, stroke: true }] },
      style: {
        fill: { type: 'none' },
        line: { color, weight: width, transparency: 1 - opacity, cap: 'round' },
      },
      beh: { noAutoConnect: true },
      conns: [],
      sol: {
        ink: {
          // A highlighter of another colour is one all the same.
          pen: highlighter && !pen.startsWith('hl') ? `hl-${pen}` : pen,
          pts: points.map(({ x, y }) => [rounded(x, 4), rounded(y, 4)]),
        },
      },
    };
    page.root.splice(highlighter ? highlighterPlace(points) : page.root.length, 0, id);
    return [];
  });
}

/** A highlighter lies behind all shapes but those that would hide the whole stroke, such as a picture under the text. */
function highlighterPlace(points: readonly Point[]): number {
  const { doc, docPage: page, theme } = store;
  const bounds = pointsBounds(points);
  const hides = (id: string): boolean => {
    const shape = page.shapes[id]!;
    if (shape.kind === 'line' || !takesPart(page, shape) || !rectInside(bounds, shapeBounds(page, shape))) return false;
    return Boolean(shape.image) || effectiveStyle(doc, shape, theme).fill.type !== 'none';
  };
  return page.root.findLastIndex(id => [id, ...descendants(page, id)].some(hides)) + 1;
}

/** The points of a stroke on the page, where it lies now; the corners of its box when it has none. */
export function inkPoints(page: Page, stroke: Shape): Point[] {
  const toPage = worldMatrix(page, stroke);
  const { w, h, geom } = stroke;
  const segs = geom?.t === 'path' ? geom.paths.flatMap(path => path.segs) : [];
  const points = segs.flatMap(seg => {
    if (seg[0] === 3) return [];
    const [x, y] = seg.slice(-2) as [number, number];
    return apply(toPage, { x: x * w, y: y * h });
  });
  if (points.length > 1) return points;
  const corners = cornerPoints(page, stroke);
  return [...corners, corners[0]!];
}
