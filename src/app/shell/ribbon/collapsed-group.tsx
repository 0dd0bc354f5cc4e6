/*
 * Draws a ribbon group as one button and, while its open flag is set, a popup with the group's own
 * controls. The flag stays in the button's component; the popup can only clear it through the
 * close callback. Each opening mounts a new popup, which places itself and then starts watching
 * for a choice.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { Icon } from '../../ui/icon.tsx';
import { groupTip } from '../keys/key-tips.ts';
import { groupIcon } from './control-text.ts';
import { GroupCaption } from './group-caption.tsx';
import { KeyTip } from './key-tip.tsx';
import { Label } from './label.tsx';
import { renderRibbonItem } from './ribbon-item.tsx';
import type { RibbonGroup } from './ribbon-tab.ts';
import { untilChosen } from './until-chosen.ts';

const EDGE = 4;

/** A group without room: one button, under which its controls open. */
export function CollapsedGroup({ group }: { group: RibbonGroup }) {
  const { id, label, icon = groupIcon(group.items) ?? 'chevronDown' } = group;
  const root = useRef<HTMLDivElement>(null);
  // Must start closed: the popup takes its root from the ref during render, and the ref is null
  // until the first commit.
  const [open, setOpen] = useState(false);
  return (
    <div ref={root} class="rb-group collapsed" role="group" aria-label={label} data-group={id}>
      <button
        type="button"
        class="rb-button large"
        aria-label={label}
        aria-expanded={open}
        data-tip={label}
        data-testid={`group-${id}`}
        onClick={() => setOpen(!open)}
      >
        <Icon name={icon} size={32} />
        <Label text={label} large caret />
        <KeyTip kt={groupTip(group)} />
      </button>
      {open && <Popup group={group} root={root.current!} close={() => setOpen(false)} />}
    </div>
  );
}

interface PopupProps {
  group: RibbonGroup;
  /** The group, from which the popup hangs. */
  root: HTMLElement;
  close: () => void;
}

/** Stays open while a menu of one of its controls is, and until something was chosen. */
function Popup({ group, root, close }: PopupProps) {
  const popup = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    // The width can be measured only once the popup is in the document. In a window 1000 wide, a
    // popup 300 wide under a group at 900 goes to min(900, 696) = 696; the outer max holds it at 4
    // when it is wider than the window.
    const { left, bottom } = root.getBoundingClientRect();
    const { style, offsetWidth } = popup.current!;
    style.left = `${Math.max(EDGE, Math.min(left, window.innerWidth - offsetWidth - EDGE))}px`;
    style.top = `${bottom + 2}px`;
  }, []);

  // What untilChosen returns becomes the cleanup that runs on unmount. The first close is kept for
  // good, which works because it sets a constant.
  useLayoutEffect(() => untilChosen(root, popup.current!, close), []);

  return (
    <div ref={popup} class="rb-popup">
      <div class="rb-controls">{group.items.map(renderRibbonItem)}</div>
      <GroupCaption group={group} />
    </div>
  );
}
