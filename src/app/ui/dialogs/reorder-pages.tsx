/*
 * Lets the user arrange the foreground pages as a local list of ids and applies the result in one
 * `execDoc` step on OK. Until then a move changes only the dialog's state, not the document. The
 * ids are matched to the draft's pages when the order is applied.
 */
import { useState } from 'preact/hooks';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { Checkbox } from '../form-controls.tsx';
import { ListBox } from '../list-box.tsx';

/** Puts the foreground pages of a draft document into a new order; all others follow them. */
function reorderPages(doc: Doc, order: readonly string[], rename: boolean): void {
  const places = new Map(doc.pages.map((page, index) => [page.id, index]));
  // Ids without a page in the draft are dropped. Pages that the order doesn't name keep their
  // relative order behind it.
  const known = order.filter(id => places.has(id));
  const rest = doc.pages.filter(page => !known.includes(page.id)).map(page => page.id);
  const next = [...known, ...rest].map(id => doc.pages[places.get(id)!]!);
  // Assigned only when a page changes its index, so that an unchanged order leaves the draft's
  // array alone.
  if (next.some((page, index) => places.get(page.id) !== index)) doc.pages = next;
  if (!rename) return;
  for (const [index, page] of next.filter(isForeground).entries()) {
    const name = `Page-${index + 1}`;
    // Names of another form stay but still count: "Page-2", "Plan", "Page-1" become "Page-1",
    // "Plan", "Page-3".
    if (/^Page-\d+$/.test(page.name) && page.name !== name) page.name = name;
  }
}

function ReorderPages() {
  const [order, setOrder] = useState(() => store.doc.pages.filter(isForeground).map(page => page.id));
  const [selected, setSelected] = useState(store.docPage.id);
  const [rename, setRename] = useState(false);
  const at = order.indexOf(selected);

  const move = (step: number) => {
    const to = at + step;
    // `at` is -1 when the selected page isn't listed, as with a background page that is current;
    // nothing moves then.
    if (at < 0 || to < 0 || to >= order.length) return;
    const next = [...order];
    [next[at], next[to]] = [next[to]!, next[at]!];
    setOrder(next);
  };
  const nameOf = (id: string) => store.doc.pages.find(page => page.id === id)?.name ?? '';
  const ok = () => void store.execDoc('Reorder Pages', doc => reorderPages(doc, order, rename));
  return (
    <Dialog title="Reorder Pages" width={380} onOk={ok}>
      <div class="list-and-buttons">
        <ListBox
          value={selected}
          onChange={setSelected}
          options={order.map(id => [id, nameOf(id)])}
          height={190}
          label="Pages"
          autofocus
        />
        <div class="button-column">
          <button type="button" class="button" disabled={at <= 0} onClick={() => move(-1)}>
            Move Up
          </button>
          <button type="button" class="button" disabled={at === order.length - 1} onClick={() => move(1)}>
            Move Down
          </button>
        </div>
      </div>
      <Checkbox label="Update page names" checked={rename} onChange={setRename} />
    </Dialog>
  );
}

registerDialog('reorderPages', ReorderPages);
