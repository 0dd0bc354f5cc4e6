/*
 * Collects rows, columns and spacing, and on OK passes them as one object to the 'arrayShapes'
 * command, which makes the copies. The checkbox changes what the two lengths mean, and their
 * labels change with it.
 */
import { useState } from 'preact/hooks';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';

/**
 * Limits rows and columns separately, so the largest array is 50 by 50, or 2500 places.
 */
const MOST = 50;

function ArrayShapes() {
  const [rows, setRows] = useState(2);
  const [cols, setCols] = useState(3);
  // Read together with between: for shapes 1 wide, 0.25 as a gap puts centers 1.25 apart, but as
  // center spacing just 0.25. Switching the checkbox keeps the number as it is.
  const [dx, setDx] = useState(0.25);
  const [dy, setDy] = useState(0.25);
  const [between, setBetween] = useState(true);
  const ok = () => void run('arrayShapes', { rows, cols, dx, dy, between });
  return (
    <Dialog title="Array Shapes" width={380} onOk={ok}>
      <FormRow label="Rows">
        <NumberField whole value={rows} min={1} max={MOST} onChange={setRows} />
      </FormRow>
      <FormRow label="Columns">
        <NumberField whole value={cols} min={1} max={MOST} onChange={setCols} />
      </FormRow>
      <FormRow label={between ? 'Space between columns' : 'Column spacing (centers)'}>
        <LengthInput value={dx} onChange={setDx} />
      </FormRow>
      <FormRow label={between ? 'Space between rows' : 'Row spacing (centers)'}>
        <LengthInput value={dy} onChange={setDy} />
      </FormRow>
      <Checkbox label="Spacing is between shapes (not center to center)" checked={between} onChange={setBetween} />
    </Dialog>
  );
}

registerDialog('arrayShapes', ArrayShapes);
