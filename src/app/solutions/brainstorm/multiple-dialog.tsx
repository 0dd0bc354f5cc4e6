/*
 * Registers the dialog `bsMultiple`, which keeps the typed text in its own state and hands it
 * unsplit to the command `bsMultipleSubtopics` on OK.
 */
import { useState } from 'preact/hooks';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';

function MultipleSubtopicsDialog() {
  const [text, setText] = useState('');
  return (
    <Dialog title="Add Multiple Subtopics" width={420} onOk={() => run('bsMultipleSubtopics', text)}>
      <p class="pane-hint">Type each subtopic on its own line.</p>
      <textarea
        rows={10}
        aria-label="Subtopics"
        style={{ width: '100%' }}
        value={text}
        onInput={event => setText(event.currentTarget.value)}
        onKeyDown={event => {
          // Enter must only begin a new line here, so handlers further up don't get it; Escape and
          // Tab still reach them.
          if (event.key !== 'Escape' && event.key !== 'Tab') event.stopPropagation();
        }}
      />
    </Dialog>
  );
}

registerDialog('bsMultiple', MultipleSubtopicsDialog);
