import { docLoadHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { distrust, guardedFormulas, guardedFormulasOf } from '../../core/store/macros.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** The formulas that the drawing came with, or that were written in it: shapes that are cut and pasted keep them. */
let own = new Set<string>();

docLoadHooks.add(doc => {
  own = new Set(guardedFormulasOf(doc));
  return undefined;
});

const hasSameFormulas = (a: Shape, b: Shape) =>
  a.events === b.events && a.actions === b.actions && a.fx === b.fx && a.user === b.user && a.cells === b.cells;

// A new shape with formulas that nobody wrote here was pasted, or came with a stencil.
recalcHooks.add((_doc, before, _page, changed, base) => {
  for (const id of changed) {
    const shape = base.shapes[id];
    const was = before?.shapes[id];
    if (!shape || (was && hasSameFormulas(was, shape))) continue;
    for (const formula of guardedFormulas(shape)) {
      if (!was && !own.has(formula)) distrust(store);
      own.add(formula);
    }
  }
}, 'first');
