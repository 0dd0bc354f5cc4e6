/*
 * Edits the options of a Gantt chart on two tabs, for the selected chart or for one that is about
 * to be inserted. Both tabs write to one `opts` state: plain settings go through `change`, while
 * another minor unit goes through `inUnits`, which also sets the unit width, the major unit and
 * the date range anew. Confirming runs `apply`, which checks the dates and then runs either
 * `ganttOptions` or `insertGantt`.
 */
import { useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField } from '../../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, Select, TabStrip } from '../../../ui/form-controls.tsx';
import { LengthInput } from '../../../ui/length-input.tsx';
import { takeBack } from '../../../ui/take-back.ts';
import { fmtDate } from '../date-text.ts';
import {
  type BarLook,
  COLS,
  type DateFormat,
  type DurFormat,
  type GanttOptions,
  SIZE_LIMITS,
  type TimescaleUnit,
} from '../definition.ts';
import { defaultOpts, fitTimescale, majorAbove, type Spans } from '../new-chart.ts';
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

/**
 * Keys only: `DateTab` labels each by formatting one sample date with it, whose day 5 and month 1
 * differ, so that the order can be told.
 */
const DATES: readonly DateFormat[] = ['mdy', 'dmy', 'ymd', 'mmmd'];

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
  // For a new chart this stays undefined even if another chart is selected, so the options below
  // start from the defaults.
  const [chart] = useState(() => (isNew ? undefined : ganttDef(selectedChart())));
  const [tab, setTab] = useState(first);
  // Used for insertion only, and its field is shown only then.
  const [tasks, setTasks] = useState(5);
  const [opts, setOpts] = useState(() => chart?.opts ?? defaultOpts());
  /** The days that the user gave the timescale here: other units keep them. */
  const [days, setDays] = useState<Partial<GanttOptions>>({});
  /** The major unit that the user wants: larger minor units hide it for a while. */
  const [major, setMajor] = useState(opts.major);
  // Merges at the top level only, so a nested setting has to come as its whole object. Dates and
  // the major unit are also remembered apart from `opts`, because another minor unit recalculates
  // them there.
  const change = (more: Partial<GanttOptions>) => {
    setOpts({ ...opts, ...more });
    // The date fields report `from` and `to` one at a time, so `days` holds just those that the
    // user set and the others remain free to be fitted.
    if (more.from || more.to) setDays({ ...days, ...more });
    if (more.major) setMajor(more.major);
  };

  const apply = () => {
    // Equal dates pass, which gives a range of one day.
    if (opts.to < opts.from) {
      store.showToast('The finish date has to be on or after the start date.', 'error');
      return false;
    }
    if (!isNew) return run('ganttOptions', opts);
    const { from: start, to: finish, major, minor, durFmt } = opts;
    // The main settings are passed by name, while `options` carries the complete set with what was
    // chosen on the Format tab.
    return run('insertGantt', { tasks, start, finish, major, minor, durFmt, replace, options: opts });
  };
  // The empty key stands for no label. Columns of this chart that `COLS` lacks follow the standard
  // ones, so that they can label bars too.
  const labels: Option<string>[] = [
    ['', 'None'],
    ...[...COLS, ...(chart?.cols.filter(({ key }) => COLS.every(col => col.key !== key)) ?? [])].map(
      ({ key, title }): Option<string> => [key, title],
    ),
  ];

  // Cancelling has an effect of its own only when `replace` is given: that shape then goes to
  // `takeBack`.
  return (
    <Dialog
      title="Gantt Chart Options"
      width={560}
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
              <NumberField whole value={tasks} min={1} max={200} onChange={setTasks} testid="gantt-tasks" />
            </FormRow>
          )}
          <DateTab
            opts={opts}
            onChange={change}
            onUnit={(minor, chosen = major) => {
              // A chart still to be inserted has no tasks, so one span over the whole date range
              // stands in for them when the timescale is fitted.
              const tasks = chart?.tasks ?? [{ start: opts.from, finish: opts.to }];
              // The order of the spreads matters: `days` comes last, so that dates set by the user
              // win over the fitted ones. The major unit starts from the remembered one rather
              // than the one in `opts`, which a larger minor unit may have replaced.
              setOpts({ ...inUnits({ ...opts, major: chosen }, minor, tasks), ...days });
            }}
          />
        </>
      ) : (
        <FormatTab opts={opts} labels={labels} onChange={change} />
      )}
    </Dialog>
  );
}

/**
 * The tabs keep no settings of their own: they show `opts` and report partial changes, which the
 * dialog merges.
 */
interface TabProps {
  opts: GanttOptions;
  onChange: (change: Partial<GanttOptions>) => void;
}

/** The options with another minor unit, which asks for a larger one above it and for as many days as look well in it. */
function inUnits(opts: GanttOptions, minor: TimescaleUnit, tasks: Spans): GanttOptions {
  // `fitTimescale` writes its result into the object that it is given, so it gets a copy and the
  // current state stays untouched. The width becomes the usual one of the new unit, which drops a
  // width entered before.
  const next = { ...opts, minor, unitW: MINOR_UNIT_W[minor], major: majorAbove(opts.major, minor) };
  fitTimescale({ opts: next, tasks });
  return next;
}

function DateTab({
  opts,
  onChange,
  onUnit,
}: TabProps & { onUnit: (minor: TimescaleUnit, major?: TimescaleUnit) => void }) {
  const { durFmt, dateFmt, major, minor, unitW, from, to } = opts;
  /** A major unit that is no larger than the minor one takes the next smaller one as that. */
  const chooseMajor = (major: TimescaleUnit) => {
    // `find` takes the first match, so this relies on the units being listed from large to small.
    // The `!` relies on days, which the list of major units leaves out, ranking below each unit
    // offered there.
    const smaller = TIMESCALE_UNITS.find(([unit]) => TIMESCALE_RANK[unit] < TIMESCALE_RANK[major])!;
    // Were the minor unit of rank 2 and the chosen major one of rank 3, only the major unit would
    // change; with both at 2, the minor one has to step down as well. The chosen unit then goes
    // along, as `onUnit` would otherwise start from the one remembered earlier.
    if (TIMESCALE_RANK[minor] < TIMESCALE_RANK[major]) onChange({ major });
    else onUnit(smaller[0], major);
  };
  return (
    <>
      <FormRow label="Duration format">
        <Select value={durFmt} options={DURATIONS} onChange={durFmt => onChange({ durFmt })} />
      </FormRow>
      <FormRow label="Date format">
        <Select
          value={dateFmt}
          options={DATES.map(dateFmt => [dateFmt, fmtDate({ dateFmt }, '2027-01-05')])}
          onChange={dateFmt => onChange({ dateFmt })}
        />
      </FormRow>
      <FormRow label="Major units">
        <Select
          value={major}
          options={TIMESCALE_UNITS.filter(([unit]) => unit !== 'days')}
          onChange={chooseMajor}
          testid="gantt-major"
        />
      </FormRow>
      <FormRow label="Minor units">
        <Select
          value={minor}
          options={TIMESCALE_UNITS.filter(([unit]) => unit !== 'years')}
          onChange={minor => onUnit(minor)}
          testid="gantt-minor"
        />
      </FormRow>
      <FormRow label="Unit width">
        <LengthInput value={unitW} {...SIZE_LIMITS.unitW} onChange={unitW => onChange({ unitW })} />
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

/**
 * These are also the keys of the looks in `GanttOptions`, so `field` can read and replace a look
 * by its name.
 */
type Look = 'bar' | 'sum' | 'ms';

const LOOKS: readonly Option<Look>[] = [
  ['bar', 'Task bar'],
  ['sum', 'Summary bar'],
  ['ms', 'Milestone'],
];

/**
 * The rows of the table, with `LOOKS` as its columns; `field` fills the cell where they meet.
 */
const PARTS: readonly Option<keyof BarLook>[] = [
  ['start', 'Start shape'],
  ['finish', 'Finish shape'],
  ['left', 'Left label'],
  ['right', 'Right label'],
  ['inside', 'Inside label'],
];

function FormatTab({ opts, labels, onChange }: TabProps & { labels: readonly Option<string>[] }) {
  const { links, rowH, shade, today } = opts;
  /** A milestone has one shape and nothing inside. */
  const field = (look: Look, part: keyof BarLook) => {
    // Milestones share the row of the start shape, but keep their value under `shape`.
    const key = look === 'ms' && part === 'start' ? 'shape' : part;
    const values = opts[look] as Record<string, string>;
    // The cell stays empty where a look lacks the setting. One that is present with an empty text
    // still gets its list, as that means no label.
    if (!Object.hasOwn(values, key)) return null;
    // What is left after the shapes are the three label places, whose values are column keys.
    const options = key === 'shape' ? MILESTONES : key === 'start' || key === 'finish' ? MARKS : labels;
    const caption = `${LOOKS.find(([id]) => id === look)![1]}: ${PARTS.find(([id]) => id === part)![1]}`;
    // The other settings of the look are sent along with the changed one, because `change` would
    // otherwise replace the whole look by a single setting.
    return (
      <Select
        value={values[key]}
        options={options}
        onChange={value => onChange({ [look]: { ...values, [key]: value } })}
        width="100%"
        label={caption}
        testid={`gantt-${look}-${key}`}
      />
    );
  };
  return (
    <>
      <table class="gantt-looks">
        <thead>
          <tr>
            <td />
            {LOOKS.map(([look, caption]) => (
              <th key={look}>{caption}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {PARTS.map(([part, caption]) => (
            <tr key={part}>
              <td>{caption}</td>
              {LOOKS.map(([look]) => (
                <td key={look}>{field(look, part)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <FormRow label="Link lines">
        <Select value={links} options={LINKS} onChange={links => onChange({ links })} testid="gantt-links" />
      </FormRow>
      <FormRow label="Row height">
        <LengthInput value={rowH} {...SIZE_LIMITS.rowH} onChange={rowH => onChange({ rowH })} />
      </FormRow>
      <div class="gantt-switches">
        <Checkbox label="Shade nonworking days" checked={shade} onChange={shade => onChange({ shade })} />
        <Checkbox label="Show today" checked={today} onChange={today => onChange({ today })} testid="gantt-today" />
      </div>
    </>
  );
}

registerDialog('ganttOptions', GanttOptionsDialog);
