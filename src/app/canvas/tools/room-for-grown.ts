import { shapeBounds } from '../../core/model/frame.ts';
import { slots } from '../../core/slots.ts';
import { clearGrown } from './clear-step.ts';
import { AIR } from './make-strip.ts';

/** From the top: what makes room for one shape takes along what the next would touch. */
slots.roomForGrown = (doc, page, before, ids) => {
  const topOf = (id: string) => shapeBounds(before, before.shapes[id]!).y;
  for (const id of ids.toSorted((a, b) => topOf(a) - topOf(b))) clearGrown(doc, page, before, id, AIR);
};
