import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { Icon } from '../../ui/icon.tsx';
import './tree-node.css';

export interface TreeNodeProps {
  label: string;
  icon?: string;
  /** Whether the row starts expanded; from then on the user decides. */
  open?: boolean;
  /** Highlights the row. */
  on?: boolean;
  /** Tab stops here. */
  isStop?: boolean;
  onClick?: () => void;
  /** Opens the context menu at a point of the window. */
  onMenu?: (at: { x: number; y: number }) => void;
  /** Draws the rows below, which are made only while they show. Missing where there are none. */
  children?: false | (() => ComponentChildren);
}

/** One row of a tree, and the rows below it. */
export function TreeNode({ label, icon, open = false, on = false, isStop, onClick, onMenu, children }: TreeNodeProps) {
  const [isOpen, setOpen] = useState(open);
  const isExpanded = Boolean(children) && isOpen;
  const toggle = (event: Event) => {
    event.stopPropagation();
    setOpen(!isOpen);
  };
  return (
    <li role="none">
      <div
        class="tree-row"
        role="treeitem"
        aria-expanded={children ? isExpanded : undefined}
        aria-selected={on}
        tabIndex={isStop ? 0 : -1}
        title={label}
        onClick={onClick}
        onContextMenu={event => {
          if (!onMenu) return;
          event.preventDefault();
          onMenu({ x: event.clientX, y: event.clientY });
        }}
      >
        <span class="tree-toggle" onClick={children ? toggle : undefined}>
          {children && <Icon name={isExpanded ? 'chevronDown' : 'chevronRight'} size={12} />}
        </span>
        {icon && <Icon name={icon} size={14} />}
        <span class="tree-label">{label}</span>
      </div>
      {isExpanded && children && <ul role="group">{children()}</ul>}
    </li>
  );
}
