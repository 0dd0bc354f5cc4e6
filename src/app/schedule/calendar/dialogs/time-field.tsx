import { MomentField, type MomentFieldProps } from '../../moment-field.tsx';
import { isClockTime } from '../clock.ts';

const QUARTER = 15 * 60;

/** A field for a time of day, "hh:mm". */
export const TimeField = (props: MomentFieldProps) => (
  <MomentField {...props} type="time" step={QUARTER} isWhole={isClockTime} />
);
