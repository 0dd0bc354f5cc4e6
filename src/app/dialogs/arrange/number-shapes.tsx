/*
 * Collects how shapes are to be numbered and hands the whole choice to the numberShapes command.
 * One Numbering object holds every setting, and each field merges its own change into it. The same
 * command also takes numbers away, told apart by a remove flag that the extra button adds. Loading
 * the module registers the dialog.
 */
import { useContext, useState } from 'preact/hooks';
import type { Numbering } from '../../shell/families/number-shapes.ts';
import { run, util } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { closeDialog, ThisDialog } from '../../ui/dialog-stack.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { FormRow, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';

const POSITIONS = [
  ['before', 'Before text'],
  ['after', 'After text'],
  ['replace', 'Replace text'],
] as const;

const ORDERS = [
  ['lr', 'Left to right, top to bottom'],
  ['tb', 'Top to bottom, left to right'],
  ['z', 'Back to front (order added)'],
] as const;

/**
 * The values are booleans so that the radio group can read and write the all setting directly.
 */
const SCOPES: readonly Option<boolean>[] = [
  [true, 'All shapes on the page'],
  [false, 'Selected shapes'],
];

function NumberShapes() {
  // The dialog's own identity from the context, needed by the button that closes it by hand.
  const dialog = useContext(ThisDialog);
  const [how, setHow] = useState<Numbering>({
    // A new step is still selected when people number their chart.
    all: !util.has2(),
    start: 1,
    step: 1,
    prefix: '',
    position: 'before',
    order: 'lr',
  });
  // Merges into the settings of the current render, so two calls from one event would lose the
  // first change; each field makes just one.
  const set = (change: Numbering) => setHow({ ...how, ...change });
  // This button isn't the OK button, so it has to close the dialog itself before it runs the
  // command. The other settings go along, among them the scope that was chosen.
  const remove = () => {
    closeDialog(dialog);
    run('numberShapes', { ...how, remove: true });
  };
  return (
    <Dialog
      title="Number Shapes"
      width={440}
      onOk={() => void run('numberShapes', how)}
      extra={
        <button type="button" class="button" onClick={remove}>
          Remove Numbers
        </button>
      }
    >
      <RadioGroup value={how.all} options={SCOPES} onChange={all => set({ all })} />
      <FormRow label="Starting value">
        <NumberField value={how.start} onChange={start => set({ start })} testid="number-start" />
      </FormRow>
      <FormRow label="Interval">
        <NumberField value={how.step} onChange={step => set({ step })} />
      </FormRow>
      <FormRow label="Prefix text">
        <TextField value={how.prefix!} onChange={prefix => set({ prefix })} width={100} />
      </FormRow>
      <FormRow label="Place number">
        <Select value={how.position} options={POSITIONS} onChange={position => set({ position })} width={230} />
      </FormRow>
      <FormRow label="Order">
        <Select value={how.order} options={ORDERS} onChange={order => set({ order })} width={230} />
      </FormRow>
    </Dialog>
  );
}

registerDialog('numberShapes', NumberShapes);
