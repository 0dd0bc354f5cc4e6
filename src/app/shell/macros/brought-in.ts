import { renameCells } from '../../core/formula/rename-cells.ts';
import { renameSheets } from '../../core/formula/rename-sheets.ts';
import { docLoadHooks, recalcHooks } from '../../core/registries/hooks.ts';
import {
  actingFormulas,
  actingFormulasOf,
  distrust,
  distrustHooks,
  guardedFormulas,
  type Sheet,
} from '../../core/store/macros.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/**
 * Where a formula that acts comes from. What was written `here`, or had the user's leave already, writes to other shapes
 * without asking; what the drawing `came` with, or was `brought` in later, only with leave.
 */
type Origin = 'here' | 'came' | 'brought';

const origins = new Map<string, Origin>();

/** Copies of shapes name the copies of others, and formulas follow rows that get another name: they are the same formula. */
const keyOf = (formula: string) =>
  renameCells(
    renameSheets(formula, sheet => (/^the(?:page|doc)$/i.test(sheet) ? undefined : 'Sheet.0')),
    cell => (cell.includes('.') ? `${cell.slice(0, cell.indexOf('.'))}.0` : undefined),
  );

const originsOf = (sheet: Sheet) => actingFormulas(sheet).map(formula => origins.get(keyOf(formula)));

const turn = (from: Origin, to: Origin) => {
  for (const [formula, origin] of origins) if (origin === from) origins.set(formula, to);
};

docLoadHooks.add(doc => {
  origins.clear();
  for (const formula of actingFormulasOf(doc)) origins.set(keyOf(formula), 'here');
  return undefined;
});

distrustHooks.add(() => turn('here', 'came'));

/** Something that acts has come into the drawing: it waits for the user's leave, and with it all that would run commands. */
export function askAgain(): void {
  if (store.macrosTrusted) turn('came', 'here');
  distrust(store, { newOnly: true });
}

let byFormula = false;

/** Does an edit in which a formula writes others: those are nobody's own. */
export function writtenByFormula(edit: () => void): void {
  byFormula = true;
  try {
    edit();
  } finally {
    byFormula = false;
  }
}

const hasSameFormulas = (a: Shape, b: Shape) =>
  a.events === b.events && a.actions === b.actions && a.fx === b.fx && a.user === b.user && a.cells === b.cells;

// A new shape with formulas that nobody wrote here was pasted, or came with a stencil; so did what another shape became.
recalcHooks.add(({ before, changed, base }) => {
  for (const id of changed) {
    const shape = base.shapes[id];
    const was = before?.shapes[id];
    if (!shape || (was && hasSameFormulas(was, shape))) continue;
    const isOwn = was !== undefined && was.master === shape.master && !byFormula;
    const unknown = actingFormulas(shape).filter(formula => !origins.has(keyOf(formula)));
    if (!isOwn && guardedFormulas(shape).some(formula => unknown.includes(formula))) askAgain();
    for (const formula of unknown) origins.set(keyOf(formula), isOwn ? 'here' : 'brought');
  }
}, 'first');

/** Whether the formulas of a sheet may write cells of others. */
export const mayWriteOthers = (sheet: Sheet): boolean => {
  if (store.macrosTrusted) return true;
  const found = originsOf(sheet);
  return found.length > 0 && found.every(origin => origin === 'here');
};

/** Whether a sheet acts for the drawing itself, and not for somebody whose shape was brought into it. */
export const isOfDrawing = (sheet: Sheet): boolean => originsOf(sheet).every(origin => origin !== 'brought');
