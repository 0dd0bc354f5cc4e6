/*
 * Holds the dialogs for a dimension's precision, a page's display options and a shape's category.
 * Choices stay in local state until OK, while the samples are worked out from them in each render.
 * The precision and category dialogs hand their result to the command of the same name, which
 * checks it and edits the selection; the display options are written straight to the page's
 * layout.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { PageLayout } from '../../core/types/index.ts';
import { AREA_UNITS, DIM_PRECISIONS, DIM_UNITS, dimText, fmtArea } from '../../render/dimension/length-text.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, GroupBox, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { categoryField, selectedDimension } from './commands.ts';

/** Inches and square inches on the page that samples measure. */
const SAMPLE = 1.2345;
const SAMPLE_AREA = 6;

function PrecisionDialog() {
  // Starting values come from the first selected dimension, but OK sends both settings, so other
  // selected dimensions take them too, even where nothing was changed here.
  const dim = selectedDimension()?.sol.dim;
  // A missing setting shows as "page" or as the empty code, which the command turns back into a
  // missing one.
  const [units, setUnits] = useState(dim?.units ?? 'page');
  const [precision, setPrecision] = useState(dim?.precision ?? '');
  return (
    <Dialog title="Precision & Units" width={380} onOk={() => run('dimPrecision', { units, precision })}>
      <FormRow label="Units">
        <Select value={units} options={DIM_UNITS} onChange={setUnits} testid="dim-units" />
      </FormRow>
      <FormRow label="Precision">
        <Select value={precision} options={DIM_PRECISIONS} onChange={setPrecision} testid="dim-precision" />
      </FormRow>
      <p class="pane-hint">
        Sample: {dimText(store.docPage, SAMPLE, { ...dim, units, precision })}. Fractions apply to feet and inches, and
        to inches.
      </p>
    </Dialog>
  );
}

const AREA_PRECISIONS: readonly Option<string>[] = [
  ['', 'Default'],
  ...['0', '0.0', '0.00', '0.000'].map(code => [code, code] as const),
];

const WALL_STYLES: readonly Option<string>[] = [
  ['double', 'Double line'],
  ['reference', 'Double line with reference line'],
  ['single', 'Single line (reference line only)'],
];

/** The settings of the page that the dialog writes, with their defaults, which are not kept. */
const DEFAULTS = { dimUnits: 'page', dimPrecision: '', areaUnits: 'page', areaPrecision: '', wallStyle: 'double' };
type Choices = typeof DEFAULTS;
/**
 * Reading, comparing and storing all go through these keys, so a setting added to the defaults is
 * covered by each of them and needs only its own control.
 */
const KEYS = Object.keys(DEFAULTS) as (keyof Choices)[];

function DisplayDialog() {
  const page = store.docPage;
  const [choices, setChoices] = useState<Choices>(() => {
    const now = { ...DEFAULTS };
    // An empty string in the layout gives way to the default too, which ?? would not do.
    for (const key of KEYS) now[key] = page.layout[key] || DEFAULTS[key];
    return now;
  });
  // Called with a key, it returns the handler for that key's control; the other choices are copied
  // from the current render.
  const set = (key: keyof Choices) => (value: string) => setChoices({ ...choices, [key]: value });
  // The samples are drawn from copies of the layout and the page, so choices show at once while
  // the document stays as it is until OK.
  const layout: PageLayout = { ...page.layout, ...choices };
  const shown = { ...page, layout };
  const ok = () => {
    store.exec('Display Options', (_, draft) => {
      for (const key of KEYS) {
        // Only what differs from the default is stored. Choosing "single" walls writes wallStyle,
        // and going back to "double" deletes it again.
        if (choices[key] !== DEFAULTS[key]) draft.layout[key] = choices[key];
        else if (draft.layout[key] !== undefined) delete draft.layout[key];
      }
    });
  };
  return (
    <Dialog title="Display Options" width={430} onOk={ok}>
      <GroupBox title="Dimensions">
        <FormRow label="Units">
          <Select value={choices.dimUnits} options={DIM_UNITS} onChange={set('dimUnits')} testid="plan-dim-units" />
        </FormRow>
        <FormRow label="Precision">
          <Select value={choices.dimPrecision} options={DIM_PRECISIONS} onChange={set('dimPrecision')} />
        </FormRow>
        <p class="pane-hint">Sample: {dimText(shown, SAMPLE)}</p>
      </GroupBox>
      <GroupBox title="Areas">
        <FormRow label="Units">
          <Select value={choices.areaUnits} options={AREA_UNITS} onChange={set('areaUnits')} testid="plan-area-units" />
        </FormRow>
        <FormRow label="Precision">
          <Select value={choices.areaPrecision} options={AREA_PRECISIONS} onChange={set('areaPrecision')} />
        </FormRow>
        <p class="pane-hint">Sample: {fmtArea(shown, SAMPLE_AREA)}</p>
      </GroupBox>
      <GroupBox title="Walls">
        <RadioGroup value={choices.wallStyle} options={WALL_STYLES} onChange={set('wallStyle')} />
      </GroupBox>
      <p class="pane-hint">Dimensions with their own Precision & Units keep them.</p>
    </Dialog>
  );
}

const ROOM_CATEGORIES = [
  ...['Office', 'Conference', 'Reception', 'Break Room', 'Kitchen', 'Restroom', 'Storage', 'Corridor', 'Lobby'],
  ...['Mechanical', 'Electrical', 'Laboratory', 'Classroom', 'Bedroom', 'Living Room', 'Other'],
].map(name => [name, name] as const);

function CategoryDialog() {
  // The first category found among the selected shapes, even if shapes before it have none.
  const now = store.selShapes.map(shape => categoryField(shape)?.value).find(Boolean) ?? '';
  const isListed = ROOM_CATEGORIES.some(([name]) => name === now);
  // A listed category is preselected and any other goes into the text field: "Kitchen" fills the
  // list, while "Sauna" is put in the field with "Office" in the list. On OK typed text wins over
  // the list, and blank text falls back to it.
  const [chosen, setChosen] = useState(isListed ? now : 'Office');
  const [typed, setTyped] = useState(isListed ? '' : now);
  return (
    <Dialog title="Assign Category" width={360} onOk={() => run('assignCategory', typed.trim() || chosen)}>
      <FormRow label="Category">
        <Select value={chosen} options={ROOM_CATEGORIES} onChange={setChosen} testid="category" />
      </FormRow>
      <FormRow label="Or type one">
        <TextField value={typed} onChange={setTyped} testid="category-typed" />
      </FormRow>
      <p class="pane-hint">
        The category is kept in each shape's Shape Data, where reports and data graphics can use it.
      </p>
    </Dialog>
  );
}

// These names have to match the ones the commands pass to openDialog.
registerDialog('dimPrecision', PrecisionDialog);
registerDialog('planDisplay', DisplayDialog);
registerDialog('assignCategory', CategoryDialog);
