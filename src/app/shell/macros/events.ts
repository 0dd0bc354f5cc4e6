import { dblClickHooks, dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { runsForDrawing } from '../../ui/commands.ts';
import { runShapeFormula } from './actions.ts';

/** Runs what a shape does by itself when something happens to it; gives whether it does anything. */
function fire(shape: Shape | undefined, event: 'dblClick' | 'drop' | 'xfmod'): boolean {
  const formula = shape?.events?.[event];
  if (!shape || !formula?.trim()) return false;
  runShapeFormula(shape, formula, { byItself: event !== 'dblClick' });
  return true;
}

dblClickHooks.add(shape => fire(shape, 'dblClick'), 'first');

dropHooks.add(id => void fire(store.docPage.shapes[id], 'drop'));

// What the drawing itself asks for is no new event.
store.afterStep.push(label => {
  if (runsForDrawing() || !/^(?:move|size|resize|rotate|nudge|flip)/i.test(label)) return;
  const { docPage, pageId, sel, undoStack } = store;
  const before = undoStack.at(-1)?.doc.pages.find(({ id }) => id === pageId);
  for (const id of sel) if (docPage.shapes[id] !== before?.shapes[id]) fire(docPage.shapes[id], 'xfmod');
});
