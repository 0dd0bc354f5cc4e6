import { useEffect, useReducer, useState } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import { PANES, type PaneId } from '../../ui/pane-registry.ts';
import { px } from '../../ui/px.ts';
import { withinWindow } from './pane-drag.ts';
import { currentPaneLayout, panePlace, panesInDock } from './pane-layout.ts';
import './floating-panes.css';

/** The panes that lie over the window, the one used last in front. A window that became smaller takes them along. */
export function FloatingPanes() {
  useStoreValue(store => store.panes);
  useStoreValue(currentPaneLayout);
  const open = panesInDock('float');
  const [front, setFront] = useState<PaneId | null>(null);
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
            class={id === front ? 'floating-pane front' : 'floating-pane'}
            style={{ left: px(at.x), top: px(at.y), width: px(w), height: px(h) }}
            onPointerDown={() => setFront(id)}
            onFocusIn={() => setFront(id)}
          >
            <View />
          </div>
        );
      })}
    </>
  );
}
