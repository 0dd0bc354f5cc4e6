/*
 * A dialog keeps the thickness in its own state while it is edited and passes it to the
 * `wallThickness` command only on OK.
 */
import { useState } from 'preact/hooks';
import { usualThickness } from '../../core/masters/real-lengths.ts';
import { store } from '../../core/store/store.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';

/** Asks for a thickness that the menu doesn't offer. */
function WallThickness() {
  // Runs on the first render only, so a later change of the selection doesn't overwrite what was
  // typed. Of several selected walls, the first one found gives the starting value.
  const [t, setT] = useState(() => {
    const wall = store.selShapes.find(isWall);
    return wall ? wallWidthOf(wall) : usualThickness(store.docPage);
  });
  return (
    <Dialog title="Wall Thickness" width={320} onOk={() => run('wallThickness', t)}>
      <FormRow label="Thickness">
        <LengthInput value={t} above={0} onChange={setT} testid="wall-thickness" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('wallThickness', WallThickness);
