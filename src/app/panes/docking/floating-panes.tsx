import { useEffect, useReducer } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import { PANES } from '../../ui/pane-registry.ts';
import { px } from '../../ui/px.ts';
import { withinWindow } from './pane-drag.ts';
import { bringForward, currentPaneLayout, floatingOrder, panePlace, panesInDock } from './pane-layout.ts';
import './floating-panes.css';

/** How high the panes lie over the rest of the window. */
const LEVEL = 50;

/** The panes that lie over the window, in front the one used last. A window that became smaller takes them along. */
export function FloatingPanes() {
  useStoreValue(store => store.panes);
  useStoreValue(currentPaneLayout);
  const open = panesInDock('float');
  const order = useStoreValue(floatingOrder);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!open.length) return;
    const follow = () => redraw(undefined);
    addEventListener('resize', follow);
    return () => removeEventListener('resize', follow);
  }, [open.length > 0]);

  return (
    <>
      {open.map(id => {
        const View = PANES[id]?.view;
        if (!View) return null;
        const { x = 100, y = 120, w = 300, h = 420 } = panePlace(id);
        const at = withinWindow({ x, y });
        return (
          <div
            key={id}
            class="floating-pane"
            style={{ left: px(at.x), top: px(at.y), width: px(w), height: px(h), zIndex: LEVEL + order.indexOf(id) }}
            onPointerDown={() => bringForward(id)}
            onFocusIn={() => bringForward(id)}
          >
            <View />
          </div>
        );
      })}
    </>
  );
}
