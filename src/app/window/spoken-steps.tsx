import { useRef } from 'preact/hooks';
import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { Doc } from '../core/types/index.ts';

interface History extends Pick<EditorStore, 'committedDoc' | 'savedDoc' | 'undoLabel' | 'redoLabel'> {
  /** What Undo would take back next. */
  step: unknown;
  /** What Redo gives back, the next step last. */
  undone: readonly Doc[];
}

const historyOf = ({ committedDoc, savedDoc, undoLabel, redoLabel, undoStack, redoStack }: EditorStore): History => ({
  committedDoc,
  savedDoc,
  undoLabel,
  redoLabel,
  step: undoStack.at(-1),
  undone: redoStack.map(({ doc }) => doc),
});

/** What was done between two states of the same drawing; nothing when that was something else than a step or saving. */
function deedBetween(before: History, now: History): string {
  const [old, doc] = [before.committedDoc, now.committedDoc];
  if (old.id !== doc.id) return '';
  if (old === doc) return now.savedDoc && now.savedDoc !== before.savedDoc ? 'Saved' : '';
  // A step that goes on, letter by letter, is said once.
  if (now.step === before.step) return '';
  if (now.undone.includes(old)) return `Undone: ${now.redoLabel}`;
  return before.undone.at(-1) === doc ? `Redone: ${now.undoLabel}` : now.undoLabel;
}

/** Says aloud what was just done to the drawing, be it the same as before. */
export function SpokenSteps() {
  const last = useRef<{ history?: History; deed: string; count: number }>({ deed: '', count: 0 });
  const count = useStoreValue(store => {
    const { current } = last;
    const history = historyOf(store);
    const deed = current.history && !store.editing ? deedBetween(current.history, history) : '';
    current.history = history;
    if (deed) Object.assign(current, { deed, count: current.count + 1 });
    return current.count;
  });
  return (
    <div class="sr-only" aria-live="polite" data-testid="spoken-steps">
      {count > 0 && <span key={count}>{last.current.deed}</span>}
    </div>
  );
}
