import { useState } from 'preact/hooks';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { TextField } from '../fields.tsx';
import { FormRow } from '../form-controls.tsx';

export interface PromptProps {
  title?: string;
  label?: string;
  value?: string;
  multiline?: boolean;
  /** Why a text can't be taken, if so. */
  problemOf?: (text: string) => string | undefined;
  /** Gets the text; exactly false keeps the dialog open. */
  onOk?: (text: string) => unknown;
}

/** Asks for a text. */
function Prompt({ title = 'Orvandel', label, value = '', multiline, problemOf, onOk }: PromptProps) {
  const [text, setText] = useState(value);
  return (
    <Dialog title={title} width={400} onOk={() => onOk?.(text)}>
      <FormRow label={label} wide={multiline}>
        <TextField
          value={text}
          onChange={setText}
          width="100%"
          multiline={multiline}
          autofocus
          testid="prompt-input"
          problem={problemOf?.(text)}
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('prompt', Prompt);
