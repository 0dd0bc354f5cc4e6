import { nextShapeId } from '../core/model/shape-id.ts';
import { uniqueShapeName } from '../core/model/shape-name.ts';
import { leaveUnthemed } from '../core/model/unthemed.ts';
import type { Doc, Page, Shape } from '../core/types/index.ts';
import { deepCopy } from '../core/update.ts';

type NewShape = Pick<Shape, 'name' | 'w' | 'h' | 'geom'> & Partial<Shape>;

/** Puts a new shape on a draft page: on top, or at a place in the order. */
export function addShape(doc: Doc, page: Page, fields: NewShape, order = page.root.length): Shape {
  const id = nextShapeId(doc);
  const name = uniqueShapeName(page, fields.name, id);
  const shape: Shape = { x: 0, y: 0, ...deepCopy(fields), id, kind: 'shape', name };
  page.shapes[id] = shape;
  page.root.splice(order, 0, id);
  leaveUnthemed(doc, page, id);
  return shape;
}

/** Shows the ribbon tab of a diagram type in a draft document. */
export function useSolution(doc: Doc, solution: string): void {
  if (!doc.solutions.includes(solution)) doc.solutions.push(solution);
}
