import { store } from '../../core/store/store.ts';

/** Takes a stencil off the list; the first that remains follows an active one. */
export function closeStencil(id: string): void {
  const stencils = store.stencils.filter(other => other !== id);
  if (store.activeStencil === id) store.set('activeStencil', stencils[0] ?? 'quick');
  store.set('stencils', stencils);
}

/** Swaps a stencil with the one above or below it. */
export function moveStencil(id: string, step: -1 | 1): void {
  const stencils = [...store.stencils];
  const at = stencils.indexOf(id);
  const other = stencils[at + step];
  if (at < 0 || other === undefined) return;
  stencils[at + step] = id;
  stencils[at] = other;
  store.set('stencils', stencils);
}
