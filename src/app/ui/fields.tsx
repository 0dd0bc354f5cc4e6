import { useState } from 'preact/hooks';
import { rounded } from '../lib/round.ts';
import './fields.css';
import { fieldKeyGuard } from './field-keys.ts';
import { useFieldName } from './field-name.ts';
import { px } from './px.ts';

export { fieldKeyGuard };

type Width = number | string;

export interface TextFieldProps {
  value: string;
  /** Gets the whole text on every edit. */
  onChange: (text: string) => void;
  width?: Width;
  placeholder?: string;
  testid?: string;
  autofocus?: boolean;
  /** Takes Enter, which then doesn't press OK. */
  onEnter?: () => void;
  multiline?: boolean;
  rows?: number;
  disabled?: boolean;
  /** The name for screen readers where no label stands beside the field. */
  label?: string;
  /** Id of a `datalist` whose entries are offered. */
  list?: string;
}

export function TextField(props: TextFieldProps) {
  const { value, onChange, width, onEnter, multiline, rows = 4, testid, label, list, ...rest } = props;
  const shared = {
    ...rest,
    class: 'field',
    value,
    'data-testid': testid,
    ...useFieldName(label),
    style: { width: px(width) },
  };
  if (multiline) {
    return (
      <textarea {...shared} rows={rows} onInput={e => onChange(e.currentTarget.value)} onKeyDown={fieldKeyGuard} />
    );
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !onEnter || event.isComposing) return fieldKeyGuard(event);
    event.preventDefault();
    event.stopPropagation();
    onEnter();
  };
  return (
    <input
      type="text"
      {...shared}
      list={list}
      spellcheck={false}
      onInput={e => onChange(e.currentTarget.value)}
      onKeyDown={onKeyDown}
    />
  );
}

export interface NumberFieldProps {
  /** Nothing is shown for a value that is not finite. */
  value: number | null | undefined;
  /** Called for finite numbers only. Typed numbers may lie outside of `min` and `max`. */
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  step?: number;
  width?: Width;
  /** Stands after the field, such as "%". */
  suffix?: string;
  testid?: string;
  disabled?: boolean;
  label?: string;
}

interface Typed {
  text: string;
  value: number | null | undefined;
  /** The field's value while it hasn't taken the typed one. */
  before: number | null | undefined;
}

const shownNumber = (value: number | null | undefined): string =>
  Number.isFinite(value) ? String(rounded(value!, 4)) : '';

export function NumberField(props: NumberFieldProps) {
  const { value, onChange, step = 1, width = 80, suffix, testid, label, ...rest } = props;
  // What is being typed stays as it is while it means the value, "1.0" on the way to "1.05", or isn't taken yet: "0." on the
  // way to "0.5" where nothing may be 0.
  const [typed, setTyped] = useState<Typed | null>(null);
  const isTaken = typed !== null && Object.is(typed.value, value);
  if (isTaken) typed.before = value;
  const isShown = isTaken || (typed !== null && Object.is(typed.before, value));
  const name = useFieldName(label);
  const field = (
    <input
      {...rest}
      type="number"
      class="field"
      step={step}
      value={isShown ? typed!.text : shownNumber(value)}
      data-testid={testid}
      {...name}
      style={{ width: px(width) }}
      onInput={event => {
        const { value: text } = event.currentTarget;
        const number = text === '' ? Number.NaN : Number(text);
        setTyped({ text, value: Number.isFinite(number) ? number : value, before: value });
        if (Number.isFinite(number)) onChange(number);
      }}
      onBlur={() => setTyped(null)}
      onKeyDown={fieldKeyGuard}
    />
  );
  if (!suffix) return field;
  return (
    <span class="number-field">
      {field}
      <span class="suffix">{suffix}</span>
    </span>
  );
}
