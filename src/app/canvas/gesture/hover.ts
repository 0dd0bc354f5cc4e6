import { useLayoutEffect, useReducer } from 'preact/hooks';
import type { Direction } from '../../core/registries/canvas.ts';
import type { Point } from '../../core/types/index.ts';

/** What the pointer rests on; known to the overlay alone, so that a passing pointer draws nothing else again. */
export interface Hover {
  /** The top-level shape under the pointer. */
  shape?: string;
  /** The AutoConnect arrow under the pointer. */
  arrow?: { id: string; dir: Direction };
  /** Shapes are offered beside that arrow. */
  offers?: boolean;
  /** The cross-functional flowchart whose insert arrows are under the pointer. */
  frame?: string;
}

/** The pointer in canvas pixels; missing while it is elsewhere. */
export const pointer: { at?: Point } = {};

let hover: Hover = { offers: false };
const listeners = new Set<() => void>();

export const currentHover = (): Hover => hover;

/** Milliseconds on an arrow before shapes are offered there: who only passes by finds nothing in the way. */
const REST = 200;
/** Milliseconds that an arrow stays hovered, so that the pointer can reach the shapes offered beside it. */
const LINGER = 400;
let waiting = 0;

/** The pointer moves on an arrow; one that appears under a pointer at rest isn't meant. */
export function moveOnArrow(arrow: Hover['arrow']): void {
  if (isSameArrow(arrow, hover.arrow)) {
    if (hover.offers) clearTimeout(waiting);
    return;
  }
  setHover({ arrow });
  waiting = window.setTimeout(() => setHover({ offers: true }), REST);
}

/** The pointer has left an arrow. */
export function leaveArrow(): void {
  clearTimeout(waiting);
  if (!hover.offers) setHover({ arrow: undefined });
  else waiting = window.setTimeout(() => setHover({ arrow: undefined }), LINGER);
}

export function setHover(change: Partial<Hover>): void {
  if ('arrow' in change) clearTimeout(waiting);
  const next = { ...hover, ...change };
  if (!next.arrow) next.offers = false;
  if (
    next.shape === hover.shape &&
    next.frame === hover.frame &&
    next.offers === hover.offers &&
    isSameArrow(next.arrow, hover.arrow)
  )
    return;
  hover = next;
  for (const listener of listeners) listener();
}

const isSameArrow = (a: Hover['arrow'], b: Hover['arrow']) => a?.id === b?.id && a?.dir === b?.dir;

/** Draws the view again whenever the pointer rests on something else. */
export function useHover(): Hover {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => {
    const listener = () => redraw(undefined);
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
  return hover;
}
