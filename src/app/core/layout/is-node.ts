import type { Shape } from '../types/index.ts';

/** Marks of shapes that are scenery or hold others. Higher floors own them, so they are read by name. */
const KEEPS_ITS_PLACE = ['background', 'border', 'cff', 'legend'];

/** Lifelines and what belongs to them: their order and their heights tell the story. */
const HAS_ITS_PLACE = /^uml\.(?:seq\.|lifeline$|activation$)/;

/** Whether a layout may arrange a shape; one that connectors lead to is no mere frame. */
export function isNode({ kind, parent, cont, callout, sol, master = '' }: Shape, isConnected = false): boolean {
  if (HAS_ITS_PLACE.test(master)) return false;
  const marks = sol as Record<string, unknown> | undefined;
  // An empty container may stand for a place.
  const isFrame = cont !== undefined && cont.members.length === 0 && !isConnected;
  return kind !== 'line' && !parent && !isFrame && !callout?.target && !KEEPS_ITS_PLACE.some(name => marks?.[name]);
}
