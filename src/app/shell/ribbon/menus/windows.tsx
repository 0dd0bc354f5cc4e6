/*
 * Lists the open windows in a menu and brings the chosen one to the front. The menu has a single
 * entry that draws the list itself, as the answer of the host comes later.
 */
import { useEffect, useState } from 'preact/hooks';
import type { WindowInfo } from '../../../../../host/bridge.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { bridge } from '../../../lib/bridge.ts';
import { closeMenu } from '../../../ui/menu-state.ts';

/** The open windows, asked for when the menu shows. */
export const switchWindowsMenu = (): MenuItem[] => [
  { label: 'Loading...', disabled: true, render: () => <WindowList /> },
];

function WindowList() {
  const [windows, setWindows] = useState<readonly WindowInfo[]>();
  // Asks once, on mounting; void keeps the promise from being taken for a cleanup function.
  // Without a bridge or after a failure the list stays at 'Loading...'.
  useEffect(() => void bridge?.listWindows().then(setWindows, console.error), []);
  if (!windows) return <div class="menu-header">Loading...</div>;
  return (
    <>
      {windows.map(({ id, title }, i) => (
        <button
          type="button"
          role="menuitem"
          key={id}
          class="menu-button"
          tabIndex={-1}
          onClick={() => {
            closeMenu();
            bridge?.focusWindow(id).catch(console.error);
          }}
        >
          {i + 1} {title}
        </button>
      ))}
    </>
  );
}
