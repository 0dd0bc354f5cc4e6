import { textBeside } from '../connectors/route/texts-in-way.ts';
import { unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Rect, Shape } from '../types/index.ts';

/** The rectangle of a plain page that is covered by what a shape shows beside itself: its name, its data. */
export const besideOf = (doc: Doc, page: Page, shape: Shape): Rect | null =>
  // What is known of a group doesn't tell when one of its members changes.
  shape.children ? (slots.besideBounds?.(doc, page, shape) ?? null) : textBeside(doc, page, shape);

/** The box of a shape on a plain page with all that it shows. */
export const seenBox = (doc: Doc, page: Page, shape: Shape): Rect =>
  unionRect(shapeBounds(page, shape), besideOf(doc, page, shape));
