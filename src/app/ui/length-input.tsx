import { useStoreValue } from '../core/store/use-store.ts';
import { fmtLen, type Measured, parseLen } from '../core/view/units.ts';
import { EntryField, type EntryFieldProps } from './entry-field.tsx';

export interface LengthInputProps extends Omit<EntryFieldProps, 'text' | 'onEnter'> {
  /** Inches; an empty box for null. */
  value: number | null;
  /** Gets inches when the user has finished a length. */
  onChange: (inches: number) => void;
  /** What it is measured in, in place of the current page. */
  measure?: Measured;
}

/** A length in the units and the scale of the current page. It also reads sums, other units, and feet and inches. */
export function LengthInput({ value, onChange, measure, width = 80, ...rest }: LengthInputProps) {
  const page = useStoreValue(store => measure ?? store.docPage);
  const enter = (typed: string) => {
    const inches = parseLen(page, typed);
    if (inches !== null && Number.isFinite(inches)) onChange(inches);
  };
  const text = value === null || !Number.isFinite(value) ? '' : fmtLen(page, value);
  return <EntryField {...rest} text={text} width={width} onEnter={enter} />;
}
