import type { ComponentChildren } from 'preact';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { Icon } from '../../ui/icon.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import type { PaneId } from '../../ui/pane-registry.ts';
import { startPaneMove } from './pane-drag.ts';
import { panePlace, toggleAutoHide } from './pane-layout.ts';
import { paneMenu } from './pane-menu.ts';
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
  const { dock, hidden } = useStoreValue(() => panePlace(id));
  const floats = dock === 'float';
  const close = () => {
    onClose?.();
    store.setPane(id, false);
  };
  return (
    <section class="task-pane" aria-label={title} data-testid={`pane-${id}`}>
      <header class="pane-header" onPointerDown={floats ? event => startPaneMove(event, id) : undefined}>
        <h2 title={title}>{title}</h2>
        {tools}
        <PaneButton
          icon="chevronDown"
          tip="Task Pane Options"
          onClick={event => openMenu(paneMenu(id, wide, close), event.currentTarget.getBoundingClientRect())}
        />
        {!floats && (
          <PaneButton
            icon={hidden ? 'pinOff' : 'pin'}
            tip={hidden ? 'Pin the pane open' : 'AutoHide'}
            onClick={() => toggleAutoHide(id)}
          />
        )}
        <PaneButton icon="x" tip="Close" onClick={close} />
      </header>
      <div class="pane-body">{children}</div>
    </section>
  );
}

export interface PaneButtonProps {
  icon: string;
  tip: string;
  onClick: (event: MouseEvent & { currentTarget: HTMLButtonElement }) => void;
  disabled?: boolean;
  pressed?: boolean;
  testid?: string;
}

/** A small button of one icon, as in the header of a pane. */
export function PaneButton({ icon, tip, onClick, disabled, pressed, testid }: PaneButtonProps) {
  return (
    <button
      type="button"
      class="icon-button pane-button"
      title={tip}
      aria-label={tip}
      aria-pressed={pressed}
      disabled={disabled}
      data-testid={testid}
      onClick={onClick}
    >
      <Icon name={icon} size={14} />
    </button>
  );
}
