import { deleteShapes } from '../../core/pages/delete.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { rowsById } from '../../data/recordsets/recordset.ts';
import { deleteHooks, run } from '../../ui/commands.ts';
import { isOrgShape } from './positions.ts';
import { hideTeamsAnew } from './subordinates.ts';

/** Whether somebody was linked to a table that doesn't have the person any more. */
function hasLeft({ recordsets }: Doc, { dlink }: Shape): boolean {
  const recordset = dlink && recordsets.find(({ id }) => id === dlink.rs);
  return recordset !== undefined && !rowsById(recordset).has(dlink!.row);
}

// Who has left and is deleted is no longer counted either where a team is hidden: nobody can find the card there.
deleteHooks.push(sel => {
  const { doc, docPage } = store;
  const leavers = new Set(
    sel.flatMap(id => {
      const shape = docPage.shapes[id];
      return isOrgShape(shape) && shape.sol.syncId && hasLeft(doc, shape) ? shape.sol.syncId : [];
    }),
  );
  if (leavers.size === 0) return false;
  const copies = doc.pages
    .filter(({ id }) => id !== docPage.id)
    .map(({ id, shapes }) => ({
      page: id,
      ids: Object.keys(shapes).filter(one => shapes[one]!.hidden && leavers.has(shapes[one]!.sol?.syncId ?? '')),
    }))
    .filter(({ ids }) => ids.length > 0);
  if (copies.length === 0) return false;
  store.asOneStep(() => {
    store.execDoc('Delete', draft => {
      for (const { page: id, ids } of copies) {
        const page = draft.pages.find(one => one.id === id)!;
        deleteShapes(page, ids, { doc: draft });
        hideTeamsAnew(page);
      }
    });
    run('delete');
  });
  return true;
});
