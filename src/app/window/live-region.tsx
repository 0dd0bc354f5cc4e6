import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { Doc, Shape } from '../core/types/index.ts';

function nameOf(doc: Doc, shape: Shape): string {
  const master = shape.master && doc.masters[shape.master]?.name;
  return master || shape.name.replace(/\.\d+$/, '') || (shape.kind === 'line' ? 'Connector' : 'Shape');
}

/** What a screen reader says of the selection. */
export function selectionText({ doc, docPage, sel }: Pick<EditorStore, 'doc' | 'docPage' | 'sel'>): string {
  if (sel.length > 1) return `${sel.length} shapes selected`;
  const shape = docPage.shapes[sel[0] ?? ''];
  if (!shape) return '';
  const text = shape.text?.paras.map(para => para.runs.map(run => run.t).join('')).join(' ') ?? '';
  return [nameOf(doc, shape), text.trim().slice(0, 80), (shape.alt?.desc ?? '').trim().slice(0, 120), 'selected']
    .filter(Boolean)
    .join(', ');
}

/** Reads the selection aloud. */
export function LiveRegion() {
  const text = useStoreValue(selectionText);
  return (
    <div class="sr-only" aria-live="polite" data-testid="live-region">
      {text}
    </div>
  );
}
