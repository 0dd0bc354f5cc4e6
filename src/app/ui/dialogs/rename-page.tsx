/*
 * Holds the typed page name in local state and hands it to the `renamePage` command on OK. On each
 * render `pageNameProblem` checks that name against the document, and the text field carries the
 * answer.
 */
import { useState } from 'preact/hooks';
import { pageNameProblem } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { run } from '../commands.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { TextField } from '../fields.tsx';
import { FormRow } from '../form-controls.tsx';

/** Renames a page, the current one when no id is given. */
function RenamePage({ id = store.docPage.id }: { id?: string }) {
  // Read once, when the dialog mounts; an id that matches no page starts with an empty name.
  const [name, setName] = useState(() => store.doc.pages.find(page => page.id === id)?.name ?? '');
  return (
    <Dialog title="Rename Page" width={360} onOk={() => run('renamePage', { id, name })}>
      <FormRow label="Name">
        <TextField
          value={name}
          problem={pageNameProblem(store.doc, id, name)}
          onChange={setName}
          width="100%"
          autofocus
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('renamePage', RenamePage);
