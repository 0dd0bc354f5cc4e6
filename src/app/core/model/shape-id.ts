import type { Doc } from '../types/index.ts';

/** The next free shape id of a draft document. */
export function nextShapeId(doc: Doc): string {
  return `s${doc.nextId++}`;
}
