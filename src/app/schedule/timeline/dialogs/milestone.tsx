/*
 * A dialog for the dates, text, date format and type of one milestone or interval. The form is
 * filled once from the existing marker, or from defaults that suit the current timeline, and edits
 * stay in local state until OK. A new marker is then made by a command, while an existing one is
 * changed directly in a single store.exec step.
 */
import { useState } from 'preact/hooks';
import { plainTextOf, textOf } from '../../../core/model/rich-text.ts';
import { store } from '../../../core/store/store.ts';
import { markerDateForm } from '../../../generators/business/timeline-scale.ts';
import { addDays, isDay, todayIso } from '../../../lib/days.ts';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { TextField } from '../../../ui/fields.tsx';
import { FormRow, Select } from '../../../ui/form-controls.tsx';
import { setMarkerType, typeOfItem } from '../commands/look.ts';
import { currentTimeline } from '../current.ts';
import { dateOptions } from '../date-options.ts';
import { INTERVAL_TYPES, MILESTONE_TYPES, recordOf } from '../record.ts';

interface Marker {
  date: string;
  start: string;
  end: string;
  text: string;
  fmt: string;
  style: number;
}

/** Where the user looks for a new marker: today, or the beginning of a timeline of another time. */
function firstDay(): string {
  const timeline = currentTimeline();
  const today = todayIso();
  if (!timeline) return today;
  const { start, end } = recordOf(timeline);
  // Days are ISO strings, so comparing them as text puts them in order of time.
  return today < start || today > end ? start : today;
}

/**
 * The default for the day is worked out only when the caller passes no date.
 */
function markerOf(id: string | undefined, isInterval: boolean, day = firstDay()): Marker {
  const shape = store.docPage.shapes[id ?? ''];
  const timeline = currentTimeline();
  // An existing marker without a format of its own is shown as 'mdy', the same fallback that
  // saving compares with; only a new marker takes its form from the timeline.
  const usual = shape || !timeline ? 'mdy' : markerDateForm(recordOf(timeline));
  const { date, start, end, fmt = usual } = shape?.sol ?? {};
  // An interval without a valid end gets one 14 days after its start: from 2027-01-21 it runs to
  // 2027-02-04.
  const from = isDay(start) ? start : day;
  return {
    date: isDay(date) ? date : day,
    start: from,
    end: isDay(end) ? end : addDays(from, 14),
    text: shape ? plainTextOf(shape) : isInterval ? 'Interval' : 'Milestone',
    fmt,
    style: shape ? typeOfItem(shape) : 0,
  };
}

interface Props {
  kind?: 'milestone' | 'interval';
  /** An existing marker; a new one is made without it. */
  id?: string;
  /** The day of a new one. */
  date?: string;
}

function ConfigureMarker({ kind = 'milestone', id, date }: Props) {
  const isInterval = kind === 'interval';
  // Kept from the first render, so that saving can tell whether the user picked another type.
  const [before] = useState(() => markerOf(id, isInterval, date));
  const [marker, setMarker] = useState(before);
  const change = (more: Partial<Marker>) => setMarker({ ...marker, ...more });
  const title = isInterval ? 'Configure Interval' : 'Configure Milestone';

  const apply = () => {
    const { date, start, end, text, fmt, style } = marker;
    // Start and finish may be the same day, which makes an interval of one day.
    if (isInterval && end < start) {
      store.showToast('The finish date has to be on or after the start date.', 'error');
      return false;
    }
    // Only the dates that belong to the kind are passed on; the form holds all three, but a
    // milestone must not pick up the start and end it was filled with.
    const dates = isInterval ? { start, end } : { date };
    if (id === undefined) {
      run(isInterval ? 'timelineAddInterval' : 'timelineAddMilestone', { ...dates, text, style, fmt });
      return undefined;
    }
    store.exec(title, (doc, page) => {
      // The shape is looked up again in the page being edited, and nothing happens if it is no
      // longer there.
      const shape = page.shapes[id];
      if (!shape) return;
      // The field holds plain text, so the rich text of the shape is replaced only when the words
      // differ; otherwise its formatting would be lost by merely pressing OK.
      if (text !== plainTextOf(shape)) shape.text = textOf(text);
      Object.assign(shape.sol!, dates);
      // A missing format counts as 'mdy', so leaving that choice alone writes no field.
      if (fmt !== (shape.sol!.fmt ?? 'mdy')) shape.sol!.fmt = fmt;
      if (style !== before.style) setMarkerType(doc, shape, style);
    });
    return undefined;
  };

  return (
    <Dialog title={title} width={400} onOk={apply} testid="milestone">
      {isInterval ? (
        <>
          <FormRow label="Start date">
            <DateField value={marker.start} onChange={start => change({ start })} testid="marker-start" />
          </FormRow>
          <FormRow label="Finish date">
            <DateField value={marker.end} onChange={end => change({ end })} testid="marker-finish" />
          </FormRow>
        </>
      ) : (
        <FormRow label="Milestone date">
          <DateField value={marker.date} onChange={date => change({ date })} testid="marker-date" />
        </FormRow>
      )}
      <FormRow label="Description">
        <TextField value={marker.text} onChange={text => change({ text })} autofocus testid="marker-text" />
      </FormRow>
      <FormRow label="Date format">
        <Select value={marker.fmt} options={dateOptions()} onChange={fmt => change({ fmt })} />
      </FormRow>
      <FormRow label="Type">
        <Select
          value={marker.style}
          options={isInterval ? INTERVAL_TYPES : MILESTONE_TYPES}
          onChange={style => change({ style })}
          testid="marker-type"
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('milestone', ConfigureMarker);
