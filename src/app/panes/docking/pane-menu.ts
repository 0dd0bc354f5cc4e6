import type { MenuItem } from '../../core/types/index.ts';
import type { PaneId } from '../../ui/pane-registry.ts';
import {
  currentPaneLayout,
  type PanePlace,
  panePlace,
  panesInDock,
  resetPaneLayout,
  setPanePlace,
  setPaneTabs,
  toggleAutoHide,
} from './pane-layout.ts';

const WIDE = 380;
const USUAL = 300;

/** Where the first pane floats: below the ribbon, which may be collapsed for now. In pixels. */
const TOP = 190;

/** How far a pane that floats for the first time lies from one that does already, in pixels. */
const STEP = 32;

function floatingPlace({ x, y, w, h }: PanePlace, wide: boolean): PanePlace {
  const aside = panesInDock('float').length * STEP;
  const top = y ?? TOP + aside;
  return {
    dock: 'float',
    x: x ?? Math.max(40, innerWidth - 420 - aside),
    y: top,
    w: w ?? (wide ? WIDE : USUAL),
    h: h ?? Math.min(420, innerHeight - top),
  };
}

/** Moves a pane, which is drawn anew at its other place, and goes there with the focus that was in it. */
function movePane(id: PaneId, changes: Partial<PanePlace>): void {
  const hasFocus = document.activeElement?.closest('.task-pane');
  setPanePlace(id, changes);
  if (hasFocus) setTimeout(() => document.querySelector<HTMLElement>(`[data-testid="pane-${id}"] button`)?.focus());
}

/** What can be done with a pane: where it stands, and how docks show several. */
export function paneMenu(id: PaneId, wide: boolean, close: () => void): MenuItem[] {
  const place = panePlace(id);
  const { tabs } = currentPaneLayout();
  const docks = [
    ['Dock Right', 'right'],
    ['Dock Left', 'left'],
    ['Dock Bottom', 'bottom'],
  ] as const;
  return [
    ...docks.map(([label, dock]) => ({
      label,
      checked: place.dock === dock,
      action: () => movePane(id, { dock }),
    })),
    { label: 'Float', checked: place.dock === 'float', action: () => movePane(id, floatingPlace(place, wide)) },
    { sep: true },
    {
      label: 'AutoHide',
      checked: Boolean(place.hidden),
      disabled: place.dock === 'float',
      action: () => toggleAutoHide(id),
    },
    { label: 'Show Panes as Tabs', checked: tabs, action: () => setPaneTabs(!tabs) },
    { label: 'Reset Pane Positions', action: resetPaneLayout },
    { sep: true },
    { label: 'Close', action: close },
  ];
}
