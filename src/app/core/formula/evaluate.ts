import { callFunction } from './functions.ts';
import { parseFormula } from './parse.ts';
import { toNumber, valueText } from './text.ts';
import type { CellValue, EvalContext, FormulaNode, FormulaUnit } from './types.ts';
import { boolValue, errorValue, failureValue, isError, numValue, pickUnit, textValue, unitOf } from './value.ts';

/** The value of a tree. */
function evaluateNode(node: FormulaNode, context: EvalContext): CellValue {
  switch (node.t) {
    case 'num':
      return finite(numValue(node.v, node.u));
    case 'str':
      return textValue(node.v);
    case 'ref':
      if (node.sheet === undefined && node.cell.toUpperCase() === 'THETEXT') {
        return context.info?.('text') ?? textValue('');
      }
      return context.ref(node.sheet, node.cell);
    case 'neg': {
      const value = evaluateNode(node.a, context);
      const number = toNumber(value);
      return typeof number === 'number' ? numValue(-number, unitOf(value)) : number;
    }
    case 'pct': {
      const number = toNumber(evaluateNode(node.a, context));
      return typeof number === 'number' ? numValue(number / 100, '%') : number;
    }
    case 'bin': {
      const a = evaluateNode(node.a, context);
      return finite(applyOperator(node.op, a, evaluateNode(node.b, context)));
    }
    case 'call':
      return finite(callFunction(node.name, node.args, context, evaluateNode));
  }
}

function evalNodeSafely(node: FormulaNode, context: EvalContext): CellValue {
  try {
    return evaluateNode(node, context);
  } catch (failure) {
    return failureValue(failure);
  }
}

/** The value of formula text; "#NAME?" when it does not parse. Never throws. */
export function evalFormulaText(text: string, context: EvalContext): CellValue {
  let node: FormulaNode;
  try {
    node = parseFormula(text);
  } catch {
    return errorValue('#NAME?');
  }
  return evalNodeSafely(node, context);
}

/** A text of more letters is none that anybody reads: cells that double each other's would fill the memory. */
const LONGEST_TEXT = 100_000;

/** Numbers that overflowed or never were one, and endless texts, would spoil any cell they reach. */
function finite(value: CellValue): CellValue {
  const isEndless = value.k === 'n' ? !Number.isFinite(value.v) : value.k === 's' && value.v.length > LONGEST_TEXT;
  return isEndless ? errorValue('#VALUE!') : value;
}

function applyOperator(op: string, a: CellValue, b: CellValue): CellValue {
  if (op === '&') {
    if (isError(a)) return a;
    return isError(b) ? b : finite(textValue(valueText(a) + valueText(b)));
  }
  if (op === '=' || op === '<' || op === '>' || op === '<>' || op === '<=' || op === '>=') return compare(op, a, b);

  const x = toNumber(a);
  if (typeof x !== 'number') return x;
  const y = toNumber(b);
  if (typeof y !== 'number') return y;
  const [u, w] = [unitOf(a), unitOf(b)];
  switch (op) {
    case '+':
      if (u === 'date' || w === 'date') return numValue(x + y, 'date');
      return numValue(x + y, u === '%' && w ? w : pickUnit(u, w));
    case '-':
      return numValue(x - y, u === 'date' && w === 'date' ? '' : pickUnit(u, w));
    case '*':
      return numValue(x * y, measure(u) || measure(w) || (u === '%' && w === '%' ? '%' : ''));
    case '/':
      if (y === 0) return errorValue('#DIV/0!');
      return numValue(x / y, u && w && u !== '%' && w !== '%' ? '' : measure(u));
    case '^':
      return numValue(x ** y);
    default:
      return errorValue('#VALUE!');
  }
}

/** A unit that says what is measured; percentages and truth values only scale. */
const measure = (unit: FormulaUnit): FormulaUnit => (unit === '%' || unit === 'bool' ? '' : unit);

function compare(op: string, a: CellValue, b: CellValue): CellValue {
  if (isError(a)) return a;
  if (isError(b)) return b;
  let order: number;
  if (a.k === 's' && b.k === 's') {
    const [x, y] = [a.v.toLowerCase(), b.v.toLowerCase()];
    order = x < y ? -1 : x > y ? 1 : 0;
  } else if (a.k === 'c' && b.k === 'c') {
    order = a.v.toLowerCase() === b.v.toLowerCase() ? 0 : 1;
  } else {
    const [x, y] = [toNumber(a), toNumber(b)];
    if (typeof x === 'number' && typeof y === 'number') {
      const tolerance = 1e-9 * Math.max(1, Math.abs(x), Math.abs(y));
      order = Math.abs(x - y) <= tolerance ? 0 : x - y;
    } else if (op === '=' || op === '<>') {
      order = valueText(a) === valueText(b) ? 0 : 1;
    } else {
      return errorValue('#VALUE!');
    }
  }
  switch (op) {
    case '=':
      return boolValue(order === 0);
    case '<>':
      return boolValue(order !== 0);
    case '<':
      return boolValue(order < 0);
    case '>':
      return boolValue(order > 0);
    case '<=':
      return boolValue(order <= 0);
    default:
      return boolValue(order >= 0);
  }
}
