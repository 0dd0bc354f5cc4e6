import type { VertexRef } from '../../core/slots.ts';

/** Room for the segments of a path in the index of a handle. */
const PATH_STEP = 10000;

/** The index of the handle that stands for a corner. */
export const handleIndex = ({ path, seg }: VertexRef): number => path * PATH_STEP + seg;

/** The corner that a handle stands for. */
export const vertexAt = (index = 0): VertexRef => ({ path: Math.floor(index / PATH_STEP), seg: index % PATH_STEP });
