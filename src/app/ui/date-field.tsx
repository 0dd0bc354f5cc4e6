/*
 * Joins a typed date field with a button that opens a calendar. The value belongs to the caller:
 * typed and picked days both go out through `onChange`, and only whether the calendar is open is
 * kept here.
 */
import { useContext, useId, useRef, useState } from 'preact/hooks';
import { addDays, dayParts, isDay, todayIso } from '../lib/days.ts';
import { typedDay } from '../lib/read-days.ts';
import { dayText } from '../lib/region.ts';
import './date-field.css';
import { DayPicker } from './day-picker.tsx';
import { RowCaption } from './field-name.ts';
import { Icon } from './icon.tsx';
import { MomentField, type MomentFieldProps } from './moment-field.tsx';

/** A field for a day, "yyyy-mm-dd": it is typed as people here write dates, or chosen from a calendar. */
export function DateField(props: MomentFieldProps) {
  const { value, onChange, label, testid } = props;
  // Also given to the calendar as `under`: a press on the button then doesn't count as leaving,
  // which would close the calendar just before the click toggles it open again.
  const box = useRef<HTMLSpanElement>(null);
  const caption = useContext(RowCaption);
  const id = useId();
  const [isOpen, setOpen] = useState(false);
  // A value that is no day counts as empty: the field shows nothing, and the calendar starts at
  // today.
  const day = isDay(value) ? value : '';
  // Gives the focus back to the input. `onLeave` closes without this, since the focus belongs
  // elsewhere by then.
  const close = () => {
    setOpen(false);
    box.current?.querySelector('input')?.focus();
  };
  return (
    <span ref={box} class="date-field">
      <MomentField
        {...props}
        value={day}
        kind="date"
        show={dayText}
        read={text => typedDay(text, day ? dayParts(day).year : undefined)}
        step={addDays}
        onOpen={() => setOpen(true)}
      />
      <button
        type="button"
        class="icon-button"
        title="Choose a date"
        id={id}
        aria-label={label ? `${label}: choose a date` : 'Choose a date'}
        aria-labelledby={caption && !label ? `${caption} ${id}` : undefined}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-testid={testid && `${testid}-open`}
        onClick={() => setOpen(!isOpen)}
      >
        <Icon name="calendar" />
      </button>
      {isOpen && (
        <DayPicker
          day={day || todayIso()}
          under={box.current!}
          onPick={picked => {
            // Picking the present day again reports no change. With an empty field `day` is "", so
            // picking today is reported.
            if (picked !== day) onChange(picked);
            close();
          }}
          onClose={close}
          onLeave={() => setOpen(false)}
        />
      )}
    </span>
  );
}
