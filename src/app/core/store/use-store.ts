import { useLayoutEffect, useReducer, useRef } from 'preact/hooks';
import { type EditorStore, store } from './store.ts';

/** Draws the view again after every notification and gives the store. */
export function useStore(): EditorStore {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => store.subscribe(() => redraw(undefined)), []);
  return store;
}

/** Gives what `read` finds in the store, and draws the view again only when that is another value. */
export function useStoreValue<T>(read: (store: EditorStore) => T): T {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const value = read(store);
  const shown = useRef({ read, value });
  shown.current = { read, value };
  useLayoutEffect(
    () =>
      store.subscribe(() => {
        const { read, value } = shown.current;
        if (!Object.is(read(store), value)) redraw(undefined);
      }),
    [],
  );
  return value;
}
