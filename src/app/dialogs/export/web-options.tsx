/*
 * Gathers what a web page export should contain and starts it on OK. The page range, the parts to
 * include and the title are kept apart while editing and merged into one set of web options at the
 * end. As in the PDF dialog, pages are counted without backgrounds. Loading the module registers
 * the dialog.
 */
import { useState } from 'preact/hooks';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { exportAs } from '../../exchange/export/export-as.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, RadioGroup } from '../../ui/form-controls.tsx';
import { baseName } from '../../ui/selection.ts';
import './export-options.css';
import { inOrder, PageRange } from './page-range.tsx';

/**
 * The keys are those of the parts state and are spread into the web options unchanged, so the two
 * must stay in step.
 */
const PARTS = [
  ['details', 'Details (shape data)'],
  ['goTo', 'Go to Page (navigation)'],
  ['search', 'Search Pages'],
  ['panZoom', 'Pan and Zoom'],
] as const;

function WebOptionsDialog() {
  const count = store.doc.pages.filter(isForeground).length;
  const [isRange, setIsRange] = useState(false);
  // Kept while All is chosen, so a typed range is back when the user returns to it.
  const [range, setRange] = useState({ from: 1, to: count });
  const [parts, setParts] = useState({ details: true, goTo: true, search: true, panZoom: true });
  // An empty document title counts as none, and the base name takes its place. This only presets
  // the field; clearing it later sends an empty title.
  const [title, setTitle] = useState(store.doc.props.title || baseName());
  const [open, setOpen] = useState(true);
  const ok = () => {
    // All pages are sent as an explicit range from 1 to the count, never as a missing one. A typed
    // range may be backwards: from 4 to 2 is sent as from 2 to 4.
    exportAs('html', {
      ask: false,
      web: { ...(isRange ? inOrder(range) : { from: 1, to: count }), ...parts, title, open },
    });
  };
  return (
    <Dialog title="Save as Web Page" okLabel="Save" onOk={ok}>
      <GroupBox title="Pages to publish">
        <RadioGroup
          value={isRange}
          options={[
            [false, 'All'],
            [true, 'Pages'],
          ]}
          onChange={setIsRange}
        />
        {isRange && <PageRange {...range} count={count} onChange={setRange} />}
      </GroupBox>
      <GroupBox title="Publishing options">
        <div class="stacked-choices">
          {PARTS.map(([key, label]) => (
            <Checkbox
              key={key}
              label={label}
              checked={parts[key]}
              onChange={checked => setParts({ ...parts, [key]: checked })}
            />
          ))}
        </div>
      </GroupBox>
      <FormRow label="Page title">
        <TextField value={title} onChange={setTitle} width="100%" />
      </FormRow>
      <Checkbox label="Open the web page in the browser when saved" checked={open} onChange={setOpen} />
    </Dialog>
  );
}

registerDialog('webOptions', WebOptionsDialog);
