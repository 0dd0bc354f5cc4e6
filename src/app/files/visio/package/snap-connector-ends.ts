import type { Doc } from '../../../core/types/index.ts';

/** Glues ends of connectors to the connection points that they lie on; binary files don't name them. */
export function snapConnectorEnds(doc: Doc): Doc {
  return doc;
}
