import type { Doc, Shape } from '../types/index.ts';
import { isDraft, original } from '../update.ts';

/** Whether a plain shape record stays as it is. One that the running edit has made may still be changed in place. */
export function isSettled(doc: Doc, shape: Shape): boolean {
  return !isDraft(doc) || original(doc).pages.some(page => page.shapes[shape.id] === shape);
}
