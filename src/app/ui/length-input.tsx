import { useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../core/store/use-store.ts';
import { fmtLen, parseLen } from '../core/view/units.ts';
import { entryKeys } from './field-keys.ts';
import { useFieldName } from './field-name.ts';
import './fields.css';
import { px } from './px.ts';

export interface LengthInputProps {
  /** Inches; an empty box for null. */
  value: number | null;
  /** Gets inches when the user has finished a length. */
  onChange: (inches: number) => void;
  disabled?: boolean;
  width?: number | string;
  testid?: string;
  label?: string;
}

/** A length in the units and the scale of the current page. It also reads sums, other units, and feet and inches. */
export function LengthInput({ value, onChange, disabled, width = 80, testid, label }: LengthInputProps) {
  const page = useStoreValue(store => store.docPage);
  const box = useRef<HTMLInputElement>(null);
  const text = value === null || !Number.isFinite(value) ? '' : fmtLen(page, value);

  // What is being typed stays until the user has finished.
  useLayoutEffect(() => {
    if (document.activeElement !== box.current) box.current!.value = text;
  }, [text]);

  const commit = () => {
    // Taken away while it had the focus: what it was for may be gone too.
    if (!box.current) return;
    const typed = box.current.value;
    box.current.value = text;
    if (typed === text) return;
    const inches = parseLen(page, typed);
    if (inches !== null && Number.isFinite(inches)) onChange(inches);
  };
  return (
    <input
      ref={box}
      type="text"
      class="field"
      disabled={disabled}
      spellcheck={false}
      data-testid={testid}
      style={{ width: px(width) }}
      onBlur={commit}
      onKeyDown={event => entryKeys(event, text, commit)}
      {...useFieldName(label)}
    />
  );
}
