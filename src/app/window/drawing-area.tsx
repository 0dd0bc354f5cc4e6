/*
 * Lays out the canvas in a box of its own and, while the view asks for rulers, adds them and marks
 * that box with a second class.
 */
import { Canvas } from '../canvas/canvas.tsx';
import { useStoreValue } from '../core/store/use-store.ts';
import './drawing-area.css';
import { Rulers } from './rulers.tsx';

/** The page with its rulers. */
export function DrawingArea() {
  const rulers = useStoreValue(store => store.view.rulers);
  return (
    <div class="drawing-area">
      {rulers && <Rulers />}
      <div class={rulers ? 'canvas-place ruled' : 'canvas-place'}>
        <Canvas />
      </div>
    </div>
  );
}
