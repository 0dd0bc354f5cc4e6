/*
 * Edits the distance that layouts leave between shapes on the current page. The value starts from
 * pageSpacing and is written to the page's layout through the store on OK.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import { pageSpacing } from './page-spacing.ts';

function SpacingOptions() {
  // The function itself is passed, so the page is read once, when the dialog first renders.
  const [spacing, setSpacing] = useState(pageSpacing);
  const ok = () => {
    // An unchanged value makes no store change. A page without its own spacing shows 0.75 and
    // stays without one unless another number is entered.
    if (spacing === pageSpacing()) return;
    store.exec('Spacing Options', (_, page) => {
      page.layout.spacing = spacing;
    });
  };
  return (
    <Dialog title="Spacing Options" width={360} onOk={ok}>
      <p>Auto Space and Re-Layout Page use this distance between shapes.</p>
      <FormRow label="Distance between shapes">
        <LengthInput value={spacing} min={0} onChange={setSpacing} testid="spacing" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('spacing', SpacingOptions);
