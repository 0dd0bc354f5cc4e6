import { duplicateHooks } from '../../../core/registries/hooks.ts';
import { store } from '../../../core/store/store.ts';
import { allReports, directReports, isOrgShape, managerOf } from '../positions.ts';
import { connectReport } from '../reporting.ts';
import { layoutOrgPage } from './layout.ts';
import { siblings } from './sibling-order.ts';

// The copy of somebody is a colleague beside, as the arrow at the side of the card gives one; a copied team stays one.
duplicateHooks.add((originals, copies) => {
  const now = store.docPage;
  const pairs = originals.flatMap((original, at) => {
    const copy = copies[at]!;
    const isCopied = isOrgShape(now.shapes[copy]) && now.shapes[copy].parent === undefined;
    return isCopied && managerOf(now, copy) === undefined ? [{ original, copy }] : [];
  });
  if (pairs.length === 0) return;
  const all = copies.filter(id => isOrgShape(now.shapes[id]));
  const joining = pairs.flatMap(({ original, copy }) => {
    // Who leads all gets a report; a copy of the whole chart is a chart of its own.
    const manager = managerOf(now, original) ?? (allReports(now, copy).length > 0 ? undefined : original);
    return manager === undefined ? [] : [{ original, copy, manager }];
  });
  const [first] = joining;
  store.exec(
    'Duplicate',
    (doc, page) => {
      for (const { copy, manager } of joining) connectReport(doc, page, manager, copy);
      // The card of one row stands for one person.
      for (const id of all) if (now.shapes[id]!.dlink) delete page.shapes[id]!.dlink;
      const isBeside = first !== undefined && first.manager !== first.original;
      const ids = isBeside
        ? siblings(now, first.original).flatMap(id => [
            id,
            ...joining.flatMap(({ original, copy }) => (original === id ? copy : [])),
          ])
        : directReports(now, first?.manager ?? '');
      layoutOrgPage(doc, page, { fresh: all, ...(first && { order: { manager: first.manager, ids } }) });
      return [...copies];
    },
    { arranges: true },
  );
});
