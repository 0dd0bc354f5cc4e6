/*
 * Notes which other pages hold copies of the selected cards, then looks again in a microtask and
 * names in a toast those that show none of them any more.
 */
import { store } from '../../../core/store/store.ts';
import { listed } from '../../../lib/listed.ts';
import { deleteHooks } from '../../../ui/commands.ts';
import { copiesOn } from './moving-people.ts';

// Who is deleted is so on all pages: the user sees only one of them.
deleteHooks.push(sel => {
  const { doc, docPage } = store;
  // Shapes without a `syncId` drop out here.
  const copied = new Set(sel.flatMap(id => docPage.shapes[id]?.sol?.syncId ?? []));
  if (copied.size === 0) return false;
  const others = doc.pages.filter(
    page => page !== docPage && copiesOn(page).some(id => copied.has(page.shapes[id]!.sol!.syncId!)),
  );
  // Runs once the current synchronous code has ended, so `store.doc` is read anew; `doc` above is
  // the state from before.
  queueMicrotask(() => {
    const isGone = (pageId: string) => {
      const page = store.doc.pages.find(({ id }) => id === pageId);
      // A page that is gone itself, or still has one of the copies, isn't named.
      return page !== undefined && !copiesOn(page).some(id => copied.has(page.shapes[id]!.sol!.syncId!));
    };
    const names = others.filter(({ id }) => isGone(id)).map(({ name }) => `"${name}"`);
    if (names.length > 0)
      store.showToast(`Also deleted on the ${names.length > 1 ? 'pages' : 'page'} ${listed(names)}.`);
  });
  return false;
});
