import { type FunctionTable, isGiven, type LazyFunction, truth } from './call.ts';
import { toNumber } from './text.ts';
import type { CellValue, FormulaNode } from './types.ts';
import { boolValue, errorValue, isError, numValue, textValue } from './value.ts';

/** An error test: whether the first argument is an error of the code, or any error. */
const errorTest =
  (code?: string): LazyFunction =>
  (args, context, evaluate) => {
    const value = args[0] ? evaluate(args[0], context) : numValue(0);
    return boolValue(isError(value) && (code === undefined || value.v === code));
  };

function reference(node: FormulaNode | undefined): CellValue {
  if (node?.t === 'ref') return { k: 'r', cell: node.cell, ...(node.sheet !== undefined && { sheet: node.sheet }) };
  // Its own cells may also be named in a text.
  return node?.t === 'str' && /^[a-z][\w.]*$/i.test(node.v) ? { k: 'r', cell: node.v } : errorValue('#REF!');
}

const setCell: LazyFunction = ([target, value], context, evaluate) => {
  const cell = target?.t === 'call' && target.name === 'GETREF' ? reference(target.args[0]) : reference(target);
  if (isError(cell)) return cell;
  const written = value ? evaluate(value, context) : textValue('');
  return context.act?.('SETF', [cell, written]) ?? numValue(0);
};

export const LAZY_FUNCTIONS: Readonly<Record<string, LazyFunction>> = {
  IF: ([condition, then, otherwise], context, evaluate) => {
    const value = condition ? evaluate(condition, context) : numValue(0);
    const number = toNumber(value);
    if (typeof number !== 'number') return number;
    if (number) return then ? evaluate(then, context) : textValue('');
    return isGiven(otherwise) ? evaluate(otherwise, context) : boolValue(false);
  },
  IFERROR: ([value, fallback], context, evaluate) => {
    const result = value ? evaluate(value, context) : textValue('');
    if (!isError(result)) return result;
    return fallback ? evaluate(fallback, context) : textValue('');
  },
  ISERR: errorTest(),
  ISERROR: errorTest(),
  ISERRNA: errorTest('#N/A'),
  ISERRVALUE: errorTest('#VALUE!'),
  GETREF: ([cell]) => reference(cell),
  SETF: setCell,
  SETATREF: setCell,
  DEPENDSON: () => numValue(0),
};

export const LOGIC_FUNCTIONS: FunctionTable = {
  AND: call => boolValue(call.values.every(value => truth(value) === true)),
  OR: call => boolValue(call.values.some(value => truth(value) === true)),
  NOT: call => boolValue(call.number(0) === 0),
  GUARD: call => call.values[0] ?? numValue(0),
  THEMEGUARD: call => call.values[0] ?? numValue(0),
  BOUND: call => {
    if (call.count < 5) return call.values[0] ?? numValue(0);
    const value = call.number(0);
    const result = (v: number) => numValue(v, call.unit(0));
    if (call.number(2)) return result(value);

    const ranges: [low: number, high: number][] = [];
    for (let i = 3; i + 1 < call.count; i += 2) {
      const [a, b] = [call.number(i), call.number(i + 1)];
      ranges.push(a <= b ? [a, b] : [b, a]);
    }
    if (call.number(1)) {
      const excluding = ranges.find(([low, high]) => value > low && value < high);
      if (!excluding) return result(value);
      const [low, high] = excluding;
      return result(value - low <= high - value ? low : high);
    }
    if (ranges.some(([low, high]) => value >= low && value <= high)) return result(value);
    return result(ranges.flat().reduce((best, end) => (Math.abs(end - value) < Math.abs(best - value) ? end : best)));
  },
};
