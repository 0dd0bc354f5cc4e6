import { typingHooks } from '../../core/registries/canvas.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { resumeTextEdit } from './pause.ts';

/** Opens a shape's text with what the user typed on it: in place of the text, or in the one that the user is writing. */
export function startTypingInto(id: string, typed: string): void {
  resumeTextEdit(null, typed);
  if (store.editing || typingHooks.some(hook => hook(id, typed))) return;
  const target = store.textTarget(slots.meantForWords?.() ?? id);
  store.select([target]);
  store.set('editing', { id: target, initial: typed });
}
