import { store } from '../../core/store/store.ts';

/** Ids of masters that the user added to and removed from the quick shapes. */
export interface QuickPrefs {
  add: string[];
  remove: string[];
}

const KEY = 'orvandel.quick';

const ids = (value: unknown): string[] => (Array.isArray(value) ? value.filter(id => typeof id === 'string') : []);

export function quickPrefs(): QuickPrefs {
  try {
    const { add, remove } = JSON.parse(localStorage.getItem(KEY) ?? '{}');
    return { add: ids(add), remove: ids(remove) };
  } catch {
    return { add: [], remove: [] };
  }
}

/** Adds a master to the quick shapes or takes it away. */
export function setQuick(id: string, on: boolean): void {
  const { add, remove } = quickPrefs();
  const others = (list: string[]) => list.filter(other => other !== id);
  const prefs: QuickPrefs = { add: others(add), remove: others(remove) };
  prefs[on ? 'add' : 'remove'].push(id);
  try {
    localStorage.setItem(KEY, JSON.stringify(prefs));
  } catch {
    // Without storage there are no choices to keep.
  }
  store.emit();
}
