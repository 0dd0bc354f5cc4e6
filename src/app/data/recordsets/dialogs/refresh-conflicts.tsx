/*
 * Lists what the last data refresh left unsettled, in a dialog that other code opens by its
 * registered name. The recorded conflicts go through openConflicts together with the current
 * document, and each one left becomes a sentence chosen by its kind. Where a conflict names a
 * shape, its item also offers to select that shape and, while it is linked, to remove the link.
 */
import type { RefreshConflict } from '../../../core/store/state.ts';
import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { shownWords } from '../../../render/shown-words.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { goToShape } from '../../../ui/go-to.ts';
import { openConflicts } from '../open-conflicts.ts';
import './data-dialogs.css';

function removeLink({ shape = '', page }: RefreshConflict): void {
  // The optional chain turns the delete into a no-op when the shape is gone. Only the link is
  // deleted here, not the values that the shape took from its row.
  store.exec('Remove Link', (_, draft) => delete draft.shapes[shape]?.dlink, { pageId: page });
}

/** What a shape says first, and where it is: an identifier alone tells nobody who has left. */
function whichShape({ shape, page }: RefreshConflict): string {
  const on = store.doc.pages.find(({ id }) => id === page);
  const linked = on?.shapes[shape ?? ''];
  // Splitting yields at least one part even for empty text, so the index is sound; an empty first
  // line falls back to the general wording below.
  const line = linked && shownWords(store.doc, on!, linked).split('\n')[0]!.trim();
  // With two pages, a shape reading "Ann" on "Floor 2" gives: "Ann" on the page "Floor 2". A sole
  // page goes unnamed.
  return `${line ? `"${line}"` : 'the shape linked to it'}${on && store.doc.pages.length > 1 ? ` on the page "${on.name}"` : ''}`;
}

/**
 * A kind that no branch tests ends in the last sentence, which says the row is gone, so a new kind
 * needs its own branch before that.
 */
const what = (conflict: RefreshConflict): string => {
  const { kind, key, manager } = conflict;
  if (kind === 'duplicate')
    return `more than one row has the identifier "${key}". Check that each shape shows the right one.`;
  if (kind === 'column') return `the column "${key}" is no longer in the data; linked shapes kept its last values.`;
  if (kind === 'new') return `"${key}" is new in the data and not on the page.`;
  if (kind === 'manager') return `"${key}" has another manager now, who isn't on the page.`;
  if (kind === 'moved') return `"${key}" has another manager now, but not the one in the chart, which stays as it is.`;
  if (kind === 'namesakes')
    return `"${key}" reports to "${manager}", as several people are called. Check that the chart shows the right one.`;
  const row = `the row "${key || '(no identifier)'}"`;
  if (kind === 'differs') return `${row} no longer says what the shape does that was linked to it for that.`;
  return `${row} is no longer in the data; ${whichShape(conflict)} kept its last values.`;
};

function Conflict({ conflict }: { conflict: RefreshConflict }) {
  const { source, shape, page = '' } = conflict;
  // Read from the document, not the conflict, so the remove button disappears once the link does.
  const isLinked = useStoreValue(({ doc }) =>
    Boolean(doc.pages.find(({ id }) => id === page)?.shapes[shape ?? '']?.dlink),
  );
  return (
    <li>
      <b>{source}</b>: {what(conflict)}
      {shape && (
        <div>
          <button type="button" class="text-button" onClick={() => goToShape(page, shape)}>
            Select the shape
          </button>
          {isLinked && (
            <button type="button" class="text-button" onClick={() => removeLink(conflict)}>
              Remove the link
            </button>
          )}
        </div>
      )}
    </li>
  );
}

/** What the last refresh could not match. */
function RefreshConflicts() {
  const doc = useStoreValue(({ doc }) => doc);
  const found = useStoreValue(({ refreshConflicts }) => refreshConflicts);
  const conflicts = openConflicts(doc, found);
  return (
    <Dialog title="Refresh Conflicts" width={520} noOk cancelLabel="Close">
      {conflicts.length === 0 && <p>There are no conflicts from the last refresh.</p>}
      <ul class="conflict-list">
        {conflicts.map(conflict => (
          <Conflict
            key={`${conflict.rs} ${conflict.kind} ${conflict.key} ${conflict.page} ${conflict.shape}`}
            conflict={conflict}
          />
        ))}
      </ul>
    </Dialog>
  );
}

// Runs when the module is loaded, so it must be imported before the dialog is opened by name.
registerDialog('refreshConflicts', RefreshConflicts);
