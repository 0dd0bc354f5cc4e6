/*
 * The dialog for inserting a timeline and for configuring one. A single record in the outer
 * component holds all settings; the two tabs only show it and report partial changes, which are
 * merged into it. OK checks the order of the dates and passes the whole record to the insert or
 * the configure command, depending on whether the dialog was opened with an id.
 */
import { useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { defaultPeriod, type TimelineRecord, usualDates } from '../../../generators/business/timeline-scale.ts';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox, type Option, Select, TabStrip } from '../../../ui/form-controls.tsx';
import { FIRST_DAYS } from '../../first-days.ts';
import { dateOptions } from '../date-options.ts';
import { recordOf, TIMELINE_TYPES } from '../record.ts';

/**
 * The values have to be among those that the scale check of the timeline commands accepts.
 */
const SCALES: readonly Option<NonNullable<TimelineRecord['scale']>>[] = [
  ['auto', 'Automatic'],
  ['day', 'Days'],
  ['week', 'Weeks'],
  ['month', 'Months'],
  ['quarter', 'Quarters'],
  ['year', 'Years'],
];

/**
 * The id decides between the two uses: with none, the title and the command are those for
 * inserting.
 */
function ConfigureTimeline({ id }: { id?: string }) {
  // The function runs for the first render only, so later changes to the drawing do not overwrite
  // what the user has entered. If no shape is found for the id, the form starts with the default
  // period and dates.
  const [record, setRecord] = useState<TimelineRecord>(() => {
    const timeline = store.docPage.shapes[id ?? ''];
    return timeline ? recordOf(timeline) : { ...defaultPeriod(), ...usualDates(), scale: 'auto', style: 0 };
  });
  // Only the chosen tab is rendered. Because the record lives out here and not in the tabs,
  // entries on one survive a switch to the other.
  const [tab, setTab] = useState<'period' | 'format'>('period');
  // Copies the record instead of changing it, so that the new state is a new object and the dialog
  // renders again.
  const change = (more: Partial<TimelineRecord>) => setRecord({ ...record, ...more });
  const apply = () => {
    // Stricter than for an interval: equal days are refused too, since a period from 2027-02-01 to
    // 2027-02-01 would have no length.
    if (record.end <= record.start) {
      store.showToast('The finish date has to be after the start date.', 'error');
      return false;
    }
    // The timeline was selected when the dialog was opened for it.
    run(id === undefined ? 'insertTimeline' : 'timelineConfigure', record);
    return undefined;
  };
  return (
    <Dialog
      title={id === undefined ? 'Insert Timeline' : 'Configure Timeline'}
      width={460}
      onOk={apply}
      testid="timeline"
    >
      <TabStrip
        tabs={[
          ['period', 'Time Period'],
          ['format', 'Time Format'],
        ]}
        value={tab}
        onChange={setTab}
      />
      {tab === 'period' ? (
        <PeriodTab record={record} onChange={change} />
      ) : (
        <FormatTab record={record} onChange={change} />
      )}
    </Dialog>
  );
}

/**
 * Shared by both tabs. They keep no state: each control sends just the field it changes.
 */
interface TabProps {
  record: TimelineRecord;
  onChange: (change: Partial<TimelineRecord>) => void;
}

/**
 * Fields missing from the record are shown with a fallback, which is automatic scale, 1 for the
 * first day of the week and type 0. The fallback is only displayed; it enters the record when the
 * user picks a value.
 */
function PeriodTab({ record, onChange }: TabProps) {
  return (
    <>
      <GroupBox title="Time period">
        <FormRow label="Start">
          <DateField value={record.start} onChange={start => onChange({ start })} testid="timeline-start" />
        </FormRow>
        <FormRow label="Finish">
          <DateField value={record.end} onChange={end => onChange({ end })} testid="timeline-finish" />
        </FormRow>
      </GroupBox>
      <GroupBox title="Scale">
        <FormRow label="Time scale">
          <Select
            value={record.scale ?? 'auto'}
            options={SCALES}
            onChange={scale => onChange({ scale })}
            testid="timeline-scale"
          />
        </FormRow>
        <FormRow label="Start week on">
          <Select value={record.weekStart ?? 1} options={FIRST_DAYS} onChange={weekStart => onChange({ weekStart })} />
        </FormRow>
        <FormRow label="Timeline type">
          <Select
            value={record.style ?? 0}
            options={TIMELINE_TYPES}
            onChange={style => onChange({ style })}
            testid="timeline-type"
          />
        </FormRow>
      </GroupBox>
    </>
  );
}

/**
 * A missing field is read in two ways. Boxes that compare with !== false are ticked unless the
 * record turns them off, whereas today's date compares with === true and stays off until it is
 * turned on. A record with neither showTicks nor showToday therefore shows the first ticked and
 * the second empty.
 */
function FormatTab({ record, onChange }: TabProps) {
  // One list serves both date selects; the one for interim markings puts "Automatic" in front of
  // it.
  const formats = dateOptions();
  return (
    <>
      <GroupBox title="Start and finish dates">
        <div>
          <Checkbox
            label="Show start and finish dates on timeline"
            checked={record.showEnds !== false}
            onChange={showEnds => onChange({ showEnds })}
          />
        </div>
        <FormRow label="Date format">
          <Select value={record.endFmt ?? 'mdy'} options={formats} onChange={endFmt => onChange({ endFmt })} />
        </FormRow>
      </GroupBox>
      <GroupBox title="Interim time scale markings">
        <div>
          <Checkbox
            label="Show interim time scale markings on timeline"
            checked={record.showTicks !== false}
            onChange={showTicks => onChange({ showTicks })}
          />
        </div>
        <div>
          <Checkbox
            label="Show dates on interim time scale markings"
            checked={record.showTickDates !== false}
            onChange={showTickDates => onChange({ showTickDates })}
          />
        </div>
        <FormRow label="Date format">
          <Select
            value={record.tickFmt ?? ''}
            options={[['', 'Automatic'], ...formats]}
            onChange={tickFmt => onChange({ tickFmt })}
          />
        </FormRow>
      </GroupBox>
      <div>
        <Checkbox
          label="Automatically update dates when markers are moved"
          checked={record.autoUpdate !== false}
          onChange={autoUpdate => onChange({ autoUpdate })}
        />
      </div>
      <div>
        <Checkbox
          label="Show today's date"
          checked={record.showToday === true}
          onChange={showToday => onChange({ showToday })}
        />
      </div>
    </>
  );
}

// The timeline commands open the dialog by this name.
registerDialog('timeline', ConfigureTimeline);
