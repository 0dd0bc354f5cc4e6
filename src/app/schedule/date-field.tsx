import { isDay } from '../lib/days.ts';
import { useFieldName } from '../ui/field-name.ts';
import { fieldKeyGuard } from '../ui/fields.tsx';

export interface DateFieldProps {
  /** "yyyy-mm-dd", or an empty text. */
  value: string;
  /** Called for whole dates only. */
  onChange: (day: string) => void;
  testid?: string;
  label?: string;
}

export function DateField({ value, onChange, testid, label }: DateFieldProps) {
  return (
    <input
      type="date"
      class="field"
      value={value}
      data-testid={testid}
      {...useFieldName(label)}
      onInput={event => isDay(event.currentTarget.value) && onChange(event.currentTarget.value)}
      onKeyDown={fieldKeyGuard}
    />
  );
}
