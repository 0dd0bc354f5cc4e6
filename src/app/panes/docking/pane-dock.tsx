import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { TabStrip } from '../../ui/form-controls.tsx';
import { PANES, type PaneId } from '../../ui/pane-registry.ts';
import { px } from '../../ui/px.ts';
import { startDockResize } from './pane-drag.ts';
import {
  activePaneOf,
  currentPaneLayout,
  type DockSide,
  panePlace,
  panesInDock,
  setActivePane,
} from './pane-layout.ts';
import './pane-dock.css';

/** The room that the ShapeSheet needs at a side of the page. */
const SHEET_WIDTH = 380;

const titleOf = (id: PaneId) => PANES[id]?.title ?? id;

function PaneView({ id }: { id: PaneId }) {
  const View = PANES[id]?.view;
  return View ? <View /> : null;
}

/** The panes docked at one side of the page, and the tabs of those that are hidden there. */
export function PaneDock({ side }: { side: DockSide }) {
  useStoreValue(store => store.panes);
  const { size, tabs } = useStoreValue(currentPaneLayout);
  const [peeked, setPeeked] = useState<PaneId | null>(null);

  const open = panesInDock(side).filter(id => PANES[id]);
  if (!open.length) return null;
  const visible = open.filter(id => !panePlace(id).hidden);
  const hidden = open.filter(id => panePlace(id).hidden);
  const front = activePaneOf(side, visible);
  const isTabbed = tabs && visible.length > 1;
  const shown = isTabbed && front ? [front] : visible;
  const extent = side !== 'bottom' && shown.includes('shapeSheet') ? Math.max(SHEET_WIDTH, size[side]) : size[side];
  const length = side === 'bottom' ? 'height' : 'width';
  const peek = hidden.find(id => id === peeked);

  return (
    <div class={`pane-area ${side}`}>
      {visible.length > 0 && (
        <div class="pane-dock" style={{ [length]: px(extent) }}>
          <div class="pane-grip" title="Drag to resize" onPointerDown={event => startDockResize(event, side)} />
          <div class="pane-stack">
            {shown.map(id => (
              <PaneView key={id} id={id} />
            ))}
          </div>
          {isTabbed && (
            <TabStrip
              tabs={visible.map(id => [id, titleOf(id)] as const)}
              value={front!}
              onChange={id => setActivePane(side, id)}
            />
          )}
        </div>
      )}
      {hidden.length > 0 && (
        <div
          class="hidden-panes"
          onFocusOut={({ currentTarget, relatedTarget: next }) => {
            if (next instanceof Node && !currentTarget.contains(next) && !store.menu) setPeeked(null);
          }}
        >
          {hidden.map(id => (
            <button
              type="button"
              key={id}
              aria-expanded={id === peek}
              data-testid={`peek-${id}`}
              onClick={() => setPeeked(id === peek ? null : id)}
            >
              {titleOf(id)}
            </button>
          ))}
          {peek && (
            <div
              class="pane-peek"
              style={{ [length]: px(size[side]) }}
              // A menu that belongs to the pane lies outside of it.
              onMouseLeave={() => store.menu || setPeeked(null)}
            >
              <PaneView key={peek} id={peek} />
            </div>
          )}
        </div>
      )}
    </div>
  );
}
