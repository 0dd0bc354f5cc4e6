/*
 * Asks for a horizontal and a vertical alignment and hands the choice to the 'alignDialog'
 * command, which does the moving. The two groups have separate states, so both directions can be
 * set at once. Nothing changes on the page before OK.
 */
import { useState } from 'preact/hooks';
import type { Alignment } from '../../core/pages/align.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';
import './arrange.css';

/**
 * 'none' exists in this dialog alone and is taken out before the command runs.
 */
type Choice = Alignment | 'none';

const HORIZONTAL: readonly Option<Choice>[] = [
  ['none', 'None'],
  ['left', 'Left edges'],
  ['center', 'Centers'],
  ['right', 'Right edges'],
];

const VERTICAL: readonly Option<Choice>[] = [
  ['none', 'None'],
  ['top', 'Top edges'],
  ['middle', 'Middles'],
  ['bottom', 'Bottom edges'],
];

function AlignShapes() {
  const [horizontal, setHorizontal] = useState<Choice>('none');
  const [vertical, setVertical] = useState<Choice>('none');
  const ok = () => {
    // Holds up to two alignments, the horizontal one first. Both go into a single command, so they
    // make one undo step; with none chosen the command is not run and no step is added.
    const chosen = [horizontal, vertical].filter(how => how !== 'none');
    if (chosen.length > 0) run('alignDialog', chosen);
  };
  return (
    <Dialog title="Align Shapes" width={420} onOk={ok}>
      <p>Shapes line up with the first shape you selected.</p>
      <div class="arrange-columns">
        <GroupBox title="Horizontal alignment">
          <RadioGroup value={horizontal} options={HORIZONTAL} onChange={setHorizontal} />
        </GroupBox>
        <GroupBox title="Vertical alignment">
          <RadioGroup value={vertical} options={VERTICAL} onChange={setVertical} />
        </GroupBox>
      </div>
    </Dialog>
  );
}

registerDialog('align', AlignShapes);
