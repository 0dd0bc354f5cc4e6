import { createContext } from 'preact';
import { useContext, useLayoutEffect, useReducer, useRef } from 'preact/hooks';
import { type EditorStore, store } from './store.ts';

/** False around views that are out of sight for now: they rest, and are drawn again when they show. */
export const InSight = createContext(true);

/** Draws the view again after every notification and gives the store. */
export function useStore(): EditorStore {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const isSeen = useContext(InSight);
  useLayoutEffect(() => (isSeen ? store.subscribe(() => redraw(undefined)) : undefined), [isSeen]);
  return store;
}

/** Gives what `read` finds in the store, and draws the view again only when that is another value. */
export function useStoreValue<T>(read: (store: EditorStore) => T): T {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const value = read(store);
  const isSeen = useContext(InSight);
  const shown = useRef({ read, value });
  shown.current = { read, value };
  useLayoutEffect(() => {
    if (!isSeen) return;
    return store.subscribe(() => {
      const { read, value } = shown.current;
      if (!Object.is(read(store), value)) redraw(undefined);
    });
  }, [isSeen]);
  return value;
}
