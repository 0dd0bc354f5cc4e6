import { useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { InSight, useStoreValue } from '../../core/store/use-store.ts';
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
  peekAt,
  peekedPane,
  setActivePane,
} from './pane-layout.ts';
import './pane-dock.css';

/** The room that the ShapeSheet needs at a side of the page. */
const SHEET_WIDTH = 380;

const titleOf = (id: PaneId) => PANES[id]?.title ?? id;

/**
 * An open pane. Out of sight it stays as it is: its rows, how far it was scrolled and what was being written. The pane
 * that was asked for last comes into view among those below each other.
 */
function PaneView({ id, shown, isLast = false }: { id: PaneId; shown: boolean; isLast?: boolean }) {
  const place = useRef<HTMLDivElement>(null);
  const wasShown = useRef(false);
  wasShown.current ||= shown;
  useLayoutEffect(() => {
    const focus = document.activeElement as HTMLElement | null;
    // A field enters what was typed when it is left.
    if (!shown && place.current?.contains(focus)) focus!.blur();
  }, [shown]);
  useEffect(() => {
    if (isLast) place.current?.firstElementChild?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [isLast]);
  const View = PANES[id]?.view;
  if (!View || !wasShown.current) return null;
  return (
    <div ref={place} class="pane-place" hidden={!shown}>
      <InSight.Provider value={shown}>
        <View />
      </InSight.Provider>
    </div>
  );
}

const FIELDS = 'input:not([type="checkbox"], [type="radio"]), textarea, select, [contenteditable]';

/** Whether the user is at work in a pane that hides itself, in a field or in a menu, which lies outside of it. */
const isInUse = (pane: Element): boolean => Boolean(store.menu) || pane.querySelector(`:is(${FIELDS}):focus`) !== null;

/** A press elsewhere hides a pane that shows for now; menus and dialogs that it has opened lie outside of it. */
function hideOnPress({ target }: PointerEvent): void {
  if (!store.menu && !store.dialog && !(target as Element).closest('.hidden-panes')) peekAt(null);
}

/** The panes docked at one side of the page, and the tabs of those that are hidden there. */
export function PaneDock({ side }: { side: DockSide }) {
  useStoreValue(store => store.panes);
  const { size, tabs } = useStoreValue(currentPaneLayout);
  const peeked = useStoreValue(peekedPane);

  const open = panesInDock(side).filter(id => PANES[id]);
  const hidden = open.filter(id => panePlace(id).hidden);
  const peek = hidden.find(id => id === peeked);
  useEffect(() => {
    if (!peek) return;
    addEventListener('pointerdown', hideOnPress, true);
    return () => removeEventListener('pointerdown', hideOnPress, true);
  }, [peek]);
  if (!open.length) return null;
  const visible = open.filter(id => !panePlace(id).hidden);
  const front = activePaneOf(side, visible);
  const isTabbed = tabs && visible.length > 1;
  const shown = isTabbed && front ? [front] : visible;
  const extent = side !== 'bottom' && shown.includes('shapeSheet') ? Math.max(SHEET_WIDTH, size[side]) : size[side];
  const length = side === 'bottom' ? 'height' : 'width';

  return (
    <div class={`pane-area ${side}`}>
      {visible.length > 0 && (
        <div class="pane-dock" style={{ [length]: px(extent) }}>
          <div class="pane-grip" title="Drag to resize" onPointerDown={event => startDockResize(event, side)} />
          <div class="pane-stack">
            {visible.map(id => (
              <PaneView key={id} id={id} shown={shown.includes(id)} isLast={id === front} />
            ))}
          </div>
          {isTabbed && (
            <TabStrip
              label="Panes"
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
            const isElsewhere = next instanceof Node && !currentTarget.contains(next);
            if (isElsewhere && !store.menu && !currentTarget.matches(':hover')) peekAt(null);
          }}
        >
          {hidden.map(id => (
            <button
              type="button"
              key={id}
              aria-expanded={id === peek}
              data-testid={`peek-${id}`}
              onClick={() => peekAt(id === peek ? null : id)}
            >
              {titleOf(id)}
            </button>
          ))}
          <div
            class="pane-peek"
            hidden={!peek}
            style={{ [length]: px(size[side]) }}
            onMouseLeave={event => isInUse(event.currentTarget) || peekAt(null)}
          >
            {hidden.map(id => (
              <PaneView key={id} id={id} shown={id === peek} />
            ))}
          </div>
        </div>
      )}
    </div>
  );
}
