/*
 * Keeps a working copy of a report definition, with the number of the current step, and lets the
 * step components change that copy through `set`. Going forward or back only swaps the component
 * shown, so entries survive both ways. The grouping, totals and sort keys offered in the third
 * step come from the columns ticked in the second. The drawing is untouched until Finish, when the
 * copy goes into the document's list of reports in a single store command.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { Doc, ReportDef } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { natural } from '../../lib/natural-order.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { captionsOf } from '../fields.ts';
import { OPERATORS } from './criteria.ts';
import { ALL_DATA, fieldHeading, MASTER_ID, REPORT_FIELDS } from './definitions.ts';
import { tellsAboutOthers } from './run-report.ts';
import './wizard.css';

/**
 * Parallel to `VIEWS`: the same index picks the dialog's title here and its component there, so a
 * step must be added, moved or removed in both.
 */
const STEPS = ['Shapes', 'Properties', 'Title, subtotals and sort', 'Save'] as const;

const SCOPES: readonly Option<ReportDef['scope']>[] = [
  ['all', 'Shapes on all pages'],
  ['page', 'Shapes on the current page'],
  ['sel', 'Shapes that are selected'],
];

/**
 * The first item of a pair is stored as `fn` in the definition and must be a key of `CAPTIONS` in
 * totals.ts; the second is just the checkbox label.
 */
const TOTALS = [
  ['sum', 'Total'],
  ['avg', 'Average'],
  ['count', 'Count'],
  ['min', 'Min'],
  ['max', 'Max'],
] as const;

/**
 * Its length decides how many sort keys can be chosen.
 */
const SORT_CAPTIONS = ['(sort by)', '(then by)', '(then by)'];

/**
 * Starts from the selection when at least one selected shape fails `tellsAboutOthers`. With
 * nothing selected `some` gives false, so the scope is 'all'.
 */
const newReport = (): ReportDef => ({
  id: newId('rpt'),
  name: 'New Report',
  scope: store.selShapes.some(shape => !tellsAboutOthers(shape)) ? 'sel' : 'all',
  criteria: [],
  props: ['#text'],
  title: 'Report',
  totals: [],
  sort: [],
});

const dataNames = ({ pages }: Doc): string[] =>
  captionsOf(pages.flatMap(({ shapes }) => Object.values(shapes))).sort(natural.compare);

interface StepProps {
  report: ReportDef;
  /**
   * Takes just the properties that change. They are merged over the report of the current render,
   * so changes that belong together must go in one call; a second call in the same handler would
   * undo the first.
   */
  set: (change: Partial<ReportDef>) => void;
  /** All fields that a report can show, with their captions. */
  fields: readonly Option<string>[];
}

/** Which shapes the report lists. */
function ShapesStep({ report: { scope, criteria }, set, fields }: StepProps) {
  // Criteria have no id, so a row is known by its position.
  const change = (at: number, part: Partial<ReportDef['criteria'][number]>) =>
    set({ criteria: criteria.map((criterion, i) => (i === at ? { ...criterion, ...part } : criterion)) });
  // Choosing 'exists' or 'absent' disables the value box but leaves its text in the criterion, so
  // it is there again after switching to another operator.
  return (
    <>
      <RadioGroup value={scope} options={SCOPES} onChange={scope => set({ scope })} />
      <GroupBox title="Only shapes where (Advanced)">
        {criteria.map(({ field, op, value }, at) => (
          <div class="report-row" key={at}>
            <Select
              value={field}
              options={[...fields, MASTER_ID]}
              onChange={field => change(at, { field })}
              width={170}
              label="Field"
            />
            <Select value={op} options={OPERATORS} onChange={op => change(at, { op })} width={120} label="Operator" />
            <TextField
              value={value}
              onChange={value => change(at, { value })}
              width={120}
              label="Value"
              disabled={op === 'exists' || op === 'absent'}
            />
            <button type="button" class="button" onClick={() => set({ criteria: criteria.filter((_, i) => i !== at) })}>
              Delete
            </button>
          </div>
        ))}
        <button
          type="button"
          class="button"
          onClick={() => set({ criteria: [...criteria, { field: '#text', op: 'exists', value: '' }] })}
        >
          Add
        </button>
      </GroupBox>
    </>
  );
}

/** The columns. */
function PropertiesStep({ report: { props, totals, groupBy, sort }, set, fields }: StepProps) {
  const toggle = (field: string, isOn: boolean) => {
    // Columns stand in the order in which they were ticked, not in that of the checkboxes;
    // unticking and ticking one again moves it to the end.
    if (isOn) return set({ props: [...props, field] });
    // The next step offers just the ticked columns, so a total, sort key or grouping left on a
    // removed one could no longer be seen or cleared there.
    set({
      props: props.filter(other => other !== field),
      totals: totals.filter(total => total.field !== field),
      sort: sort.filter(({ by }) => by !== field),
      ...(groupBy === field && { groupBy: undefined }),
    });
  };
  return (
    <div class="report-fields">
      {fields.map(([field, label]) => (
        <Checkbox key={field} label={label} checked={props.includes(field)} onChange={isOn => toggle(field, isOn)} />
      ))}
    </div>
  );
}

function LayoutStep({ report, set }: StepProps) {
  // Missing `decimals` shows as 2 in the Precision box but stays undefined in the report, and the
  // two differ: with 2 a numeric data field of 5 is written "5.00", while undefined leaves its
  // decimals to `workbookNumber`.
  const { title, groupBy = '', props, totals, sort, decimals, showUnits } = report;
  const columns: readonly Option<string>[] = props.map(field => [field, fieldHeading(field)]);
  const toggleTotal = (field: string, fn: (typeof TOTALS)[number][0], isOn: boolean) => {
    // Taking the pair out before adding it keeps it from being listed twice. A field can still
    // have several totals, such as sum and avg.
    const others = totals.filter(total => total.field !== field || total.fn !== fn);
    set({ totals: isOn ? [...others, { field, fn }] : others });
  };
  // Keys close up after each change. With one key set, a choice in the third row leaves a gap at
  // index 1, which `filter` skips, so the new key becomes the second. Picking the caption gives an
  // empty `by`, which drops that key and moves later ones up.
  const setSort = (at: number, part: Partial<ReportDef['sort'][number]>) => {
    const keys = [...sort];
    keys[at] = { ...(keys[at] ?? { by: '' }), ...part };
    set({ sort: keys.filter(({ by }) => by) });
  };
  return (
    <>
      <FormRow label="Report title">
        <TextField value={title} onChange={title => set({ title })} width="100%" autofocus />
      </FormRow>
      <GroupBox title="Subtotals">
        <FormRow label="Group by">
          <Select
            value={groupBy}
            options={[['', '(none)'], ...columns]}
            onChange={field => set({ groupBy: field || undefined })}
            width="100%"
          />
        </FormRow>
        {columns.map(([field, label]) => (
          <div class="report-row" key={field}>
            <span class="report-field" title={label}>
              {label}
            </span>
            {TOTALS.map(([fn, caption]) => (
              <Checkbox
                key={fn}
                label={caption}
                checked={totals.some(total => total.field === field && total.fn === fn)}
                onChange={isOn => toggleTotal(field, fn, isOn)}
              />
            ))}
          </div>
        ))}
      </GroupBox>
      <GroupBox title="Sort">
        {SORT_CAPTIONS.map((caption, at) => (
          <div class="report-row" key={at}>
            <Select
              value={sort[at]?.by ?? ''}
              options={[['', caption], ...columns]}
              onChange={by => setSort(at, { by })}
              width={220}
              label={caption}
            />
            <Select
              value={sort[at]?.desc === true}
              options={[
                [false, 'Ascending'],
                [true, 'Descending'],
              ]}
              onChange={desc => setSort(at, { desc })}
              width={130}
              label="Order"
              disabled={!sort[at]}
            />
          </div>
        ))}
      </GroupBox>
      <GroupBox title="Format">
        <FormRow label="Precision">
          <NumberField
            value={decimals ?? 2}
            onChange={decimals => set({ decimals })}
            whole
            min={0}
            max={6}
            suffix=" decimals"
          />
        </FormRow>
        <Checkbox label="Show units" checked={showUnits === true} onChange={showUnits => set({ showUnits })} />
      </GroupBox>
    </>
  );
}

function SaveStep({ report: { name, desc = '' }, set }: StepProps) {
  return (
    <>
      <FormRow label="Name">
        <TextField value={name} onChange={name => set({ name })} width="100%" autofocus />
      </FormRow>
      <FormRow label="Description">
        <TextField value={desc} onChange={desc => set({ desc })} width="100%" multiline rows={3} />
      </FormRow>
      <p class="pane-hint">The report definition is saved in this drawing.</p>
    </>
  );
}

const VIEWS = [ShapesStep, PropertiesStep, LayoutStep, SaveStep];

interface WizardProps {
  report?: ReportDef;
  /** Gets the id of the saved definition. */
  onSaved?: (id: string) => void;
}

/** Makes or changes a definition in four steps. */
function ReportWizard({ report: given, onSaved }: WizardProps) {
  // Read once when the wizard opens, so the list of data fields stays the same through the steps.
  const [names] = useState(() => dataNames(store.doc));
  // `ALL_DATA` gives way to the names found in the drawing, and the Set drops repeats: 'Cost'
  // followed by `ALL_DATA`, with the names 'Cost' and 'Owner', becomes 'Cost', 'Owner'. `given`
  // itself is not changed.
  const [report, setReport] = useState<ReportDef>(() => {
    const { props, ...rest } = given ?? newReport();
    // From here on each column is chosen by itself.
    return { ...rest, props: [...new Set(props.flatMap(prop => (prop === ALL_DATA ? names : prop)))] };
  });
  const [step, setStep] = useState(0);
  // Columns of the definition that no shape has data for now. Without them in `fields` they would
  // stay in the report with no checkbox to remove them.
  const own = report.props.filter(prop => !prop.startsWith('#') && !names.includes(prop));
  const fields: readonly Option<string>[] = [
    ...REPORT_FIELDS,
    ...[...names, ...own].map(name => [name, name] as const),
  ];
  const isLast = step === STEPS.length - 1;
  // Never undefined: Back is disabled at step 0, and `ok` stops counting up at the last step.
  const View = VIEWS[step]!;

  const ok = () => {
    if (!isLast) {
      setStep(step + 1);
      return false;
    }
    // Drops properties that were cleared by setting them to undefined, such as `groupBy`. Empty
    // texts and false are kept.
    const saved = Object.fromEntries(
      Object.entries(report).filter(([, value]) => value !== undefined),
    ) as typeof report;
    // The id decides: a known one is replaced in its place, so the order of the reports holds, and
    // an unknown one is appended. Both ways build a new array instead of changing the old one.
    store.execDoc('Save Report Definition', doc => {
      const reports = store.doc.reports ?? [];
      const at = reports.findIndex(({ id }) => id === saved.id);
      doc.reports = at < 0 ? [...reports, saved] : reports.with(at, saved);
    });
    onSaved?.(saved.id);
  };
  // The new key at each step rebuilds the dialog's contents; the report survives because its state
  // lives out here.
  return (
    <Dialog
      // Each step begins with its first field.
      key={step}
      title={`Report Definition Wizard: ${STEPS[step]}`}
      width={560}
      okLabel={isLast ? 'Finish' : 'Next >'}
      onOk={ok}
      extra={
        <button type="button" class="button" disabled={step === 0} onClick={() => setStep(step - 1)}>
          {'< Back'}
        </button>
      }
    >
      <View report={report} set={change => setReport({ ...report, ...change })} fields={fields} />
    </Dialog>
  );
}

registerDialog('reportWizard', ReportWizard);
