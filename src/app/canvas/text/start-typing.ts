import { store } from '../../core/store/store.ts';

/** Opens a shape's text with what the user typed on it. */
export function startTypingInto(id: string, typed: string): void {
  const target = store.textTarget(id);
  store.select([target]);
  store.set('editing', { id: target, initial: typed });
}
