/*
 * Shows a dialog for the steps of a value stream timeline, with a waiting and a processing time
 * for each, and registers it as the editor of the 'vsmTimeline' figure. Steps and units are copied
 * into local state on opening, and FigureDialog gets them back through the data callback. Times
 * are bare numbers whose meaning depends on the two units beside them, so a change of unit must
 * convert the numbers as well.
 */
import { useState } from 'preact/hooks';
import { NumberField } from '../../ui/fields.tsx';
import { FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { usePastedCells } from '../../ui/pasted-cells.ts';
import { editedFigure, FigureDialog, registerFigure } from './figure.tsx';

const UNITS: readonly Option<string>[] = [
  ['sec', 'Seconds'],
  ['min', 'Minutes'],
  ['hr', 'Hours'],
  ['days', 'Days'],
  ['weeks', 'Weeks'],
];

/**
 * The keys must match the values in UNITS, or a choice there would leave the numbers unconverted.
 * A day counts as 24 hours and a week as seven such days, not as working time.
 */
const SECONDS: Readonly<Record<string, number>> = { sec: 1, min: 60, hr: 3600, days: 86_400, weeks: 604_800 };

/** A time in another unit, without the traces of calculating; as it is where a unit isn't known. */
export function inUnit(time: number, from: string, to: string): number {
  // An unknown unit gives undefined here, which makes the factor NaN, and the next line then
  // returns the time unchanged. For 90 from 'min' to 'hr' the factor is 60 / 3600, and rounding to
  // 12 digits gives a plain 1.5.
  const factor = SECONDS[from]! / SECONDS[to]!;
  return Number.isFinite(factor) ? Number((time * factor).toPrecision(12)) : time;
}

/**
 * Bounds the number typed into a field, whatever its unit, so it isn't a fixed length of time.
 */
const LONGEST = 100_000;

/**
 * Neither number carries its unit: wait is told in waitUnit and proc in procUnit, each shared by
 * all steps.
 */
interface Step {
  wait: number;
  proc: number;
}

function TimelineDialog({ id }: { id?: string }) {
  // Undefined where there is no such figure or it has no data; the states below then start with no
  // steps, in days and seconds.
  const [before] = useState(() => editedFigure('vsmTimeline', id)?.sol?.vsmTimeline);
  const [steps, setSteps] = useState<readonly Step[]>(before?.steps ?? []);
  const [waitUnit, setWaitUnit] = useState(before?.waitUnit ?? 'days');
  const [procUnit, setProcUnit] = useState(before?.procUnit ?? 'sec');
  const set = (at: number, more: Partial<Step>) =>
    setSteps(steps.map((step, i) => (i === at ? { ...step, ...more } : step)));
  /** The times stay as long as they are when they are told in another unit. */
  const tell = (key: keyof Step, from: string, to: string) => {
    // Converts only the times of the given key, since the other column has a unit of its own.
    setSteps(steps.map(step => ({ ...step, [key]: inUnit(step[key], from, to) })));
    // Must go with the conversion above: with the unit alone changed, 90 seconds would turn into
    // 90 minutes.
    (key === 'wait' ? setWaitUnit : setProcUnit)(to);
  };
  // The new numbers are taken in the units chosen at the moment: one day and 30 seconds with the
  // default ones.
  const add = () => setSteps([...steps, { wait: 1, proc: 30 }]);
  const paste = usePastedCells(add);
  // Called as a function and not used as a component: a component defined in here would be a new
  // type on each render, and its field would be mounted again and lose the focus while typing. The
  // value is clamped once more on change, so that it stays within 0 and LONGEST whatever the field
  // reports.
  const time = (i: number, key: keyof Step, label: string, step: number) => (
    <td>
      <NumberField
        value={steps[i]![key]}
        min={0}
        max={LONGEST}
        step={step}
        onChange={value => set(i, { [key]: Math.max(0, Math.min(LONGEST, value)) })}
        width={110}
        label={label}
      />
    </td>
  );
  return (
    <FigureDialog
      figure="vsmTimeline"
      title="Value Stream Timeline"
      width={460}
      missing="Select a value stream timeline first."
      step="Edit Timeline"
      id={id}
      data={() => ({ steps: steps.map(step => ({ ...step })), waitUnit, procUnit })}
      extra={
        <button type="button" class="button" onClick={add}>
          Add Step
        </button>
      }
    >
      <FormRow label="Waiting time in">
        <Select
          value={waitUnit}
          options={UNITS}
          onChange={unit => tell('wait', waitUnit, unit)}
          testid="vsm-wait-unit"
        />
      </FormRow>
      <FormRow label="Processing time in">
        <Select
          value={procUnit}
          options={UNITS}
          onChange={unit => tell('proc', procUnit, unit)}
          testid="vsm-proc-unit"
        />
      </FormRow>
      <div class="solution-table">
        <table onPaste={paste}>
          <thead>
            <tr>
              <th>Step</th>
              <th>Waiting (lead) time</th>
              <th>Processing time</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {steps.map((_, i) => (
              <tr key={i}>
                <td>{i + 1}</td>
                {time(i, 'wait', 'Waiting time', 0.5)}
                {time(i, 'proc', 'Processing time', 1)}
                <td>
                  <IconButton icon="x" tip="Remove step" onClick={() => setSteps(steps.filter((_, at) => at !== i))} />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <p class="pane-hint">The box at the end adds up the production lead time and the processing time.</p>
    </FigureDialog>
  );
}

registerFigure('vsmTimeline', 'vsmTimeline', TimelineDialog);
