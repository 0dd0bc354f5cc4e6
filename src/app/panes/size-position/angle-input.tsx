import { useLayoutEffect, useRef } from 'preact/hooks';
import { evalFormulaText } from '../../core/formula/evaluate.ts';
import { errorValue } from '../../core/formula/value.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { fmtAngle } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { entryKeys } from '../../ui/field-keys.ts';
import { useFieldName } from '../../ui/field-name.ts';

/** Degrees of a typed angle, which may be a formula; a bare number is in the unit of the settings. */
export function parseAngle(typed: string): number | null {
  const text = typed.replaceAll('°', ' deg').trim();
  const unit = store.settings.unitAngle === 'rad' ? 'rad' : 'deg';
  const formula = /[a-z]/i.test(text) ? text : `(${text})*1 ${unit}`;
  const value = evalFormulaText(formula, { ref: () => errorValue('#REF!') });
  // Formulas count in radians, which leave dust behind.
  return value.k === 'n' && Number.isFinite(value.v) ? rounded((value.v * 180) / Math.PI, 9) : null;
}

export interface AngleInputProps {
  /** Degrees. */
  value: number;
  /** Gets degrees when the user has finished an angle. */
  onChange: (degrees: number) => void;
  testid?: string;
}

/** An angle in the unit of the settings. */
export function AngleInput({ value, onChange, testid }: AngleInputProps) {
  const text = useStoreValue(() => fmtAngle(value));
  const box = useRef<HTMLInputElement>(null);

  // What is being typed stays until the user has finished.
  useLayoutEffect(() => {
    if (document.activeElement !== box.current) box.current!.value = text;
  }, [text]);

  const commit = () => {
    const typed = box.current!.value;
    box.current!.value = text;
    const degrees = typed === text ? null : parseAngle(typed);
    if (degrees !== null) onChange(degrees);
  };
  return (
    <input
      ref={box}
      type="text"
      class="field"
      spellcheck={false}
      data-testid={testid}
      onBlur={commit}
      onKeyDown={event => entryKeys(event, text, commit)}
      {...useFieldName()}
    />
  );
}
