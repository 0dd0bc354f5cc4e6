import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from '../core/geometry/rect.ts';
import { numberText } from '../lib/region.ts';
import { typedNumber } from '../lib/typed-number.ts';
import './fields.css';
import { fieldKeyGuard } from './field-keys.ts';
import { useFieldName } from './field-name.ts';
import { keepsProblem, type Limits, numberProblem, setProblem } from './field-problem.ts';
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
  /** Called when the field is left. */
  onLeave?: () => void;
  /** The name for screen readers where no label stands beside the field. */
  label?: string;
  /** Id of a `datalist` whose entries are offered. */
  list?: string;
  /** Why the text can't be taken, if so: OK then asks for another. */
  problem?: string;
}

export function TextField(props: TextFieldProps) {
  const {
    value,
    onChange,
    width,
    onEnter,
    onLeave,
    multiline,
    rows = 4,
    testid,
    label,
    list,
    problem,
    ...rest
  } = props;
  const input = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    if (input.current) setProblem(input.current, problem);
  }, [problem]);
  const shared = {
    ...rest,
    class: 'field',
    value,
    'data-testid': testid,
    ...useFieldName(label),
    style: { width: px(width) },
    onBlur: onLeave,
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
      ref={input}
      type="text"
      {...shared}
      list={list}
      spellcheck={false}
      onInput={e => onChange(e.currentTarget.value)}
      onKeyDown={onKeyDown}
    />
  );
}

/** Numbers outside of the limits aren't taken. */
export interface NumberFieldProps extends Limits {
  /** Nothing is shown for a value that is not finite. */
  value: number | null | undefined;
  /** Called at every edit that makes a number within the limits. */
  onChange: (value: number) => void;
  /** What an arrow key adds. */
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

const shownNumber = (value: number | null | undefined): string => (Number.isFinite(value) ? numberText(value!, 4) : '');

export function NumberField(props: NumberFieldProps) {
  const { value, onChange, min, max, above, whole, step = 1, width = 80, suffix, testid, disabled, label } = props;
  const input = useRef<HTMLInputElement>(null);
  // What is being typed stays as it is while it means the value, "1.0" on the way to "1.05", or isn't taken yet: "0." on the
  // way to "0.5" where nothing may be 0.
  const [typed, setTyped] = useState<Typed | null>(null);
  const isTaken = typed !== null && Object.is(typed.value, value);
  if (isTaken) typed.before = value;
  const isShown = isTaken || (typed !== null && Object.is(typed.before, value));
  const text = isShown ? typed!.text : shownNumber(value);

  const problemOf = (text: string): string | undefined =>
    text === shownNumber(value) ? undefined : numberProblem(text, { min, max, above, whole });
  const problem = isShown ? problemOf(text) : undefined;
  useLayoutEffect(() => setProblem(input.current!, problem), [problem]);

  const enter = (text: string) => {
    const number = problemOf(text) === undefined ? typedNumber(text) : null;
    setTyped({ text, value: number ?? value, before: value });
    if (number !== null) onChange(number);
  };
  const field = (
    <input
      ref={input}
      type="text"
      inputmode="decimal"
      role="spinbutton"
      aria-valuenow={value ?? undefined}
      aria-valuemin={min}
      aria-valuemax={max}
      class="field"
      value={text}
      disabled={disabled}
      spellcheck={false}
      data-testid={testid}
      {...useFieldName(label)}
      style={{ width: px(width) }}
      onInput={event => enter(event.currentTarget.value)}
      onBlur={event => {
        if (!problem || !keepsProblem(event.currentTarget, problem)) setTyped(null);
      }}
      onKeyDown={event => {
        const way = { ArrowUp: 1, ArrowDown: -1 }[event.key];
        if (way) {
          event.preventDefault();
          const next = (typedNumber(event.currentTarget.value) ?? value ?? 0) + way * step;
          enter(shownNumber(clamp(next, min ?? next, max ?? next)));
        }
        fieldKeyGuard(event);
      }}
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
