/*
 * Shows the entries of the primary shape as text, one a line, with a number for the marked one.
 * Nothing is stored while typing: both values live in the dialog's state until OK passes them to
 * the `wfItems` command, which cleans and saves them.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { fieldKeyGuard, NumberField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { controlKind, hasItems, isMenu, itemsOf, usualSelected } from './controls.ts';
import '../dialogs.css';

/** Types a tab in the text area, where the key would leave it. */
function typeTab(event: KeyboardEvent): void {
  fieldKeyGuard(event);
  // Shift+Tab and other combinations keep their usual effect, so the keyboard can still leave the
  // text area.
  if (event.key !== 'Tab' || event.shiftKey || event.ctrlKey || event.altKey) return;
  event.preventDefault();
  // Inserting this way fires an input event, so `onInput` brings the tab into `text`.
  document.execCommand('insertText', false, '\t');
}

function noteFor(kind: string | undefined): string {
  if (kind === 'tree') return 'Indent an item with two spaces a level.';
  return isMenu(kind) ? 'Put a Tab before a shortcut key; a line of dashes is a separator.' : 'One item a line.';
}

function ItemsDialog() {
  const control = store.primary;
  const [text, setText] = useState(() => (hasItems(control) ? itemsOf(control).join('\n') : ''));
  // Counts from 1 for the user: a stored -1 shows as 0 and index 2 as 3; OK subtracts the 1 again.
  const [selected, setSelected] = useState((control?.sol?.selected ?? usualSelected(controlKind(control) ?? '')) + 1);
  return (
    <Dialog
      title="Edit Items"
      width={420}
      onOk={() => run('wfItems', { items: text.split('\n'), selected: selected - 1 })}
    >
      <p class="pane-hint">{noteFor(controlKind(control))}</p>
      <textarea
        class="field wf-items"
        aria-label="Items"
        data-testid="wf-items"
        value={text}
        onInput={event => setText(event.currentTarget.value)}
        onKeyDown={typeTab}
      />
      <FormRow label="Selected item:">
        <NumberField
          whole
          value={selected}
          min={0}
          max={200}
          onChange={setSelected}
          suffix="(0 for none)"
          testid="wf-selected"
        />
      </FormRow>
    </Dialog>
  );
}

// The name must match the one that the command and the double-click hook pass to `openDialog`.
registerDialog('wfItems', ItemsDialog);
