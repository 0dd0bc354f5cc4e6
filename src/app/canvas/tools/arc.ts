import { lerpPoint } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Segments } from '../../core/types/index.ts';
import { pathBox, placePath } from './new-path.ts';

/** How far the control points of a quarter ellipse lie towards the corner. */
const PULL = 0.5523;

/** A quarter ellipse that leaves its start along one axis and arrives along the other. */
export function arcSegs(start: Point, end: Point, horizontalFirst: boolean): Segments {
  const corner = horizontalFirst ? { x: end.x, y: start.y } : { x: start.x, y: end.y };
  const [c1, c2] = [lerpPoint(start, corner, PULL), lerpPoint(end, corner, PULL)];
  return [
    [0, start.x, start.y],
    [2, c1.x, c1.y, c2.x, c2.y, end.x, end.y],
  ];
}

export function addArc(start: Point, end: Point, horizontalFirst: boolean): void {
  const { box, inBox } = pathBox([start, end]);
  const segs = arcSegs(inBox(start), inBox(end), horizontalFirst);
  store.exec('Arc', (doc, page) => [placePath(doc, page, 'Arc', box, segs)]);
}
