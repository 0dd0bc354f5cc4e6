import { builtinMaster, stencilById } from '../core/catalogue/catalogue.ts';
import { store } from '../core/store/store.ts';
import type { Master } from '../core/types/index.ts';
import { masterById } from './master-by-id.ts';
import { quickPrefs } from './user-stencils/quick-shapes.ts';
import { userStencil, userStencils } from './user-stencils/user-stencil.ts';

/** How many masters of each open stencil are quick shapes. */
const QUICK_PER_STENCIL = 6;

/**
 * The masters that the Shapes window lists for a stencil: "quick" are the quick shapes, "document" the masters of the
 * drawing, an id that begins with "user:" is one of My Shapes, any other a built-in stencil.
 */
export function stencilMasters(id: string): readonly Master[] {
  if (id === 'quick') return quickShapes();
  if (id === 'document') return Object.values(store.doc.masters);
  return (id.startsWith('user:') ? userStencil(id) : stencilById(id))?.masters ?? [];
}

function quickShapes(): Master[] {
  const { add, remove } = quickPrefs();
  const masters = store.stencils
    .filter(id => id !== 'quick')
    .flatMap(id =>
      stencilMasters(id)
        .filter(master => master.kind !== 'line')
        .slice(0, QUICK_PER_STENCIL),
    )
    .filter(master => !remove.includes(master.id));
  const users = userStencils().flatMap(stencil => stencil.masters);
  const added = add.flatMap(
    id => builtinMaster(id) ?? store.doc.masters[id] ?? users.find(master => master.id === id) ?? [],
  );
  const distinct = new Map<string, Master>();
  for (const master of [...masters, ...added]) if (!distinct.has(master.id)) distinct.set(master.id, master);
  return [...distinct.values()];
}

/** A master as the open stencils show it: the drawing may have an earlier state of one of the user's own. */
export const shownMaster = (id: string): Master | undefined =>
  store.stencils.flatMap(stencil => userStencil(stencil)?.masters ?? []).find(master => master.id === id) ??
  masterById(store.doc, id);

export function stencilName(id: string): string {
  if (id === 'quick') return 'Quick Shapes';
  if (id === 'document') return 'Document Stencil';
  if (id.startsWith('user:')) return userStencil(id)?.name ?? 'My Shapes';
  return stencilById(id)?.name ?? id;
}

/** Opens a stencil in the Shapes window and shows it there. */
export function openStencil(id: string): void {
  if (!store.stencils.includes(id)) store.set('stencils', [...store.stencils, id]);
  store.set('activeStencil', id);
  // In place of what is searched for there.
  store.set('shapeSearch', '');
  store.set('panes', { ...store.panes, shapes: true, shapesMin: false });
}
