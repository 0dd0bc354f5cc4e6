import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { PANE_ORDER, type PaneId } from '../../ui/pane-registry.ts';

/** A side of the page at which panes stand. */
export type DockSide = 'left' | 'right' | 'bottom';

export interface PanePlace {
  dock: DockSide | 'float';
  /** Set to AutoHide: only its tab shows. */
  hidden?: boolean;
  /** Window pixels of the floating pane; kept while it is docked. */
  x?: number;
  y?: number;
  w?: number;
  h?: number;
}

export interface PaneLayout {
  places: Partial<Record<PaneId, PanePlace>>;
  /** Pixels: the width of a side dock, the height of the bottom one. */
  size: Record<DockSide, number>;
  /** The pane in front where a dock shows tabs. */
  active: Partial<Record<DockSide, PaneId>>;
  /** Whether docks show several panes as tabs and not side by side. */
  tabs: boolean;
}

export const DEFAULT_PANE_LAYOUT: Readonly<PaneLayout> = {
  places: {},
  size: { right: 300, left: 280, bottom: 220 },
  active: {},
  tabs: true,
};

const KEY = 'orvandel.panes';

let layout: PaneLayout | undefined;

/** The layout that a kept value gives, as far as it is one. */
export function layoutFrom(kept: unknown): PaneLayout {
  const layout = structuredClone(DEFAULT_PANE_LAYOUT) as PaneLayout;
  if (!isRecord(kept)) return layout;
  const { places, size, active, tabs } = kept;
  if (isRecord(places)) layout.places = places;
  if (isRecord(size)) Object.assign(layout.size, size);
  if (isRecord(active)) layout.active = active;
  if (tabs === false) layout.tabs = false;
  return layout;
}

/** Where the panes of this window stand; read from the last window's choices on first use. */
export function currentPaneLayout(): PaneLayout {
  layout ??= layoutFrom(readChoice(KEY));
  return layout;
}

/** Takes a layout and keeps it for the next window. */
function setLayout(next: PaneLayout): void {
  layout = next;
  keepChoice(KEY, next);
  store.emit();
}

const USUAL_PLACE: PanePlace = { dock: 'right' };
const DOCKS = ['left', 'right', 'bottom', 'float'];

export function panePlace(id: PaneId): PanePlace {
  const place = currentPaneLayout().places[id];
  return place && DOCKS.includes(place.dock) ? place : USUAL_PLACE;
}

/** Moves a pane or sets it to AutoHide. A pane that is docked comes to the front there. */
export function setPanePlace(id: PaneId, changes: Partial<PanePlace>): void {
  if ('hidden' in changes) peeked = null;
  const { places, active, ...rest } = currentPaneLayout();
  const { dock } = changes;
  setLayout({
    ...rest,
    places: { ...places, [id]: { ...panePlace(id), ...changes } },
    active: dock && dock !== 'float' ? { ...active, [dock]: id } : active,
  });
}

export function setDockSize(side: DockSide, pixels: number): void {
  const now = currentPaneLayout();
  setLayout({ ...now, size: { ...now.size, [side]: Math.round(pixels) } });
}

export function setActivePane(side: DockSide, id: PaneId): void {
  const now = currentPaneLayout();
  setLayout({ ...now, active: { ...now.active, [side]: id } });
}

export const setPaneTabs = (tabs: boolean): void => setLayout({ ...currentPaneLayout(), tabs });

export const toggleAutoHide = (id: PaneId): void => setPanePlace(id, { hidden: !panePlace(id).hidden });

/** Puts every pane back to the right of the page. */
export const resetPaneLayout = (): void => setLayout(structuredClone(DEFAULT_PANE_LAYOUT));

/** The open panes of a place in their fixed order. */
export const panesInDock = (side: DockSide | 'float'): PaneId[] =>
  PANE_ORDER.filter(id => store.panes[id] && panePlace(id).dock === side);

/** The pane in front among those that show at a side. */
export function activePaneOf(side: DockSide, visible: readonly PaneId[]): PaneId | undefined {
  const active = currentPaneLayout().active[side];
  return active && visible.includes(active) ? active : visible.at(-1);
}

let peeked: PaneId | null = null;

/** The pane set to AutoHide that shows for now. */
export const peekedPane = (): PaneId | null => peeked;

export function peekAt(id: PaneId | null): void {
  if (id === peeked) return;
  peeked = id;
  store.emit();
}

let floating: readonly PaneId[] = [];

/** The floating panes that were used, the last of them in front. */
export const floatingOrder = () => floating;

export function bringForward(id: PaneId): void {
  if (id === floating.at(-1)) return;
  floating = [...floating.filter(other => other !== id), id];
  store.emit();
}

/** A pane that is asked for shows, whatever was in its place. */
slots.bringPane = asked => {
  const id = PANE_ORDER.find(pane => pane === asked);
  if (!id) return;
  const { dock, hidden } = panePlace(id);
  if (dock === 'float') return bringForward(id);
  if (hidden) peeked = id;
  const now = currentPaneLayout();
  layout = { ...now, active: { ...now.active, [dock]: id } };
};
