import { useStoreValue } from '../core/store/use-store.ts';
import { fmtLen, type Measured, parseLen } from '../core/view/units.ts';
import { EntryField, type EntryFieldProps } from './entry-field.tsx';
import { type Limits, outsideLimits, unreadable } from './field-problem.ts';

/** Limits are in inches; what lies outside of them isn't taken. */
export interface LengthInputProps extends Omit<EntryFieldProps, 'text' | 'onEnter' | 'problemOf'>, Limits {
  /** Inches; an empty box for null. */
  value: number | null;
  /** Gets inches when the user has finished a length. */
  onChange: (inches: number) => void;
  /** What it is measured in, in place of the current page. */
  measure?: Measured;
}

/** A length in the units and the scale of the current page. It also reads sums, other units, and feet and inches. */
export function LengthInput({ value, onChange, measure, min, max, above, width = 80, ...rest }: LengthInputProps) {
  const page = useStoreValue(store => measure ?? store.docPage);
  const problemOf = (typed: string) => {
    const inches = parseLen(page, typed);
    if (inches === null || !Number.isFinite(inches)) return unreadable(typed, 'length');
    return outsideLimits(inches, { min, max, above }, 'length', limit => fmtLen(page, limit));
  };
  const text = value === null || !Number.isFinite(value) ? '' : fmtLen(page, value);
  const enter = (typed: string) => onChange(parseLen(page, typed)!);
  return <EntryField {...rest} text={text} width={width} problemOf={problemOf} onEnter={enter} />;
}
