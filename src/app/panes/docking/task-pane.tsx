/*
 * Draws the common frame around the content of a pane and ties its header to the docking code.
 * Where the pane stands is read from the layout, the menu and the pin button write back to it, and
 * the layout then emits through the store so that the frame can follow. A floating pane can be
 * dragged by its header; a docked one has the pin button instead.
 */
import type { ComponentChildren } from 'preact';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { keepPlace } from '../../ui/keep-place.ts';
import { openMenu } from '../../ui/menu-state.ts';
import type { PaneId } from '../../ui/pane-registry.ts';
import { startPaneMove } from './pane-drag.ts';
import { panePlace, toggleAutoHide } from './pane-layout.ts';
import { paneMenu } from './pane-menu.ts';
import { rowKeys } from './row-keys.ts';
import './pane-header.css';
import './task-pane.css';

export interface TaskPaneProps {
  id: PaneId;
  title: string;
  /** Further buttons beside the title. */
  tools?: ComponentChildren;
  /** Floats in a wider window than others. */
  wide?: boolean;
  /** Runs before the pane is closed. */
  onClose?: () => void;
  children?: ComponentChildren;
}

/** The frame of every task pane: its title, what can be done with it, and a body that scrolls. */
export function TaskPane({ id, title, tools, wide = false, onClose, children }: TaskPaneProps) {
  // The place lives in the layout module and not in the store, but its setters emit through the
  // store, which is what lets this hook notice a change.
  const { dock, hidden } = useStoreValue(() => panePlace(id));
  const floats = dock === 'float';
  // The callback of the owner runs first, while the store still counts the pane as open.
  const close = () => {
    onClose?.();
    store.setPane(id, false);
  };
  return (
    <section class="task-pane" aria-label={title} data-pane={id} data-testid={`pane-${id}`} onFocusOut={keepPlace}>
      <header class="pane-header" onPointerDown={floats ? event => startPaneMove(event, id) : undefined}>
        <h2 title={title}>{title}</h2>
        {tools}
        <IconButton
          icon="chevronDown"
          tip="Task Pane Options"
          onClick={event => openMenu(paneMenu(id, wide, close), event.currentTarget.getBoundingClientRect())}
        />
        {!floats && (
          <IconButton
            icon={hidden ? 'pinOff' : 'pin'}
            tip={hidden ? 'Pin the pane open' : 'AutoHide'}
            onClick={() => toggleAutoHide(id)}
          />
        )}
        <IconButton icon="x" tip="Close" onClick={close} />
      </header>
      <div class="pane-body" onKeyDown={rowKeys}>
        {children}
      </div>
    </section>
  );
}
