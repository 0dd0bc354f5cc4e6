import { toNumber, valueText } from './text.ts';
import type { CellValue, EvalContext, FormulaNode, FormulaUnit } from './types.ts';
import { isError, unitOf } from './value.ts';

/** One call of a function whose arguments are evaluated. */
export class Call {
  constructor(
    readonly nodes: readonly FormulaNode[],
    readonly values: readonly CellValue[],
    readonly context: EvalContext,
  ) {}

  get count(): number {
    return this.values.length;
  }

  /** Whether an argument is there; "" and nothing between two commas say that it was left out. */
  given(i: number): boolean {
    return isGiven(this.nodes[i]);
  }

  /** An argument as a number in base units; "#VALUE!" is thrown for what is none. */
  number(i: number, fallback = 0): number {
    if (!this.given(i)) return fallback;
    const number = toNumber(this.values[i]!);
    if (typeof number !== 'number') throw new Error('#VALUE!');
    return number;
  }

  text(i: number): string {
    return this.given(i) ? valueText(this.values[i]!) : '';
  }

  unit(i: number): FormulaUnit {
    return unitOf(this.values[i]);
  }
}

export const isGiven = (node: FormulaNode | undefined): node is FormulaNode =>
  node !== undefined && !(node.t === 'str' && node.v === '');

export type FormulaFunction = (call: Call) => CellValue;

/** Functions by upper-case name. */
export type FunctionTable = Readonly<Record<string, FormulaFunction>>;

export type Evaluate = (node: FormulaNode, context: EvalContext) => CellValue;

/** A function that looks at its arguments first and evaluates only what it needs. */
export type LazyFunction = (args: readonly FormulaNode[], context: EvalContext, evaluate: Evaluate) => CellValue;

/** Whether a value counts as true in IF, AND and OR; errors and texts that are no number give nothing. */
export function truth(value: CellValue): boolean | undefined {
  const number = isError(value) ? value : toNumber(value);
  return typeof number === 'number' ? number !== 0 : undefined;
}
