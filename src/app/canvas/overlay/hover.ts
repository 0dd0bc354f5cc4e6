import { useLayoutEffect, useReducer } from 'preact/hooks';
import type { Point } from '../../core/types/index.ts';
import type { Direction } from '../view/entry-points.ts';

/** What the pointer rests on; known to the overlay alone, so that a passing pointer draws nothing else again. */
export interface Hover {
  /** The top-level shape under the pointer. */
  shape?: string;
  /** The AutoConnect arrow under the pointer. */
  arrow?: { id: string; dir: Direction };
  /** The cross-functional flowchart whose insert arrows are under the pointer. */
  frame?: string;
}

/** The pointer in canvas pixels; missing while it is elsewhere. */
export const pointer: { at?: Point } = {};

let hover: Hover = {};
const listeners = new Set<() => void>();

export const currentHover = (): Hover => hover;

/** Milliseconds that an arrow stays hovered, so that the pointer can reach the shapes offered beside it. */
const LINGER = 400;
let lingering = 0;

/** The pointer has left an arrow. */
export function leaveArrow(): void {
  clearTimeout(lingering);
  lingering = window.setTimeout(() => setHover({ arrow: undefined }), LINGER);
}

export function setHover(change: Partial<Hover>): void {
  if ('arrow' in change) clearTimeout(lingering);
  const next = { ...hover, ...change };
  if (next.shape === hover.shape && next.frame === hover.frame && isSameArrow(next.arrow, hover.arrow)) return;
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
