import type { ComponentType } from 'preact';
import { slots } from '../core/slots.ts';
import type { Panes } from '../core/store/state.ts';

/** The panes that can be docked; the Shapes window has a place of its own. */
export type PaneId = Exclude<keyof Panes, 'shapes' | 'shapesMin'>;

export interface PaneDef {
  id: PaneId;
  /** Short title, shown on dock tabs. */
  title: string;
  icon?: string;
  /** Draws the pane with its frame; it reads its own value from `store.panes`. */
  view: ComponentType;
}

/** The order in which open panes are stacked, offered as tabs and listed. */
export const PANE_ORDER: readonly PaneId[] = [
  'format',
  'sizePos',
  'shapeData',
  'dgFields',
  'panZoom',
  'explorer',
  'layers',
  'comments',
  'issues',
  'outline',
  'snippets',
  'navigation',
  'shapeSheet',
  'externalData',
  'help',
];

/** Task panes by pane id. */
export const PANES: Partial<Record<PaneId, PaneDef>> = {};

/** Whether there is such a pane to open. */
export const hasPane = (id: keyof Panes): boolean => id === 'shapes' || id === 'shapesMin' || Object.hasOwn(PANES, id);

slots.hasPane = hasPane;

/** A later pane of the same id replaces the earlier one. */
export function registerPane(pane: PaneDef): void {
  PANES[pane.id] = pane;
}
