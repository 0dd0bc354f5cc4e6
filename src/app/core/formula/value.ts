import type { CellValue, ErrorCode, ErrorValue, FormulaUnit, NumberValue } from './types.ts';

export const numValue = (v: number, u: FormulaUnit = ''): NumberValue => ({ k: 'n', v, u });
export const textValue = (v: string): CellValue => ({ k: 's', v });
export const errorValue = (v: ErrorCode): ErrorValue => ({ k: 'e', v });
export const boolValue = (v: boolean): NumberValue => ({ k: 'n', v: v ? 1 : 0, u: 'bool' });
/** A colour: "#" and six hexadecimal digits, or a theme colour reference. */
export const colorValue = (v: string): CellValue => ({ k: 'c', v });

export const isError = (value: CellValue): value is ErrorValue => value.k === 'e';

/** The error that a failed evaluation stands for: a code thrown as the message, else "#VALUE!". */
export function failureValue(failure: unknown): ErrorValue {
  const message = failure instanceof Error ? failure.message : '';
  return errorValue(message.startsWith('#') ? (message as ErrorCode) : '#VALUE!');
}

export function firstError(values: readonly CellValue[]): ErrorValue | undefined {
  return values.find(isError);
}

/** The unit of a result made of two values: the first that says something. */
export function pickUnit(a: FormulaUnit, b: FormulaUnit): FormulaUnit {
  if (a && a !== 'bool') return a;
  return b && b !== 'bool' ? b : '';
}

export const unitOf = (value: CellValue | undefined): FormulaUnit => (value?.k === 'n' ? value.u : '');
