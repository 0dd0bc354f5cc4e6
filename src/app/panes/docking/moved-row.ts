import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';

/**
 * Keeps the focus on the row of a shape that keys move elsewhere in a list: a row that is drawn in another place loses
 * it. Gives what to call before the move; `page` is the one that the list shows.
 */
export function useMovedRow(list: RefObject<HTMLElement | null>, page: unknown): (shape: string) => void {
  const moved = useRef<string | null>(null);
  useLayoutEffect(() => {
    if (moved.current) list.current!.querySelector<HTMLElement>(`[data-shape="${CSS.escape(moved.current)}"]`)?.focus();
    moved.current = null;
  }, [page]);
  return shape => {
    moved.current = shape;
  };
}
