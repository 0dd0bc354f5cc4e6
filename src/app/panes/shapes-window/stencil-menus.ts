/*
 * Builds the menus of the stencil list as plain data: one to open stencils, one for a row and one
 * for the space below the masters. Entries either run an action here, mostly through the open list
 * and the store, or name a command with the stencil id as its argument. Check marks are worked out
 * when a menu is built, so a menu has to be built anew each time it opens.
 */
import { allStencils, CATEGORIES } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { openStencil, stencilMasters, stencilName } from '../../library/open-stencils.ts';
import { userStencils } from '../../library/user-stencils/user-stencil.ts';
import { closeStencil, moveStencil } from './open-list.ts';
import { viewMenu } from './views.ts';

const SEPARATOR: MenuItem = { sep: true };

/**
 * The prefix of the id alone tells a user's stencil from others; "quick" and "document" do not
 * have it.
 */
const isUserStencil = (id: string) => id.startsWith('user:');

/** Every stencil there is, by category, and what makes or opens others. */
export function moreShapesMenu(): MenuItem[] {
  const own = userStencils().map(({ id, name }) => ({ label: name, action: () => openStencil(id) }));
  const stencils = allStencils().filter(({ hidden }) => !hidden);
  const categories = CATEGORIES.flatMap(category => {
    const members = stencils.filter(stencil => stencil.category === category);
    // flatMap drops the empty array, so a category without a visible stencil gets no entry with an
    // empty submenu.
    if (!members.length) return [];
    const sub = members.map(({ id, name }) => {
      // The mark and the action share this one value, so a checked entry closes its stencil and an
      // unchecked one opens it.
      const isOpen = store.stencils.includes(id);
      return { label: name, checked: isOpen, action: () => (isOpen ? closeStencil(id) : openStencil(id)) };
    });
    return { label: category, sub };
  });
  return [
    { label: 'My Shapes', icon: 'star', sub: own.length ? own : [{ label: 'No stencils yet', disabled: true }] },
    SEPARATOR,
    ...categories,
    SEPARATOR,
    { label: 'Open Stencil...', cmd: 'openStencilFile' },
    { label: 'New Stencil', cmd: 'newStencil' },
    { label: 'Show Document Stencil', action: () => openStencil('document') },
  ];
}

function showProperties(id: string): void {
  // Only exactly one is singular: 0 gives "0 master shapes", 1 gives "1 master shape".
  const { length } = stencilMasters(id);
  store.showToast(`${stencilName(id)}: ${length} master shape${length === 1 ? '' : 's'}.`);
}

/** What can be done with an open stencil. */
export function stencilMenu(id: string): MenuItem[] {
  // Moving needs no check for the ends here, because moveStencil leaves the list alone when there
  // is no neighbour.
  return [
    { label: 'Close', action: () => closeStencil(id) },
    { label: 'Move Up', action: () => moveStencil(id, -1) },
    { label: 'Move Down', action: () => moveStencil(id, 1) },
    ...(isUserStencil(id)
      ? [
          { label: 'Edit Stencil', cmd: 'editStencil', arg: id, checked: store.editStencils.includes(id) },
          { label: 'Save', cmd: 'saveStencil', arg: id },
          { label: 'Save Stencil As...', cmd: 'saveStencilAs', arg: id },
        ]
      : []),
    SEPARATOR,
    viewMenu(id),
    { label: 'Properties', action: () => showProperties(id) },
  ];
}

/** What the empty space below the masters offers. */
export function stencilSpaceMenu(id: string): MenuItem[] {
  // For "document" this gives the view, a new master and saving; for a user's stencil the view and
  // saving; for others the view alone, without a separator left at the end.
  return [
    viewMenu(id),
    ...(id === 'document' ? [SEPARATOR, { cmd: 'newMaster' }] : []),
    ...(id === 'document' || isUserStencil(id)
      ? [SEPARATOR, { label: 'Save Stencil As...', cmd: 'saveStencilAs', arg: id }]
      : []),
  ];
}
