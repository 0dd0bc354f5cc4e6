/*
 * Rows for the options pages, each tied to one setting. They hold no state: a change goes out
 * through a callback, and the new value comes back with the next props.
 */
import type { ComponentChildren } from 'preact';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { type FlagSetting, LIMITS, type OptionsPage } from './page.ts';

interface SwitchProps extends OptionsPage {
  name: FlagSetting;
  label: ComponentChildren;
}

/**
 * A flag with nothing stored shows as on, so one that is off by default has to arrive as false.
 */
export const Switch = ({ settings, set, name, label }: SwitchProps) => (
  <Checkbox
    label={label}
    checked={settings[name] ?? true}
    onChange={value => set({ [name]: value })}
    testid={`option-${name}`}
  />
);

interface AmountProps extends OptionsPage {
  name: keyof typeof LIMITS;
  label: string;
  suffix?: string;
  /** Shown while nothing is stored. */
  usual?: number;
  step?: number;
}

/**
 * The usual number is only displayed; nothing is stored until the field changes. The name must be
 * a key of LIMITS, so there is a range for each amount.
 */
export function Amount({ settings, set, name, label, suffix, usual, step }: AmountProps) {
  const [min, max] = LIMITS[name];
  return (
    <FormRow label={label}>
      <NumberField
        value={settings[name] ?? usual}
        onChange={value => set({ [name]: value })}
        whole
        min={min}
        max={max}
        step={step}
        suffix={suffix}
        testid={`option-${name}`}
      />
    </FormRow>
  );
}

interface ChoiceProps<T> {
  label: string;
  value: T;
  options: readonly Option<T>[];
  onChange: (value: T) => void;
}

/**
 * Booleans are allowed beside strings, so that a setting such as searchAny gets a real false.
 */
export const Choice = <T extends string | boolean>({ label, value, options, onChange }: ChoiceProps<T>) => (
  <FormRow label={label}>
    <Select value={value} options={options} onChange={onChange} width="100%" />
  </FormRow>
);
