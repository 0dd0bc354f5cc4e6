/*
 * Asks which pictures to compress and to what resolution, and hands both to the compressPictures
 * command on OK. The dialog changes no picture itself; it registers under the same name as that
 * command.
 */
import { useState } from 'preact/hooks';
import { selectedPictures } from '../../shell/families/pictures.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';

/**
 * The values are what the command gets as `all`, so they must keep this meaning.
 */
const WHICH: readonly Option<boolean>[] = [
  [false, 'Apply only to the selected pictures'],
  [true, 'Apply to all pictures in the drawing'],
];

const RESOLUTIONS: readonly Option<number>[] = [
  [330, 'High fidelity: 330 ppi'],
  [220, 'Print: 220 ppi'],
  [150, 'Web: 150 ppi'],
  [96, 'E-mail: 96 ppi'],
];

function CompressPictures() {
  // Read when the dialog opens: with no picture selected it starts at all pictures, since the
  // other choice would have nothing to work on.
  const [all, setAll] = useState(selectedPictures().length === 0);
  const [ppi, setPpi] = useState(150);
  return (
    <Dialog title="Compress Pictures" width={420} onOk={() => void run('compressPictures', { ppi, all })}>
      <GroupBox title="Compression options">
        <RadioGroup value={all} options={WHICH} onChange={setAll} />
      </GroupBox>
      <GroupBox title="Resolution">
        <RadioGroup value={ppi} options={RESOLUTIONS} onChange={setPpi} />
      </GroupBox>
      <p class="pane-hint">
        Pictures are resized to the size they are shown at, and what was cropped is removed. This can't be undone once
        the drawing is saved.
      </p>
    </Dialog>
  );
}

registerDialog('compressPictures', CompressPictures);
