import { useEffect, useReducer, useRef } from 'preact/hooks';
import { inflateRect, rectInside, unionRect } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Rect } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';

/** Canvas pixels around the window in which shapes are kept drawn. */
const MARGIN = 400;
/** Milliseconds without scrolling or zooming after which the view counts as at rest. */
const REST = 200;

/** Nothing is drawn while a page waits for its first view: it would be laid out twice. */
const NOWHERE: Rect = { x: -1e9, y: -1e9, w: 0, h: 0 };

export interface Size {
  w: number;
  h: number;
}

interface State {
  page?: string;
  near?: Rect;
  zoom?: number;
  scroll?: unknown;
  w?: number;
  h?: number;
  isMoving: boolean;
}

/**
 * The part of the page that is kept drawn, and whether the view is moving. While it moves, the part only grows, and only
 * when the window leaves it.
 */
export function useNear(page: string, { w, h }: Size): { near: Rect; isMoving: boolean } {
  const [, atRest] = useReducer((count: number) => count + 1, 0);
  const state = useRef<State>({ isMoving: false }).current;
  const { zoom, scroll } = store;
  const isShown = store.viewOf === page;
  if (state.page !== page || !isShown) Object.assign(state, { page, near: undefined, isMoving: false });
  const hasMoved = state.zoom !== zoom || state.scroll !== scroll;
  const seen = { x: scroll.x, y: scroll.y, w: w / ppi(), h: h / ppi() };
  if (!state.near || state.w !== w || state.h !== h) state.near = inflateRect(seen, MARGIN / ppi());
  else if (hasMoved) {
    state.isMoving = true;
    if (!rectInside(seen, state.near)) state.near = unionRect(state.near, inflateRect(seen, MARGIN / ppi()));
  }
  Object.assign(state, { zoom, scroll, w, h });

  useEffect(() => {
    if (!state.isMoving) return;
    const timer = setTimeout(() => {
      state.isMoving = false;
      state.near = undefined;
      atRest(undefined);
    }, REST);
    return () => clearTimeout(timer);
  }, [zoom, scroll]);
  return { near: isShown ? state.near : NOWHERE, isMoving: state.isMoving };
}
