import { dblClickHooks, dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { runHooks, runsForDrawing } from '../../ui/commands.ts';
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

function moved(ids: readonly string[]): void {
  for (const id of ids) fire(store.docPage.shapes[id], 'xfmod');
}

store.afterCommit.push((label, sel) => {
  if (/^(?:move|size|resize|rotate|nudge|flip)/i.test(label)) moved(sel);
});

const TURNS = new Set(['rotateLeft', 'rotateRight', 'flipH', 'flipV']);

// Keys and buttons move shapes without a drag. What the drawing itself asks for is no new event.
runHooks.push(id => {
  if (runsForDrawing()) return;
  const before = store.doc;
  if (id === 'moveShapes' && store.undoLabel === 'Nudge') moved([...store.sel]);
  else if (TURNS.has(id)) queueMicrotask(() => store.doc !== before && moved([...store.sel]));
});
