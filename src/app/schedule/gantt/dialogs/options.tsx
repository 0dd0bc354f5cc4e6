import { useState } from 'preact/hooks';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField } from '../../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, type Option, Select, TabStrip } from '../../../ui/form-controls.tsx';
import { LengthInput } from '../../../ui/length-input.tsx';
import { DateField } from '../../date-field.tsx';
import { takeBack } from '../commands/insert.ts';
import { type BarLook, COLS, type DateFormat, type DurFormat, type GanttOptions } from '../definition.ts';
import { defaultOpts } from '../new-chart.ts';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';
import { MINOR_UNIT_W, TIMESCALE_RANK, TIMESCALE_UNITS } from '../timescale.ts';
import './dialogs.css';

const DURATIONS: readonly Option<DurFormat>[] = [
  ['dh', 'Days Hours'],
  ['d', 'Days'],
  ['w', 'Weeks'],
  ['h', 'Hours'],
  ['ed', 'Elapsed days'],
];

const DATES: readonly Option<DateFormat>[] = [
  ['mdy', '1/5/2027'],
  ['dmy', '5/1/2027'],
  ['ymd', '2027-01-05'],
  ['mmmd', 'Jan 5, 2027'],
];

const MARKS: readonly Option<string>[] = [
  ['none', 'None'],
  ['triDown', 'Triangle down'],
  ['triUp', 'Triangle up'],
  ['diamond', 'Diamond'],
  ['circle', 'Circle'],
  ['square', 'Square'],
  ['arrow', 'Arrow'],
  ['bar', 'Bar'],
];

const MILESTONES: readonly Option<string>[] = [
  ['diamond', 'Diamond'],
  ['triangle', 'Triangle'],
  ['circle', 'Circle'],
  ['star', 'Star'],
  ['flag', 'Flag'],
];

const LINKS: readonly Option<GanttOptions['links']>[] = [
  ['s', 'S-type connectors'],
  ['c', 'C-type connectors'],
  ['none', 'Hidden'],
];

interface Props {
  tab?: 'date' | 'format';
  /** The chart is still to be inserted. */
  isNew?: boolean;
  /** The shape in whose place it comes. */
  replace?: string;
}

function GanttOptionsDialog({ tab: first = 'date', isNew = false, replace }: Props) {
  const [chart] = useState(() => (isNew ? undefined : ganttDef(selectedChart())));
  const [tab, setTab] = useState(first);
  const [tasks, setTasks] = useState(5);
  const [opts, setOpts] = useState(() => chart?.opts ?? defaultOpts());
  const change = (more: Partial<GanttOptions>) => setOpts({ ...opts, ...more });

  const apply = () => {
    if (!isNew) return run('ganttOptions', opts);
    const { from: start, to: finish, major, minor, durFmt } = opts;
    return run('insertGantt', { tasks, start, finish, major, minor, durFmt, replace, options: opts });
  };
  const labels: Option<string>[] = [
    ['', 'None'],
    ...[...COLS, ...(chart?.cols.filter(({ key }) => COLS.every(col => col.key !== key)) ?? [])].map(
      ({ key, title }): Option<string> => [key, title],
    ),
  ];

  return (
    <Dialog
      title="Gantt Chart Options"
      width={520}
      onOk={apply}
      onCancel={() => replace && takeBack(replace)}
      testid="gantt-options"
    >
      <TabStrip
        tabs={[
          ['date', 'Date'],
          ['format', 'Format'],
        ]}
        value={tab}
        onChange={setTab}
      />
      {tab === 'date' ? (
        <>
          {isNew && (
            <FormRow label="Number of tasks">
              <NumberField value={tasks} min={1} max={200} onChange={setTasks} testid="gantt-tasks" />
            </FormRow>
          )}
          <DateTab opts={opts} onChange={change} />
        </>
      ) : (
        <FormatTab opts={opts} labels={labels} onChange={change} />
      )}
    </Dialog>
  );
}

interface TabProps {
  opts: GanttOptions;
  onChange: (change: Partial<GanttOptions>) => void;
}

function DateTab({ opts, onChange }: TabProps) {
  const { durFmt, dateFmt, major, minor, unitW, from, to } = opts;
  const above = TIMESCALE_UNITS.filter(([unit]) => TIMESCALE_RANK[unit] > TIMESCALE_RANK[minor]);
  return (
    <>
      <FormRow label="Duration format">
        <Select value={durFmt} options={DURATIONS} onChange={durFmt => onChange({ durFmt })} />
      </FormRow>
      <FormRow label="Date format">
        <Select value={dateFmt} options={DATES} onChange={dateFmt => onChange({ dateFmt })} />
      </FormRow>
      <FormRow label="Major units">
        <Select value={major} options={above} onChange={major => onChange({ major })} testid="gantt-major" />
      </FormRow>
      <FormRow label="Minor units">
        <Select
          value={minor}
          options={TIMESCALE_UNITS.filter(([unit]) => unit !== 'years')}
          onChange={minor => {
            const next = TIMESCALE_UNITS.findLast(([unit]) => TIMESCALE_RANK[unit] > TIMESCALE_RANK[minor])![0];
            const isBelow = TIMESCALE_RANK[major] > TIMESCALE_RANK[minor];
            onChange({ minor, unitW: MINOR_UNIT_W[minor], major: isBelow ? major : next });
          }}
          testid="gantt-minor"
        />
      </FormRow>
      <FormRow label="Unit width">
        <LengthInput value={unitW} onChange={unitW => onChange({ unitW })} />
      </FormRow>
      <FormRow label="Start date">
        <DateField value={from} onChange={from => onChange({ from })} testid="gantt-from" />
      </FormRow>
      <FormRow label="Finish date">
        <DateField value={to} onChange={to => onChange({ to })} testid="gantt-to" />
      </FormRow>
    </>
  );
}

interface LookProps {
  title: string;
  look: BarLook;
  labels: readonly Option<string>[];
  onChange: (look: BarLook) => void;
}

function BarLookBox({ title, look, labels, onChange }: LookProps) {
  const field = (key: keyof BarLook, label: string, options: readonly Option<string>[]) => (
    <FormRow label={label}>
      <Select value={look[key]} options={options} onChange={value => onChange({ ...look, [key]: value })} />
    </FormRow>
  );
  return (
    <GroupBox title={title}>
      {field('start', 'Start shape', MARKS)}
      {field('finish', 'Finish shape', MARKS)}
      {field('left', 'Left label', labels)}
      {field('right', 'Right label', labels)}
      {field('inside', 'Inside label', labels)}
    </GroupBox>
  );
}

function FormatTab({ opts, labels, onChange }: TabProps & { labels: readonly Option<string>[] }) {
  const { bar, sum, ms, links, rowH, shade, today } = opts;
  return (
    <>
      <div class="gantt-looks">
        <BarLookBox title="Task bar" look={bar} labels={labels} onChange={bar => onChange({ bar })} />
        <BarLookBox title="Summary bar" look={sum} labels={labels} onChange={sum => onChange({ sum })} />
      </div>
      <GroupBox title="Milestone">
        <FormRow label="Shape">
          <Select value={ms.shape} options={MILESTONES} onChange={shape => onChange({ ms: { ...ms, shape } })} />
        </FormRow>
        <FormRow label="Left label">
          <Select value={ms.left} options={labels} onChange={left => onChange({ ms: { ...ms, left } })} />
        </FormRow>
        <FormRow label="Right label">
          <Select value={ms.right} options={labels} onChange={right => onChange({ ms: { ...ms, right } })} />
        </FormRow>
      </GroupBox>
      <FormRow label="Link lines">
        <Select value={links} options={LINKS} onChange={links => onChange({ links })} />
      </FormRow>
      <FormRow label="Row height">
        <LengthInput value={rowH} onChange={rowH => onChange({ rowH })} />
      </FormRow>
      <Checkbox label="Shade nonworking days" checked={shade} onChange={shade => onChange({ shade })} />
      <Checkbox label="Show today" checked={today} onChange={today => onChange({ today })} testid="gantt-today" />
    </>
  );
}

registerDialog('ganttOptions', GanttOptionsDialog);
