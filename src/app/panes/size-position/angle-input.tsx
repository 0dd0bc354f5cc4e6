import { evalFormulaText } from '../../core/formula/evaluate.ts';
import { errorValue } from '../../core/formula/value.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { fmtAngle } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { withPoints } from '../../lib/typed-number.ts';
import { EntryField } from '../../ui/entry-field.tsx';
import { unreadable } from '../../ui/field-problem.ts';

/** Degrees of a typed angle, which may be a formula; a bare number is in the unit of the settings. */
export function parseAngle(typed: string): number | null {
  const plain = typed.replaceAll('°', ' deg').trim();
  // Commas may stand between arguments, too.
  const text = plain.includes('(') ? plain : withPoints(plain);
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
  disabled?: boolean;
  testid?: string;
}

/** An angle in the unit of the settings. */
export function AngleInput({ value, onChange, disabled, testid }: AngleInputProps) {
  const text = useStoreValue(() => fmtAngle(value));
  const problemOf = (typed: string) => (parseAngle(typed) === null ? unreadable(typed, 'angle') : undefined);
  const enter = (typed: string) => onChange(parseAngle(typed)!);
  return <EntryField text={text} problemOf={problemOf} onEnter={enter} disabled={disabled} testid={testid} />;
}
