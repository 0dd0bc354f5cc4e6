/*
 * Keeps the way each stencil lists its masters, by stencil id in the store, and offers the choice
 * as a submenu.
 */
import { store } from '../../core/store/store.ts';
import type { MenuItem } from '../../core/types/index.ts';

/** How a stencil lists its masters. */
const STENCIL_VIEW_MODES = {
  both: 'Icons and Names',
  under: 'Names Under Icons',
  icons: 'Icons Only',
  names: 'Names Only',
  details: 'Icons and Details',
} as const;

export type StencilView = keyof typeof STENCIL_VIEW_MODES;

export function stencilView(id: string): StencilView {
  // A stored view that is not among the modes counts as "both"; hasOwn keeps inherited names such
  // as "toString" from passing.
  const view = store.stencilViews[id];
  return view && Object.hasOwn(STENCIL_VIEW_MODES, view) ? (view as StencilView) : 'both';
}

/** "View" with a choice of views for one stencil. */
export const viewMenu = (id: string): MenuItem => ({
  label: 'View',
  sub: Object.entries(STENCIL_VIEW_MODES).map(([view, label]) => ({
    label,
    checked: view === stencilView(id),
    // Copies the record, so the views of other stencils stay as they are.
    action: () => store.set('stencilViews', { ...store.stencilViews, [id]: view }),
  })),
});
