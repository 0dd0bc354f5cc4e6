/*
 * Carries out the target found for a key: names in the table below are called here, and any other
 * goes to `run` as a command id.
 */
import { store } from '../../core/store/store.ts';
import { closeWindow } from '../../files/commands/close.ts';
import { newDrawing } from '../../files/commands/new-drawing.ts';
import { openDialog } from '../../files/commands/open.ts';
import { save, saveAs } from '../../files/commands/save.ts';
import { reasonOf } from '../../lib/reason.ts';
import { run } from '../../ui/commands.ts';
import type { Special } from './shortcuts.ts';

const ACTIONS: Readonly<Record<Special, () => unknown>> = {
  '#new': () => newDrawing(store.doc.template),
  '#open': openDialog,
  '#save': save,
  '#saveas': () => saveAs(),
  '#print': () => store.set('backstage', 'print'),
  '#close': closeWindow,
  '#dblUnderline': () => run('underline'),
  '#lineFormat': () => run('formatShape', 'line'),
  '#ribbon': () => store.set('ribbonCollapsed', !store.ribbonCollapsed),
};

/** Does what a key stands for: a command, or one of the few actions that are none. */
export function runTarget(target: string): void {
  if (!Object.hasOwn(ACTIONS, target)) {
    run(target);
    return;
  }
  // Some actions give a promise, others a plain value; wrapping both lets one `catch` log a
  // rejection and show it as a toast. Nothing waits for the outcome, so the key handler goes on
  // while a save, say, is still running.
  Promise.resolve(ACTIONS[target as Special]()).catch((error: unknown) => {
    console.error(error);
    store.showToast(reasonOf(error), 'error');
  });
}
