/*
 * Chooses which parts of the document are protected. The checkboxes work on a copy of the stored
 * flags, so nothing changes before OK, which writes them as one change. Flags that are off aren't
 * stored; with none on, `flagsSet` gives undefined and the document loses its `protect` field.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import type { DocProtection } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, type Option } from '../../ui/form-controls.tsx';
import { flagsSet } from './flags.ts';

const PARTS: readonly Option<keyof DocProtection>[] = [
  ['styles', 'Styles'],
  ['shapes', 'Shapes'],
  ['backgrounds', 'Backgrounds'],
  ['masters', 'Master shapes'],
];

function ProtectDocument() {
  // A document without `protect` gives an empty object here, and all boxes start unticked.
  const [flags, setFlags] = useState<DocProtection>({ ...store.doc.protect });
  const ok = () => {
    store.execDoc('Protect Document', doc => applyChange(doc, { protect: flagsSet({ ...flags }) }));
  };
  return (
    <Dialog title="Protect Document" width={360} onOk={ok}>
      <p>Protect:</p>
      {PARTS.map(([part, label]) => (
        <div key={part}>
          <Checkbox label={label} checked={flags[part] ?? false} onChange={on => setFlags({ ...flags, [part]: on })} />
        </div>
      ))}
    </Dialog>
  );
}

registerDialog('protectDocument', ProtectDocument);
