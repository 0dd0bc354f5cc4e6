/*
 * Draws the notices that ask something of the user or warn of something. Each bar picks its part
 * of the store, draws nothing while that is empty, and otherwise puts its text and buttons into
 * one common frame. The buttons run commands, call the host or clear the value that keeps the bar
 * open.
 */
import type { ComponentChildren } from 'preact';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { bridge } from '../lib/bridge.ts';
import { run } from '../ui/commands.ts';
import { Icon } from '../ui/icon.tsx';
import { IconButton } from '../ui/icon-button.tsx';
import './message-bars.css';

/**
 * The status role makes this a polite live region, so screen readers can read a notice without the
 * focus moving to it.
 */
function MessageBar({ icon, testid, children }: { icon: string; testid: string; children: ComponentChildren }) {
  return (
    <div class="message-bar" role="status" data-testid={testid}>
      <Icon name={icon} size={16} />
      {children}
    </div>
  );
}

/** Offers to run the macros of a drawing that came from elsewhere. */
export function MacroBar() {
  const open = useStoreValue(store => store.macroBar);
  if (!open) return null;
  return (
    <MessageBar icon="warning" testid="macro-bar">
      <p>
        <b>SECURITY WARNING</b> Macros have been disabled. Run them only if you trust where this drawing came from.
      </p>
      <button
        type="button"
        class="button"
        onClick={() => {
          // Set before the bar is closed, so that whatever reacts to the closing already finds the
          // macros allowed. The cross only closes the bar and leaves this flag as it was.
          store.macrosTrusted = true;
          store.set('macroBar', false);
        }}
      >
        Enable Content
      </button>
      <IconButton icon="x" tip="Close this message" onClick={() => store.set('macroBar', false)} />
    </MessageBar>
  );
}

/** Says that unsaved changes would be lost, or where they are kept, as long as the usual folder for them can't be written. */
export function CopyBar() {
  // Gives null once nothing is unsaved, so saving removes the bar even if the fault remains. A
  // fault with a path means that a copy lies beside the drawing; without one the text warns that
  // the changes are not safe.
  const fault = useStoreValue(({ copyFault, dirty }) => (dirty ? copyFault : null));
  if (!fault) return null;
  return (
    <MessageBar icon="warning" testid="copy-bar">
      <p>
        <b>{fault.path ? 'Save soon.' : 'Your unsaved changes are not safe.'}</b> Orvandel can't keep copies of unsaved
        changes in its own folder: {fault.reason}{' '}
        {fault.path && <span class="detail">For now there is one beside the drawing.</span>}
      </p>
      <button type="button" class="button" onClick={() => run('save')}>
        Save
      </button>
    </MessageBar>
  );
}

/** Tells of a newer version. */
export function UpdateBar() {
  const update = useStoreValue(store => store.update);
  // Changes only the caption of the button: both captions make the same call to the host, which
  // does nothing where there is no bridge.
  const fromStore = useStoreValue(store => store.storeCopy);
  if (!update) return null;
  return (
    <MessageBar icon="download" testid="update-bar">
      <p>
        <b>Orvandel {update.version} is available.</b> {update.notes}
      </p>
      <button type="button" class="button" onClick={() => bridge?.openUpdate().catch(console.error)}>
        {fromStore ? 'Open Microsoft Store' : 'Download'}
      </button>
      <button type="button" class="button" onClick={() => store.set('update', null)}>
        Later
      </button>
    </MessageBar>
  );
}

/** Says above the page that a master is being edited, and ends that. */
export function MasterBar() {
  const name = useStoreValue(({ doc, docPage }) => {
    const { masterEdit } = docPage;
    // A master that isn't found in the document is called by its id, so the bar and its two ways
    // out still show.
    return masterEdit && (doc.masters[masterEdit]?.name ?? masterEdit);
  });
  if (!name) return null;
  return (
    <MessageBar icon="stencil" testid="master-bar">
      <p>
        You're editing the master shape <b>{name}</b>.{' '}
        <span class="detail">Changes apply to every shape made from it when you close the master.</span>
      </p>
      <button type="button" class="button primary" onClick={() => run('closeMaster')}>
        Close and Update
      </button>
      <button type="button" class="button" onClick={() => run('closeMaster', 'discard')}>
        Close Without Saving
      </button>
    </MessageBar>
  );
}
