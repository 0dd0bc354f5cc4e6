/*
 * Lets the user pick the form in which to paste, then runs the `pasteSpecial` command with that
 * form and the place it was given. OK and a double click both go through `paste`, but close the
 * dialog at different moments.
 */
import { useContext, useState } from 'preact/hooks';
import type { Point } from '../../core/types/index.ts';
import { run } from '../commands.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { closeDialog, ThisDialog } from '../dialog-stack.ts';
import { ListBox } from '../list-box.tsx';

export interface PasteSpecialProps {
  /** The forms in which the clipboard can be pasted: id and caption. */
  opts: [form: string, caption: string][];
  at?: Point;
}

function PasteSpecial({ opts = [], at }: PasteSpecialProps) {
  const dialog = useContext(ThisDialog);
  // Undefined when there are no forms; `paste` then runs no command, and OK merely closes the
  // dialog.
  const [form, setForm] = useState(opts[0]?.[0]);
  const paste = (how = form) => (how === undefined ? undefined : run('pasteSpecial', { how, at }));
  // The command's result reaches Dialog, so false or a failure keeps this open.
  return (
    <Dialog title="Paste Special" width={380} testid="dlg-paste-special" onOk={() => paste()}>
      {opts.length ? (
        <>
          <p>Paste the clipboard contents as:</p>
          <ListBox
            value={form}
            onChange={setForm}
            options={opts}
            label="Form"
            autofocus
            onPick={how => {
              // Closes before the command runs, unlike OK, so its result can't hold the dialog
              // open. The picked form is passed along because `form` is still the value of the
              // last render.
              closeDialog(dialog);
              paste(how);
            }}
          />
        </>
      ) : (
        <p>The clipboard is empty.</p>
      )}
    </Dialog>
  );
}

registerDialog('pasteSpecial', PasteSpecial);
