import { slots } from '../slots.ts';
import type { Doc, Page, Rect, Shape } from '../types/index.ts';
import { gluedShapes, obstaclesNear } from './obstacles.ts';

type Texts = WeakMap<Shape, Rect | null>;

/** What shapes show beside themselves, as long as neither they nor the data graphics change. */
const kept = new WeakMap<Doc['dataGraphics'], Texts>();

/** The names and data that a shape on the page shows beside itself: a connector over them would strike them out. */
export function textBeside(doc: Doc, page: Page, shape: Shape): Rect | null {
  // Whether a member of a group has changed is not to be seen from the group.
  if (!slots.besideBounds || shape.children) return null;
  const known: Texts = kept.get(doc.dataGraphics) ?? new WeakMap();
  kept.set(doc.dataGraphics, known);
  if (!known.has(shape)) known.set(shape, slots.besideBounds(doc, page, shape));
  return known.get(shape)!;
}

/** The texts beside other shapes, round which a connector is led. */
export function textsInWay(doc: Doc, page: Page, line: Shape, near: Rect): Rect[] {
  const own = gluedShapes(page, line);
  return obstaclesNear(page, near).flatMap(({ id, isHeading }) =>
    isHeading || own.has(id) ? [] : (textBeside(doc, page, page.shapes[id]!) ?? []),
  );
}
