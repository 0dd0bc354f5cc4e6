import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { ColorRef } from '../../core/types/index.ts';
import { numberText } from '../../lib/region.ts';
import { typedNumber } from '../../lib/typed-number.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { EntryField } from '../../ui/entry-field.tsx';
import { useFieldName } from '../../ui/field-name.ts';
import { numberProblem } from '../../ui/field-problem.ts';
import { FormRow, useAnswered } from '../../ui/form-controls.tsx';
import { Icon } from '../../ui/icon.tsx';
import { useTyping } from '../typing.ts';
import type { Pace } from './format-edits.ts';
import './format-controls.css';

export interface FormatSectionProps {
  title: string;
  /** Whether it is open when it is first shown. */
  open?: boolean;
  children?: ComponentChildren;
}

/** A part of the pane that can be folded away. */
export function FormatSection({ title, open = true, children }: FormatSectionProps) {
  const [isOpen, setOpen] = useState(open);
  // Each shape has fields of its own, so that nothing typed for one is taken for another.
  const shape = useStoreValue(store => store.primary?.id);
  return (
    <section class="format-section">
      <h3>
        <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} size={12} />
          {title}
        </button>
      </h3>
      {isOpen && (
        <div key={shape} class="format-rows" role="group" aria-label={title}>
          {children}
        </div>
      )}
    </section>
  );
}

export interface FormatSliderProps {
  value: number;
  onChange: (value: number, pace?: Pace) => void;
  min?: number;
  max?: number;
  step?: number;
  suffix?: string;
  /** Stands in the place of the number. */
  field?: ComponentChildren;
}

/** A number that is dragged or typed. The drawing shows it while it is dragged; held keys make one step. */
export function FormatSlider(props: FormatSliderProps) {
  const { value, onChange, min = 0, max = 100, step = 1, suffix = '%', field } = props;
  const typing = useTyping();
  const byKey = useRef(false);
  // By Escape, while the pointer still holds the slider.
  const isTakenBack = useRef(false);
  const finish = useAnswered((to: number) => onChange(to, byKey.current ? { merge: typing.merge } : {}));
  const withoutSuffix = (typed: string) => typed.replace(suffix, '');
  return (
    <>
      <input
        type="range"
        class="slider"
        min={min}
        max={max}
        step={step}
        value={value}
        {...useFieldName()}
        onInput={event => {
          if (byKey.current || isTakenBack.current) return;
          onChange(Number(event.currentTarget.value), { goesOn: true });
        }}
        onChange={event => {
          if (isTakenBack.current) event.currentTarget.value = String(value);
          else finish(Number(event.currentTarget.value));
        }}
        onPointerDown={() => {
          byKey.current = false;
          isTakenBack.current = false;
          typing.leave();
        }}
        // Back where it was, it has changed nothing and says nothing.
        onPointerUp={() => setTimeout(() => store.cancelPreview())}
        onKeyDown={event => {
          if (event.key === 'Escape' && store.previewing) {
            event.stopPropagation();
            isTakenBack.current = true;
            store.cancelPreview();
            return;
          }
          // The keys that move it don't move shapes.
          if (!/^(Arrow|Home|End|Page)/.test(event.key)) return;
          event.stopPropagation();
          byKey.current = true;
          isTakenBack.current = false;
        }}
        onBlur={() => typing.leave()}
      />
      {field ?? (
        <>
          <EntryField
            text={numberText(value, 2)}
            problemOf={typed => numberProblem(withoutSuffix(typed), { min, max })}
            onEnter={typed => onChange(typedNumber(withoutSuffix(typed))!)}
          />
          <span class="suffix">{suffix}</span>
        </>
      )}
    </>
  );
}

interface RowProps {
  label: string;
}

export const SliderRow = ({ label, ...slider }: FormatSliderProps & RowProps) => (
  <FormRow label={label}>
    <div class="format-slider">
      <FormatSlider {...slider} />
    </div>
  </FormRow>
);

/** A slider for a fraction that is shown in percent. */
export const PercentRow = ({ value, onChange, ...row }: FormatSliderProps & RowProps) => (
  <SliderRow {...row} value={Math.round(value * 100)} onChange={(to, pace) => onChange(to / 100, pace)} />
);

export interface ColorRowProps extends RowProps {
  value: ColorRef | null | undefined;
  /** Gets null for no colour, which only `none` offers. */
  onChange: (color: ColorRef | null, pace?: Pace) => void;
  none?: boolean;
}

/** A colour; the drawing shows it while any colour is being chosen. */
export const FormatColor = ({ value, onChange, none, label }: ColorRowProps) => (
  <ColorButton
    value={value}
    none={none}
    title={label}
    onPick={color => onChange(color)}
    onTry={color => (color ? onChange(color, { goesOn: true }) : store.cancelPreview())}
  />
);

export const ColorRow = (props: ColorRowProps) => (
  <FormRow label={props.label}>
    <FormatColor {...props} />
  </FormRow>
);
