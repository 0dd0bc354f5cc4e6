import type { ComponentChildren } from 'preact';
import { useId, useReducer } from 'preact/hooks';
import { RowCaption, useFieldName } from './field-name.ts';
import { asksForField, viewAround } from './field-problem.ts';
import { Icon } from './icon.tsx';
import './fields.css';
import { px } from './px.ts';

export interface FormRowProps {
  label?: ComponentChildren;
  /** The control takes the full row, under its label. */
  wide?: boolean;
  children?: ComponentChildren;
}

/** A caption and its control, which it names for screen readers. */
export function FormRow({ label, wide, children }: FormRowProps) {
  const id = useId();
  return (
    <div class={wide ? 'form-row wide' : 'form-row'}>
      <div id={id} class="form-label" onClick={focusControl}>
        {label}
      </div>
      <div class="form-control">
        <RowCaption.Provider value={id}>{children}</RowCaption.Provider>
      </div>
    </div>
  );
}

/** A click on a caption goes to its control, as a click on a label does. */
function focusControl(event: MouseEvent): void {
  const row = (event.currentTarget as Element).parentElement;
  row?.querySelector<HTMLElement>('.form-control :is(input, select, textarea, button)')?.focus();
}

/**
 * For a control that the user has changed: draws it again after `onChange`, so that it shows what holds where the change was
 * refused, as on a locked layer.
 */
export function useAnswered<T>(onChange: (value: T) => void): (value: T) => void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  return value => {
    onChange(value);
    redraw(undefined);
  };
}

export interface CheckboxProps {
  label?: ComponentChildren;
  /** Null for some of several things. */
  checked: boolean | null;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  autofocus?: boolean;
  testid?: string;
}

export function Checkbox({ label, checked, onChange, disabled, autofocus, testid }: CheckboxProps) {
  const change = useAnswered(onChange);
  return (
    <label class="choice">
      <input
        type="checkbox"
        checked={checked ?? false}
        indeterminate={checked === null}
        disabled={disabled}
        autofocus={autofocus}
        data-testid={testid}
        onChange={event => change(event.currentTarget.checked)}
      />
      <span>{label}</span>
    </label>
  );
}

/** A value and its caption, in lists with a picture before that. */
export type Option<T> = readonly [value: T, caption: string, picture?: ComponentChildren];

export interface SelectProps<T> {
  /** Found among the options as text. */
  value: T | null | undefined;
  options: readonly Option<T>[];
  /** Gets the option's own value: a number stays one. */
  onChange: (value: T) => void;
  /** Options that can't be chosen now. */
  isOff?: (value: T) => boolean;
  width?: number | string;
  testid?: string;
  disabled?: boolean;
  label?: string;
}

export function Select<T extends string | number | boolean>(props: SelectProps<T>) {
  const { value, options, onChange, isOff, width, testid, disabled, label } = props;
  const at = options.findIndex(([option]) => String(option) === String(value));
  const change = useAnswered(onChange);
  return (
    <span class="select-box" style={{ width: px(width) }}>
      <select
        class="select"
        value={at}
        disabled={disabled}
        data-testid={testid}
        {...useFieldName(label)}
        // In the open list Enter and Escape are for that, and not for the dialog.
        onKeyDown={event => event.target instanceof HTMLOptionElement && event.stopPropagation()}
        onChange={event => {
          const option = options[event.currentTarget.selectedIndex];
          if (option) change(option[0]);
        }}
      >
        {options.map(([option, caption, picture], index) => (
          <option key={String(option)} value={index} disabled={isOff?.(option)}>
            {picture}
            {caption}
          </option>
        ))}
      </select>
      <Icon name="chevronDown" size={10} />
    </span>
  );
}

export interface RadioGroupProps<T> {
  value: T | null | undefined;
  options: readonly Option<T>[];
  onChange: (value: T) => void;
  /** Groups the buttons; unique by itself when missing. */
  name?: string;
}

export function RadioGroup<T extends string | number | boolean>({
  value,
  options,
  onChange,
  name,
}: RadioGroupProps<T>) {
  const id = useId();
  const change = useAnswered(onChange);
  return (
    <div class="radio-group" role="radiogroup" {...useFieldName()}>
      {options.map(([option, caption]) => (
        <label class="choice" key={String(option)}>
          <input type="radio" name={name ?? id} checked={option === value} onChange={() => change(option)} />
          <span>{caption}</span>
        </label>
      ))}
    </div>
  );
}

export interface TabStripProps<T extends string> {
  /** What the tabs are of, for screen readers. */
  label?: string;
  tabs: readonly Option<T>[];
  value: T;
  onChange: (id: T) => void;
}

/**
 * A row of tabs; the arrow keys, Home and End go from one to the next. A field whose text can't be taken is asked for first: it
 * would go with its tab.
 */
export function TabStrip<T extends string>({ label, tabs, value, onChange }: TabStripProps<T>) {
  const goTo = (id: T, strip: Element) => {
    const view = viewAround(strip);
    if (!view || !asksForField(view)) onChange(id);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const at = tabs.findIndex(([id]) => id === value);
    const to = {
      ArrowRight: (at + 1) % tabs.length,
      ArrowLeft: (at - 1 + tabs.length) % tabs.length,
      Home: 0,
      End: tabs.length - 1,
    }[event.key];
    const next = to === undefined ? undefined : tabs[to];
    if (!next) return;
    event.preventDefault();
    (event.currentTarget as Element).querySelectorAll('button')[to!]?.focus();
    goTo(next[0], event.currentTarget as Element);
  };
  return (
    <div class="tab-strip" role="tablist" aria-label={label} onKeyDown={onKeyDown}>
      {tabs.map(([id, caption]) => (
        <button
          type="button"
          key={id}
          role="tab"
          aria-selected={id === value}
          tabIndex={id === value ? 0 : -1}
          data-testid={`tab-${id}`}
          onClick={event => goTo(id, event.currentTarget)}
        >
          {caption}
        </button>
      ))}
    </div>
  );
}

/** A part of a form under a heading. */
export function GroupBox({ title, children }: { title?: ComponentChildren; children?: ComponentChildren }) {
  return (
    <fieldset class="group-box">
      {title && <legend>{title}</legend>}
      {children}
    </fieldset>
  );
}
