/*
 * Lets the user edit the multiplicity and role name at both ends of one line, in a dialog
 * registered as 'lineEnds'. The edits collect in the dialog's own state, and nothing reaches the
 * document until OK passes them to the command of the same name, which trims and stores them.
 */
import { useState } from 'preact/hooks';
import type { LineEnds } from '../../core/model/end-texts.ts';
import { store } from '../../core/store/store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import type { Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, GroupBox, type Option, Select } from '../../ui/form-controls.tsx';

/** The multiplicities that are offered; any other text is allowed as well. */
const UML_MULTIPLICITIES: readonly Option<string>[] = [
  ['', '(none)'],
  ...['1', '0..1', '*', '0..*', '1..*'].map(value => [value, value] as const),
];

const OTHER = 'other';
const isListed = (value: string) => UML_MULTIPLICITIES.some(([listed]) => listed === value);

/** A listed multiplicity, or any other in a field of its own. */
function Multiplicity({ value, onChange }: { value: string; onChange: (value: string) => void }) {
  // The empty string is listed too, so a line without a multiplicity starts at '(none)', while
  // '2..5' starts with the free field open.
  const [isFree, setFree] = useState(!isListed(value));
  const choose = (choice: string) => {
    setFree(choice === OTHER);
    // Switching to Other keeps a value that is there, so '0..1' can be edited further; only an
    // empty one is filled with '2..5'.
    if (choice !== OTHER) onChange(choice);
    else if (!value) onChange('2..5');
  };
  return (
    <span class="number-field">
      <Select
        value={isFree ? OTHER : value}
        options={[...UML_MULTIPLICITIES, [OTHER, 'Other']]}
        onChange={choose}
        width={110}
      />
      {isFree && <TextField value={value} onChange={onChange} width={80} label="Multiplicity" />}
    </span>
  );
}

/** What stands at both ends of a line; where it joins a shape with itself, or nothing, which of them is meant. */
function endTitles(line: Shape | undefined): [begin: string, end: string] {
  const { doc, docPage } = store;
  const [begin, end] = [line?.conn?.begin, line?.conn?.end].map(glue => {
    const shape = glue && docPage.shapes[glue.shape];
    return shape && spokenName(doc, docPage, shape);
  });
  // Names serve as titles only if they tell the ends apart. A line from Order to Order gets 'Order
  // (where the line starts)' and 'Order (where the line ends)'.
  if (begin && end && begin !== end) return [begin, end];
  return [`${begin ?? 'Begin'} (where the line starts)`, `${end ?? 'End'} (where the line ends)`];
}

function EndsDialog({ id }: { id?: string }) {
  // The initializer runs once, so the dialog keeps its line even if the selection changes
  // meanwhile.
  const [line] = useState(() => (id === undefined ? store.primary : store.docPage.shapes[id]));
  const [ends, setEnds] = useState<LineEnds>(line?.sol?.ends ?? {});
  const end = (title: string, key: 'b' | 'e', role: 'bRole' | 'eRole') => (
    <GroupBox title={title}>
      <FormRow label="Multiplicity">
        <Multiplicity value={ends[key] ?? ''} onChange={value => setEnds({ ...ends, [key]: value })} />
      </FormRow>
      <FormRow label="Role name">
        <TextField value={ends[role] ?? ''} onChange={value => setEnds({ ...ends, [role]: value })} width="100%" />
      </FormRow>
    </GroupBox>
  );
  const [begin, ending] = endTitles(line);
  const ok = () => {
    // The command works on the primary shape, so the line has to be selected before it runs.
    if (line) store.select([line.id]);
    run('lineEnds', ends);
  };
  return (
    <Dialog title="Multiplicity and Roles" width={420} noOk={!line} onOk={ok}>
      {end(begin, 'b', 'bRole')}
      {end(ending, 'e', 'eRole')}
    </Dialog>
  );
}

registerDialog('lineEnds', EndsDialog);
