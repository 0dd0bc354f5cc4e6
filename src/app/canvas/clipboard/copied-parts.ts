import type { Point } from '../../core/types/index.ts';
import type { ClipboardPayload } from './payload.ts';

/**
 * Asked before copied shapes are put on the page; the first that answers true has made something else of them. `by` says how
 * far from their originals the user has put them.
 */
export const pasteHooks: ((payload: ClipboardPayload, by?: Point) => boolean)[] = [];

/**
 * Makes of copied parts of a chart what they are there, such as tasks of bars; gives whether it did. All that puts copies on a
 * page asks it first: by itself a part would be dead.
 */
export const addAsParts = (payload: ClipboardPayload, by?: Point): boolean =>
  pasteHooks.some(hook => hook(payload, by));
