import { store } from '../../core/store/store.ts';
import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { textsOf } from '../../lib/untrusted.ts';

/** Ids of masters that the user added to and removed from the quick shapes. */
export interface QuickPrefs {
  add: string[];
  remove: string[];
}

const KEY = 'orvandel.quick';

export function quickPrefs(): QuickPrefs {
  const { add, remove } = (readChoice(KEY) ?? {}) as Record<string, unknown>;
  return { add: textsOf(add), remove: textsOf(remove) };
}

/** Adds a master to the quick shapes or takes it away. */
export function setQuick(id: string, on: boolean): void {
  const { add, remove } = quickPrefs();
  const others = (list: string[]) => list.filter(other => other !== id);
  const prefs: QuickPrefs = { add: others(add), remove: others(remove) };
  prefs[on ? 'add' : 'remove'].push(id);
  keepChoice(KEY, prefs);
  store.emit();
}
