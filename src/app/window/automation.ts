import { store } from '../core/store/store.ts';
import { C, run } from '../ui/commands.ts';

/** Gives scripted tests the editor's own functions. */
export function offerAutomation(): void {
  Object.assign(window, { __qv: { store, run, C } });
}
