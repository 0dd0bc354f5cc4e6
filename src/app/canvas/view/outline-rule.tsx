import { store } from '../../core/store/store.ts';
import { dragMoved } from '../gesture/drag.ts';

/** While shapes are dragged by a user who wants it so, only their outlines show. */
export function OutlineRule() {
  if (store.settings.liveDynamics || !store.previewing || !dragMoved() || store.sel.length === 0) return null;
  const shapes = store.sel.map(id => `[data-sid="${CSS.escape(id)}"]`).join();
  const pixel = 1 / (96 * store.zoom);
  return (
    <style>{`
      .canvas :is(${shapes}) :is(path, ellipse, rect) {
        fill: none;
        stroke: var(--mark);
        stroke-width: ${pixel};
        stroke-dasharray: ${4 * pixel} ${3 * pixel};
      }
      .canvas :is(${shapes}) :is(text, image) { visibility: hidden; }
    `}</style>
  );
}
