import type { Master } from '../../core/types/index.ts';

/** The master that is being dragged from a stencil. */
let dragged: Master | null = null;

/** The Shapes window calls this when a master is pressed; the canvas does the rest until the release. */
export function startStencilDrag(master: Master): void {
  dragged = master;
}

export const stencilDragging = (): Master | null => dragged;
