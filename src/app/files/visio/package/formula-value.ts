/*
 * Works out what imported formulas give and whether a cell already agrees with the result. A
 * formula is parsed and its tree checked for unknown functions and cells before it is evaluated,
 * so a gap gives `undefined` instead of a misleading value. The comparison asks what setting the
 * value would change in the shape's record and holds those parts against the present ones.
 */
import { cellChange, getCell } from '../../../core/cells/cell.ts';
import { sameCellValue } from '../../../core/cells/evaluation.ts';
import { evalFormula } from '../../../core/cells/formula.ts';
import { FUNCTION_NAMES } from '../../../core/formula/functions.ts';
import { parseFormula } from '../../../core/formula/parse.ts';
import type { CellValue, FormulaNode } from '../../../core/formula/types.ts';
import { isError } from '../../../core/formula/value.ts';
import { type CellTarget, shapeByName } from '../../../core/model/sheet.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { Doc, Page, ResolvedTheme, Shape } from '../../../core/types/index.ts';

const known = new Set(FUNCTION_NAMES);

/** What a formula gives where it stands; nothing when functions or cells are missing for it. */
export function formulaValue(doc: Doc, page: Page, shape: Shape, cell: string, formula: string): CellValue | undefined {
  const target = { t: 'shape', s: shape } as const;
  // Rows of these three sections may be missing from the shape and still have their formula worked
  // out; another cell must be known.
  if (!/^(?:user|prop|scratch)\./i.test(cell) && !getCell(doc, page, target, cell)) return undefined;
  return sheetFormulaValue(doc, page, target, formula);
}

/** The same for any sheet, whatever the cell. */
export function sheetFormulaValue(doc: Doc, page: Page, target: CellTarget, formula: string): CellValue | undefined {
  // Walks the whole tree, so an unknown name rules the formula out even in a branch that
  // evaluation might not take.
  const resolves = (node: FormulaNode): boolean => {
    switch (node.t) {
      case 'call':
        return known.has(node.name.toUpperCase()) && node.args.every(resolves);
      case 'bin':
        return resolves(node.a) && resolves(node.b);
      case 'neg':
      case 'pct':
        return resolves(node.a);
      case 'ref': {
        // Accepted without a lookup, unlike the other references.
        if (/^thetext$/i.test(node.cell)) return true;
        const sheet = node.sheet?.toLowerCase();
        if (sheet === 'thepage') return getCell(doc, page, { t: 'page' }, node.cell) !== undefined;
        if (sheet === 'thedoc') return getCell(doc, page, { t: 'doc' }, node.cell) !== undefined;
        if (sheet === undefined) return getCell(doc, page, target, node.cell) !== undefined;
        const other = shapeByName(page, sheet);
        return other !== undefined && getCell(doc, page, { t: 'shape', s: other }, node.cell) !== undefined;
      }
      default:
        return true;
    }
  };
  try {
    if (!resolves(parseFormula(formula))) return undefined;
  } catch {
    return undefined;
  }
  // Errors in evaluation count as no value too, just like formulas that do not parse.
  const value = evalFormula(doc, page, target, formula);
  return isError(value) ? undefined : value;
}

/** Formulas that give something else every time. */
const IS_RESTLESS = /\b(?:NOW|RAND)\(/i;

/** Whether a cell has what its formula gives, so that the shape stays as it is when formulas are worked out again. */
export function isSettled(
  doc: Doc,
  page: Page,
  shape: Shape,
  cell: string,
  formula: string,
  value: CellValue,
): boolean {
  const target = { t: 'shape', s: shape } as const;
  const held = getCell(doc, page, target, cell);
  // Restless formulas would never agree with a stored value, and a cell that is not there has
  // nothing to compare, so both count as settled.
  if (IS_RESTLESS.test(formula) || !held || sameCellValue(held, value)) return true;
  // No change at all leaves an empty object, for which `every` is true.
  const change = cellChange(doc, page, target, cell, value) ?? {};
  const theme = themeOf(doc, page);
  return Object.entries(change).every(([key, next]) => isNear(shape[key as keyof Shape], next, theme));
}

/** Whether two parts of a record look the same. */
function isNear(a: unknown, b: unknown, theme: ResolvedTheme): boolean {
  // Leaves room for rounding: 1 and 1.00005 are the same, 1 and 1.001 are not.
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 1e-4;
  // Different spellings, such as a theme color and its plain value, are equal when they resolve to
  // the same color.
  if (typeof a === 'string' && typeof b === 'string')
    return a === b || resolveColor(a, theme, a) === resolveColor(b, theme, b);
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return a === b;
  const [one, other] = [a, b] as Record<string, unknown>[];
  // Goes over the keys of both sides, so a part that just one of them has is compared with
  // `undefined` and counts as a difference.
  return Object.keys({ ...one, ...other }).every(key => isNear(one![key], other![key], theme));
}
