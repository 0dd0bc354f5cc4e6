import { useLayoutEffect, useReducer } from 'preact/hooks';
import { type EditorStore, store } from './store.ts';

/** Draws the view again after every notification and gives the store. */
export function useStore(): EditorStore {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => store.subscribe(() => redraw(undefined)), []);
  return store;
}
