import { store } from '../../core/store/store.ts';

/** Keeps what is typed between the first key and the moment when the editor shows. */
export function typeAhead(event: KeyboardEvent): boolean {
  const { editing } = store;
  if (editing?.initial === undefined) return false;
  if (event.key === 'Backspace') store.editing = { ...editing, initial: editing.initial.slice(0, -1) };
  else if (event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey) {
    store.editing = { ...editing, initial: editing.initial + event.key };
  }
  return true;
}
