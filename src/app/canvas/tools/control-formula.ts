import { rounded } from '../../lib/round.ts';

const startsWith = (name: string) => new RegExp(`^\\s*${name}\\s*\\(`, 'i');
const GUARD = startsWith('GUARD');
const BOUND = startsWith('BOUND');

/** Whether a cell keeps its formula whatever the user drags. */
export const isGuarded = (formula: string | undefined): boolean => formula !== undefined && GUARD.test(formula);

const number = (value: number) => String(rounded(value, 6));

/**
 * The formula that keeps a control handle where it was dropped when the shape's size changes: in proportion, from the
 * middle, from the far edge, or at its distance from the near edge.
 */
export function controlFormula(
  behaviour: number,
  at: number,
  size: number,
  sizeName: 'Width' | 'Height',
  old?: string,
): string {
  const expression = place(behaviour % 5, at, size, sizeName);
  return old !== undefined && BOUND.test(old) ? replaceFirstArg(old, expression) : expression;
}

function place(behaviour: number, at: number, size: number, sizeName: string): string {
  if (behaviour === 2) return `${number(at)} in`;
  if (behaviour === 3) {
    const off = at - size / 2;
    return `${sizeName}*0.5${off < 0 ? '-' : '+'}${number(Math.abs(off))} in`;
  }
  if (behaviour === 4) return `${sizeName}-${number(size - at)} in`;
  return `${sizeName}*${number(size ? at / size : 0)}`;
}

/** The formula with the first argument of its outermost function replaced; a formula without one is replaced whole. */
function replaceFirstArg(formula: string, argument: string): string {
  const open = formula.indexOf('(');
  let depth = 0;
  let isQuoted = false;
  for (let i = open + 1; open >= 0 && i < formula.length; i++) {
    const char = formula[i];
    if (char === '"') isQuoted = !isQuoted;
    if (isQuoted) continue;
    if (depth === 0 && (char === ',' || char === ')')) {
      return formula.slice(0, open + 1) + argument + formula.slice(i);
    }
    if (char === '(') depth++;
    else if (char === ')') depth--;
  }
  return argument;
}
