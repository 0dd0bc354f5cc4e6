import { pointsBounds } from '../../core/geometry/rect.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import type { Doc, Page, Point, Segments, Shape } from '../../core/types/index.ts';

type Box = Pick<Shape, 'x' | 'y' | 'w' | 'h'>;

/** The box around the points of an outline with its pin in the middle, and a way to write them as fractions of it. */
export function pathBox(points: readonly Point[]): { box: Box; inBox: (p: Point) => Point } {
  const bounds = pointsBounds(points);
  const w = Math.max(0.01, bounds.w);
  const h = Math.max(0.01, bounds.h);
  return {
    box: { x: bounds.x + w / 2, y: bounds.y + h / 2, w, h },
    inBox: p => ({ x: (p.x - bounds.x) / w, y: (p.y - bounds.y) / h }),
  };
}

/** Puts an outline, in fractions of its box, on top of a draft page; an open one isn't filled. Gives its id. */
export function placePath(doc: Doc, page: Page, name: string, box: Box, segs: Segments): string {
  const id = nextShapeId(doc);
  const isClosed = segs.at(-1)?.[0] === 3;
  page.shapes[id] = {
    id,
    kind: 'shape',
    name,
    ...box,
    geom: { t: 'path', paths: [{ segs, fill: isClosed, stroke: true }] },
    ...(!isClosed && { style: { fill: { type: 'none' } } }),
  };
  page.root.push(id);
  return id;
}
