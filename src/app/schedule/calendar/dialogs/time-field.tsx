import { useFieldName } from '../../../ui/field-name.ts';
import { fieldKeyGuard } from '../../../ui/fields.tsx';
import { isClockTime } from '../clock.ts';

interface Props {
  /** "hh:mm". */
  value: string;
  /** Called for whole times only. */
  onChange: (time: string) => void;
  testid?: string;
}

const QUARTER = 15 * 60;

export function TimeField({ value, onChange, testid }: Props) {
  return (
    <input
      type="time"
      class="field"
      step={QUARTER}
      value={value}
      data-testid={testid}
      {...useFieldName()}
      onInput={event => isClockTime(event.currentTarget.value) && onChange(event.currentTarget.value)}
      onKeyDown={fieldKeyGuard}
    />
  );
}
