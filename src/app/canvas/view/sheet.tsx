import type { ComponentChildren } from 'preact';
import { store } from '../../core/store/store.ts';
import { toScreen } from '../../core/view/viewport.ts';

interface Props {
  /** The view is being scrolled or zoomed: the layer moves as a picture. */
  isMoving: boolean;
  /** Nothing in the layer answers the pointer. */
  isBack?: boolean;
  children: ComponentChildren;
}

/** A layer in page coordinates, in pixels of zoom 1. Scrolling and zooming change its transform and nothing in it. */
export function Sheet({ isMoving, isBack, children }: Props) {
  const { zoom } = store;
  const { x, y } = toScreen({ x: 0, y: 0 });
  return (
    <div
      class={isBack ? 'sheet back' : 'sheet'}
      style={{
        transform: `matrix(${zoom}, 0, 0, ${zoom}, ${x}, ${y})`,
        willChange: isMoving ? 'transform' : undefined,
      }}
    >
      {children}
    </div>
  );
}
