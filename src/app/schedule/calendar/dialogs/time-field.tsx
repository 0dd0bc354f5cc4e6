import { dayStart, todayIso } from '../../../lib/days.ts';
import { timeText } from '../../../lib/region.ts';
import { MomentField, type MomentFieldProps } from '../../../ui/moment-field.tsx';
import { clockMinutes, clockText, isClockTime, MINUTES_PER_DAY } from '../clock.ts';

const QUARTER = 15;

const shownTime = (time: string) => {
  const moment = dayStart(todayIso());
  moment.setHours(0, clockMinutes(time));
  const text = timeText(moment);
  // Some languages write what their people don't type.
  return typedTime(text) === time ? text : time;
};

const TYPED = /^(\d{1,2})(?:[:.h\s]?(\d\d))?(?::00)?\s*(?:([ap])\.?\s?m?\.?|uhr|h)?$/i;

/** The time of "14:30", "1430", "14.30", "2:30 PM" or "9". */
export function typedTime(text: string): string | undefined {
  const [, hours, minutes = '00', half] = TYPED.exec(text.trim()) ?? [];
  if (hours === undefined || (half && (+hours < 1 || +hours > 12))) return undefined;
  const hour = half ? (+hours % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : +hours;
  const time = `${String(hour).padStart(2, '0')}:${minutes}`;
  return isClockTime(time) ? time : undefined;
}

/** A field for a time of day, "hh:mm", which shows it as people here write it. */
export const TimeField = (props: MomentFieldProps) => (
  <MomentField
    {...props}
    kind="time"
    show={shownTime}
    read={typedTime}
    step={(time, steps) => clockText((clockMinutes(time) + steps * QUARTER + MINUTES_PER_DAY) % MINUTES_PER_DAY)}
  />
);
