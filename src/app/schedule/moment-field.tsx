import { useLayoutEffect, useRef } from 'preact/hooks';
import { useFieldName } from '../ui/field-name.ts';
import { setProblem } from '../ui/field-problem.ts';
import { fieldKeyGuard } from '../ui/fields.tsx';

export interface MomentFieldProps {
  value: string;
  /** Called for whole dates or times only: OK asks for what lacks a part. */
  onChange: (value: string) => void;
  testid?: string;
  label?: string;
}

interface Kind {
  type: 'date' | 'time';
  /** Seconds that an arrow key adds. */
  step?: number;
  isWhole: (value: string) => boolean;
}

/** A field of the browser for a date or a time. */
export function MomentField({ type, step, isWhole, value, onChange, testid, label }: MomentFieldProps & Kind) {
  const input = useRef<HTMLInputElement>(null);
  const check = () => setProblem(input.current!, isWhole(input.current!.value) ? '' : `Enter a ${type}.`);
  // The dialog may have given it another value.
  useLayoutEffect(check);
  return (
    <input
      ref={input}
      type={type}
      step={step}
      class="field"
      value={value}
      data-testid={testid}
      {...useFieldName(label)}
      onInput={event => {
        check();
        if (isWhole(event.currentTarget.value)) onChange(event.currentTarget.value);
      }}
      onKeyDown={fieldKeyGuard}
    />
  );
}
