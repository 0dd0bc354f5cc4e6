import { useRef } from 'preact/hooks';
import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { spokenComment, spokenKind, spokenName } from '../core/style/spoken-name.ts';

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
  const said = docPage.comments.filter(comment => comment.shape === shape.id).map(spokenComment);
  const parts = new Set([name, description, kind, sel.length > 1 ? count : 'selected', ...said]);
  return [...parts].filter(Boolean).join(', ');
}

function hasJoined(sel: readonly string[], before: readonly string[]): boolean {
  const known = new Set(before);
  return sel.length > 1 && !known.has(sel.at(-1)!) && sel.slice(0, -1).every(id => known.has(id));
}

/** Reads the selection aloud, also when the next shape is called as the last one. */
export function LiveRegion() {
  const last = useRef({ sel: [] as readonly string[], joined: false, count: 0, text: '' });
  const { current } = last;
  useStoreValue(store => {
    const { sel } = store;
    if (current.sel !== sel) {
      if (current.sel.join() !== sel.join()) current.count++;
      current.joined = hasJoined(sel, current.sel);
      current.sel = sel;
    }
    current.text = selectionText(store, current.joined);
    return `${current.count} ${current.text}`;
  });
  return (
    <div class="sr-only" aria-live="polite" data-testid="live-region">
      {current.text && <span key={current.count}>{current.text}</span>}
    </div>
  );
}
