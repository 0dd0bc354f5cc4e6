/*
 * Shows the dialog that inserts a new calendar or configures an existing one. `recordOf` fills
 * every field of the record, the form edits that copy in local state, and `Period` reports date
 * and hour changes back as partial records. The document is untouched until OK runs a command with
 * the whole record and the kind. The last line registers the dialog by name when the module loads.
 */
import { useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { type CalendarRecord, usualWeek, weekLayout } from '../../../generators/business/calendar-layout.ts';
import { addDays, dayParts, daysBetween, MONTH_NAMES, todayIso } from '../../../lib/days.ts';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, type Option, Select } from '../../../ui/form-controls.tsx';
import { FIRST_DAYS } from '../../first-days.ts';
import { clockText, shownClock } from '../clock.ts';
import { CAL_NAMES, type CalendarKind, calKind } from '../record.ts';

const KINDS: readonly Option<CalendarKind>[] = (Object.keys(CAL_NAMES) as CalendarKind[]).map(kind => [
  kind,
  kind === 'thumb' ? 'Thumbnail month' : CAL_NAMES[kind],
]);

/**
 * Hours become minutes for the clock text, so 13 gives 780 and then 13:00. Hour 24 is written as
 * 00:00 with a word added, or it would look the same as hour 0.
 */
const hour = (value: number): Option<number> => [
  value,
  value === 24 ? `${shownClock('00:00')} (midnight)` : shownClock(clockText(value * 60)),
];
/**
 * Holds the 25 values 0 to 24. `Period` cuts off the last one for a start and the first one for an
 * end.
 */
const hourOptions = () => Array.from({ length: 25 }, (_, value) => hour(value));

function recordOf(id: string | undefined): Required<CalendarRecord> {
  // Without an id the lookup uses an empty key, finds no shape and falls back to the usual week.
  const cal: CalendarRecord = store.docPage.shapes[id ?? '']?.sol?.cal ?? usualWeek();
  const today = todayIso();
  const { year, month } = dayParts(today);
  const { start } = weekLayout({ weekStart: cal.weekStart }, 1, 1);
  // The stored record is spread last, so its values win over these defaults; a key present with
  // the value undefined would win too. The default end is six days after the start: 2027-03-07
  // gives 2027-03-13.
  return {
    year,
    month,
    weekStart: 0,
    date: today,
    start,
    end: addDays(cal.start ?? start, 6),
    weekends: true,
    title: true,
    titleText: '',
    moon: false,
    hourFrom: 8,
    hourTo: 18,
    ...cal,
  };
}

interface Props {
  /** An existing calendar; a new one is made without it. */
  id?: string;
  /**
   * Counts only while no stored calendar supplies a kind of its own; without either it is a month.
   */
  kind?: CalendarKind;
}

function ConfigureCalendar({ id, kind: given = 'month' }: Props) {
  const [kind, setKind] = useState(() => calKind(store.docPage.shapes[id ?? '']) ?? given);
  const [cal, setCal] = useState(() => recordOf(id));
  // Builds on the record of the current render, so two calls in one handler would lose the first
  // change. Fields that depend on each other have to come in one call, as `Period` does with the
  // hours.
  const change = (more: Partial<CalendarRecord>) => setCal({ ...cal, ...more });
  const apply = () => {
    // ISO dates sort as text, so a plain comparison is enough. Only the week form shows both
    // dates, and returning false keeps the dialog open.
    if (kind === 'week' && cal.end < cal.start) {
      store.showToast('The end date has to be on or after the start date.', 'error');
      return false;
    }
    // The id only decides which command runs and isn't passed on, so `calConfigure` has to find
    // its calendar by itself.
    run(id === undefined ? 'insertCalendar' : 'calConfigure', { ...cal, kind });
    return undefined;
  };
  return (
    <Dialog title={id === undefined ? 'Insert Calendar' : 'Configure'} width={420} onOk={apply} testid="calendar">
      {id === undefined && (
        <FormRow label="Calendar type">
          <Select value={kind} options={KINDS} onChange={setKind} testid="calendar-kind" />
        </FormRow>
      )}
      <Period kind={kind} cal={cal} onChange={change} />
      {kind !== 'day' && (
        <FormRow label="First day of week">
          <Select value={cal.weekStart} options={FIRST_DAYS} onChange={weekStart => change({ weekStart })} />
        </FormRow>
      )}
      {kind !== 'thumb' && (
        <GroupBox title="Appearance">
          <div>
            <Checkbox label="Show title" checked={cal.title} onChange={title => change({ title })} />
          </div>
          <FormRow label="Title text">
            <TextField value={cal.titleText} onChange={titleText => change({ titleText })} placeholder="Automatic" />
          </FormRow>
          {(kind === 'week' || kind === 'month') && (
            <div>
              <Checkbox label="Shade weekends" checked={cal.weekends} onChange={weekends => change({ weekends })} />
            </div>
          )}
          {kind === 'month' && (
            <div>
              <Checkbox label="Show moon phases" checked={cal.moon} onChange={moon => change({ moon })} />
            </div>
          )}
        </GroupBox>
      )}
    </Dialog>
  );
}

interface PeriodProps {
  kind: CalendarKind;
  cal: Required<CalendarRecord>;
  onChange: (change: Partial<CalendarRecord>) => void;
}

function Period({ kind, cal, onChange }: PeriodProps) {
  const { hourFrom, hourTo } = cal;
  // Both hour fields keep the day at least one hour long by pushing the other end. With 8 to 18, a
  // start of 20 moves the end to 21, and an end of 5 moves the start to 4. The cut option lists
  // keep the pushed value within 0 to 24.
  if (kind === 'day') {
    return (
      <>
        <FormRow label="Date">
          <DateField value={cal.date} onChange={date => onChange({ date })} testid="calendar-date" />
        </FormRow>
        <FormRow label="Start time">
          <Select
            value={hourFrom}
            options={hourOptions().slice(0, 24)}
            onChange={hourFrom => onChange({ hourFrom, hourTo: Math.max(hourTo, hourFrom + 1) })}
          />
        </FormRow>
        <FormRow label="End time">
          <Select
            value={hourTo}
            options={hourOptions().slice(1)}
            onChange={hourTo => onChange({ hourTo, hourFrom: Math.min(hourFrom, hourTo - 1) })}
          />
        </FormRow>
      </>
    );
  }
  // For 2027-03-07 to 2027-03-13, a start of 2027-03-10 leaves the end alone, while 2027-03-20
  // moves it to 2027-03-26, so the period keeps its length.
  if (kind === 'week') {
    return (
      <>
        <FormRow label="Start date">
          <DateField
            value={cal.start}
            // A later start takes the end along.
            onChange={start =>
              onChange({ start, ...(cal.end < start && { end: addDays(start, daysBetween(cal.start, cal.end)) }) })
            }
            testid="calendar-start"
          />
        </FormRow>
        <FormRow label="End date">
          <DateField value={cal.end} onChange={end => onChange({ end })} testid="calendar-end" />
        </FormRow>
      </>
    );
  }
  // Month, thumbnail and year calendars end up here. Months count from 0, so March is stored as 2.
  return (
    <>
      {kind !== 'year' && (
        <FormRow label="Month">
          <Select
            value={cal.month}
            options={MONTH_NAMES.map((name, month) => [month, name] as const)}
            onChange={month => onChange({ month })}
            testid="calendar-month"
          />
        </FormRow>
      )}
      <FormRow label="Year">
        <NumberField
          whole
          value={cal.year}
          min={1801}
          max={2299}
          onChange={year => onChange({ year })}
          testid="calendar-year"
        />
      </FormRow>
    </>
  );
}

registerDialog('calendar', ConfigureCalendar);
