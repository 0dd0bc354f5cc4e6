import { store } from '../../core/store/store.ts';
import type { Macro } from '../../core/types/index.ts';
import { C, runForDrawing } from '../../ui/commands.ts';
import { MadeShapes } from './made-shapes.ts';

/** Macros may call macros this deep. */
const MAX_DEPTH = 8;

let depth = 0;

/** Whether the drawing's macros may run; tells the user when they may not. */
export function macrosAllowed(): boolean {
  if (store.macrosTrusted) return true;
  if (store.settings.macroSecurity === 'disable') {
    store.showToast('Macros are turned off in File > Options > Trust Center.', 'error');
  } else {
    store.macroBar = true;
    store.showToast(
      'Macros in this drawing are disabled. Choose Enable Content in the message bar to run them.',
      'error',
    );
  }
  return false;
}

/** How the drawing was, for one Undo that takes back all that was done since. */
function undoPoint(): () => void {
  const { doc, pageId, sel, undoStack } = store;
  const newest = undoStack.at(-1);
  return () => {
    if (store.doc === doc) return;
    // A long macro pushes out what was before it.
    const from = newest ? store.undoStack.lastIndexOf(newest) + 1 : 0;
    store.undoStack.splice(from, Number.POSITIVE_INFINITY, { doc, label: 'Run Macro', pageId, sel });
    store.emit();
  };
}

const nextTurn = () => new Promise(done => setTimeout(done));

/** Runs the steps one after the other; false when the macro was refused or stopped. */
export async function playMacro(macro: Macro): Promise<boolean> {
  if (!macrosAllowed()) return false;
  if (depth > MAX_DEPTH) {
    store.showToast('Macros are calling each other too deeply.', 'error');
    return false;
  }
  const callsItself = (cmd: string, arg: unknown) =>
    cmd === 'runMacro' && String(arg).toLowerCase() === macro.name.toLowerCase();
  const made = new MadeShapes();
  const asOneStep = depth === 0 ? undoPoint() : undefined;
  depth++;
  try {
    for (const [i, { cmd, arg }] of macro.steps.entries()) {
      if (callsItself(cmd, arg)) continue;
      if (!Object.hasOwn(C, cmd)) {
        store.showToast(`Macro ${macro.name} stopped at step ${i + 1}: there is no command ${cmd}.`, 'error');
        return false;
      }
      const selected = cmd === 'selectShapes' && Array.isArray(arg) ? arg.map(id => made.idOf(id)) : undefined;
      await runForDrawing(cmd, selected ?? made.withIds(arg));
      if (selected?.length && store.sel.length === 0) {
        store.showToast(`Step ${i + 1} of macro ${macro.name} selects shapes that are not on this page.`, 'error');
      }
      await nextTurn();
      made.note();
    }
    return true;
  } finally {
    depth--;
    asOneStep?.();
  }
}
