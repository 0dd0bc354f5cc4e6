import { isDay } from '../lib/days.ts';
import { MomentField, type MomentFieldProps } from './moment-field.tsx';

/** A field for a day, "yyyy-mm-dd". */
export const DateField = (props: MomentFieldProps) => <MomentField {...props} type="date" isWhole={isDay} />;
