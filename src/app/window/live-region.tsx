import { useRef } from 'preact/hooks';
import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { spokenKind, spokenName } from '../core/style/spoken-name.ts';

type Selection = Pick<EditorStore, 'doc' | 'docPage' | 'sel'>;

/** What a screen reader says of the selection; of several shapes the last is named when it has just `joined` the others. */
export function selectionText({ doc, docPage, sel }: Selection, joined = false): string {
  const count = `${sel.length} shapes selected`;
  if (sel.length > 1 && !joined) return count;
  const shape = docPage.shapes[sel.at(-1) ?? ''];
  if (!shape) return '';
  const name = spokenName(doc, docPage, shape);
  const kind = spokenKind(doc, docPage, shape);
  // Without a title the description is the name.
  const description = shape.alt?.title ? (shape.alt.desc ?? '').trim().slice(0, 120) : '';
  const parts = new Set([name, description, kind, sel.length > 1 ? count : 'selected']);
  return [...parts].filter(Boolean).join(', ');
}

function hasJoined(sel: readonly string[], before: readonly string[]): boolean {
  const known = new Set(before);
  return sel.length > 1 && !known.has(sel.at(-1)!) && sel.slice(0, -1).every(id => known.has(id));
}

/** Reads the selection aloud. */
export function LiveRegion() {
  const last = useRef({ sel: [] as readonly string[], joined: false });
  const text = useStoreValue(store => {
    const { sel } = store;
    if (last.current.sel !== sel) last.current = { sel, joined: hasJoined(sel, last.current.sel) };
    return selectionText(store, last.current.joined);
  });
  return (
    <div class="sr-only" aria-live="polite" data-testid="live-region">
      {text}
    </div>
  );
}
