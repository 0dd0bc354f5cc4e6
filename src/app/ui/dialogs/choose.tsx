/*
 * Offers a list of options and hands the value of the chosen one to the caller's `onOk`. What that
 * returns goes on to Dialog, which decides by it whether to close.
 */
import { useState } from 'preact/hooks';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { FormRow, Select } from '../form-controls.tsx';

export interface ChooseProps {
  title?: string;
  label?: string;
  options: { value: string | number; label: string }[];
  value?: string | number;
  /** Gets the chosen value; exactly false keeps the dialog open. */
  onOk?: (value: string | number) => unknown;
}

/** Asks for one of several things. */
function Choose({ title = 'Choose', label, options = [], value, onOk }: ChooseProps) {
  // A given 0 counts as a value here; without one the first option is chosen, and with no options
  // this stays undefined.
  const [chosen, setChosen] = useState(value ?? options[0]?.value);
  // With nothing chosen `onOk` isn't called, and the undefined result lets the dialog close.
  return (
    <Dialog title={title} width={420} onOk={() => (chosen === undefined ? undefined : onOk?.(chosen))}>
      {options.length ? (
        <FormRow label={label}>
          <Select
            value={chosen}
            options={options.map(option => [option.value, option.label])}
            onChange={setChosen}
            width="100%"
          />
        </FormRow>
      ) : (
        <p>There's nothing to choose from.</p>
      )}
    </Dialog>
  );
}

registerDialog('choose', Choose);
