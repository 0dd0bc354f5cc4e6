import { whyNoChange } from '../pages/touch.ts';
import { store } from './store.ts';

/**
 * Whether the user can change anything of a shape; says why not. A command asks before it adds to a chart, or makes the
 * parts of one anew.
 */
export function mayChange(id: string): boolean {
  const shape = store.docPage.shapes[id];
  const why = shape && whyNoChange(store.doc, store.docPage, shape);
  if (why) store.showToast(why);
  return shape !== undefined && !why;
}
