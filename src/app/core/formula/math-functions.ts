import type { Call, FormulaFunction, FunctionTable } from './call.ts';
import { atDecimals, withoutDust } from './text.ts';
import type { CellValue, FormulaUnit } from './types.ts';
import { fromBase, toBase } from './units.ts';
import { errorValue, numValue } from './value.ts';

/** A function of one number; what has no finite result is "#VALUE!". */
const ofOne =
  (compute: (x: number) => number, keepsUnit = false): FormulaFunction =>
  call => {
    const result = compute(call.number(0));
    return Number.isFinite(result) ? numValue(result, keepsUnit ? call.unit(0) : '') : errorValue('#VALUE!');
  };

const within = (inside: boolean, result: () => CellValue): CellValue => (inside ? result() : errorValue('#VALUE!'));

/** A function over all arguments, in the first unit that says something. */
const ofAll =
  (combine: (numbers: number[]) => number): FormulaFunction =>
  call => {
    const numbers = call.values.map((_, i) => call.number(i));
    let unit: FormulaUnit = '';
    for (let i = 0; i < call.count && !unit; i++) {
      const own = call.unit(i);
      if (own !== 'bool') unit = own;
    }
    return numValue(numbers.length ? combine(numbers) : 0, unit);
  };

/** Rounds the first argument to a multiple of the second, both as they are shown. */
const toMultiple =
  (round: (x: number) => number): FormulaFunction =>
  call => {
    const unit = call.unit(0);
    const multiple = fromBase(call.number(1, 1), call.given(1) ? call.unit(1) : '');
    if (!multiple) return numValue(0, unit);
    const shown = fromBase(call.number(0), unit);
    return numValue(toBase(round(withoutDust(shown / multiple)) * multiple, unit), unit);
  };

const arc = (compute: (x: number) => number) => (call: Call) => {
  const x = call.number(0);
  return within(Math.abs(x) <= 1, () => numValue(compute(x), 'rad'));
};

const TURN = 2 * Math.PI;

export const MATH_FUNCTIONS: FunctionTable = {
  ABS: ofOne(Math.abs, true),
  SIGN: ofOne(Math.sign),
  EXP: ofOne(Math.exp),
  INT: ofOne(x => Math.floor(withoutDust(x)), true),
  INTUP: ofOne(x => Math.ceil(withoutDust(x)), true),
  SQRT: call => {
    const x = call.number(0);
    return within(x >= 0, () => numValue(Math.sqrt(x), call.unit(0)));
  },
  POW: call => numValue(call.number(0) ** call.number(1)),
  LN: call => within(call.number(0) > 0, () => numValue(Math.log(call.number(0)))),
  LOG10: call => within(call.number(0) > 0, () => numValue(Math.log10(call.number(0)))),
  SUM: ofAll(numbers => numbers.reduce((sum, x) => sum + x, 0)),
  MIN: ofAll(numbers => numbers.reduce((a, b) => Math.min(a, b))),
  MAX: ofAll(numbers => numbers.reduce((a, b) => Math.max(a, b))),
  MOD: call => {
    const [x, y] = [call.number(0), call.number(1)];
    return y === 0 ? errorValue('#DIV/0!') : numValue(x - y * Math.floor(withoutDust(x / y)), call.unit(0));
  },
  TRUNC: call => numValue(atDecimals(call.number(0), call.number(1), Math.trunc), call.unit(0)),
  ROUND: call => {
    const unit = call.unit(0);
    return numValue(toBase(atDecimals(fromBase(call.number(0), unit), call.number(1), Math.round), unit), unit);
  },
  CEILING: toMultiple(Math.ceil),
  FLOOR: toMultiple(Math.floor),
  PI: () => numValue(Math.PI),
  RAND: () => numValue(Math.random()),
  MAGNITUDE: call => numValue(Math.hypot(call.number(0) * call.number(1), call.number(2) * call.number(3))),

  SIN: ofOne(Math.sin),
  COS: ofOne(Math.cos),
  TAN: ofOne(Math.tan),
  SINH: ofOne(Math.sinh),
  COSH: ofOne(Math.cosh),
  TANH: ofOne(Math.tanh),
  ASIN: arc(Math.asin),
  ACOS: arc(Math.acos),
  ATAN: call => numValue(Math.atan(call.number(0)), 'rad'),
  ATAN2: call => numValue(Math.atan2(call.number(0), call.number(1)), 'rad'),
  RAD: call => numValue(toBase(call.number(0), 'deg'), 'rad'),
  DEG: call => numValue(fromBase(call.number(0), 'deg')),
  ANG360: call => numValue((((call.number(0) % TURN) + TURN) % TURN) + 0, call.unit(0) || 'deg'),
};
