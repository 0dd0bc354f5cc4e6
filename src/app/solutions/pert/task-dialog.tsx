/*
 * Shows the name and figures of one PERT box for editing. Typed values stay in local state until
 * OK, which writes them to the shape and, if the box is ticked, has the dates calculated from the
 * links.
 */
import { useState } from 'preact/hooks';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { PertFigures } from '../../generators/business/pert-node.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow } from '../../ui/form-controls.tsx';
import { isPertBox } from './calculate.ts';

const FIGURES: readonly (readonly [keyof PertFigures, string])[] = [
  ['dur', 'Duration'],
  ['es', 'Early start'],
  ['ef', 'Early finish'],
  ['ls', 'Late start'],
  ['lf', 'Late finish'],
  ['slack', 'Slack'],
];

function TaskDialog() {
  // Held from the first render, so a later change of the selection doesn't swap the box under the
  // typed values.
  const [box] = useState(() => (isPertBox(store.primary) ? store.primary : undefined));
  const before = plainTextOf(box);
  const [name, setName] = useState(before);
  const [figures, setFigures] = useState<PertFigures>(box?.sol.pert ?? {});
  const [isWorkedOut, setWorkedOut] = useState(true);
  // Stands after the `useState` calls, as hooks must run in the same order on each render.
  if (!box) {
    return (
      <Dialog title="PERT Task" width={380} noOk>
        <p>Select a PERT box first.</p>
      </Dialog>
    );
  }
  const ok = () =>
    store.asOneStep(() => {
      store.exec('Edit PERT Task', (_, page) => {
        const shape = page.shapes[box.id];
        if (!shape?.sol) return;
        // `textOf` builds the text anew from a plain string, so an unchanged name leaves the
        // shape's own text alone.
        if (name !== before) shape.text = textOf(name);
        Object.assign(shape.sol.pert!, figures);
      });
      // Runs after the typed values are in, since it reads the new duration. It then replaces
      // typed dates, unless the links form a loop; unticked, they stay as typed.
      if (isWorkedOut) run('pertCalculate');
    });
  return (
    <Dialog title="PERT Task" width={380} onOk={ok}>
      <FormRow label="Task">
        <TextField value={name} onChange={setName} width="100%" autofocus testid="pert-name" />
      </FormRow>
      {FIGURES.map(([key, label]) => (
        <FormRow key={key} label={label}>
          <TextField
            value={figures[key] ?? ''}
            onChange={value => setFigures({ ...figures, [key]: value })}
            width={90}
            testid={`pert-${key}`}
          />
        </FormRow>
      ))}
      <Checkbox
        label="Calculate the dates and critical path from the links"
        checked={isWorkedOut}
        onChange={setWorkedOut}
      />
    </Dialog>
  );
}

registerDialog('pertTask', TaskDialog);
