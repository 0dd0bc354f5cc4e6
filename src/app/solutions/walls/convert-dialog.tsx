/*
 * Asks for the wall thickness and the fate of the original shapes, then hands both to the
 * convertToWalls command. That command opens this dialog when it has no argument, and OK runs it
 * again with the answers, so nothing is converted before OK.
 */
import { useState } from 'preact/hooks';
import { usualThickness } from '../../core/masters/real-lengths.ts';
import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow, GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import type { Original } from './convert.ts';

const ORIGINALS: readonly Option<Original>[] = [
  ['space', 'Convert to space shape'],
  ['retain', 'Retain'],
  ['delete', 'Delete'],
];

function ConvertToWalls() {
  // The initial thickness is given as a function, so it is worked out once and a later render
  // doesn't replace what was typed.
  const [t, setT] = useState(() => usualThickness(store.docPage));
  const [orig, setOrig] = useState<Original>('space');
  return (
    <Dialog title="Convert to Walls" width={420} onOk={() => run('convertToWalls', { t, orig })}>
      <p>Lines become walls along their length; rectangles and other shapes become a wall along each side.</p>
      <FormRow label="Wall thickness">
        <LengthInput value={t} above={0} onChange={setT} testid="wall-thickness" />
      </FormRow>
      <GroupBox title="Original shapes">
        <RadioGroup value={orig} options={ORIGINALS} onChange={setOrig} />
      </GroupBox>
    </Dialog>
  );
}

// The name must match the one the command passes to openDialog.
registerDialog('convertToWalls', ConvertToWalls);
