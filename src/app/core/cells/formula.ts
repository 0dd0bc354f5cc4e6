import { parseFormula } from '../formula/parse.ts';
import { formulaLiteral, toNumber } from '../formula/text.ts';
import type { CellValue, FormulaNode } from '../formula/types.ts';
import { isError } from '../formula/value.ts';
import type { CellTarget } from '../model/sheet.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { applyChange, cellChange, getCell, setCell } from './cell.ts';
import { type ActionHandler, Evaluation, formulasOf } from './evaluation.ts';
import { canonicalCellName, normalizeControlsName } from './names.ts';
import { keyOf } from './rows.ts';
import { typedLink } from './section-cells.ts';
import { typedValue } from './typed-value.ts';

export type { ActionHandler };

/** The value of formula text for a sheet; writes nothing and never throws. */
export function evalFormula(doc: Doc, page: Page, target: CellTarget, text: string): CellValue {
  return evaluate(doc, page, target, text);
}

/** The same, with the action functions carried out. */
export function evalActionFormula(
  doc: Doc,
  page: Page,
  target: CellTarget,
  text: string,
  act: ActionHandler,
): CellValue {
  return evaluate(doc, page, target, text, act);
}

function evaluate(doc: Doc, page: Page, target: CellTarget, text: string, act?: ActionHandler): CellValue {
  const sheet: CellTarget = target.t === 'shape' ? { t: 'shape', s: plain(target.s) } : target;
  return new Evaluation(plain(doc), plain(page), { act }).formula(sheet, text);
}

/**
 * Puts what a person typed into a cell of a draft, or an action wrote `byFormula`: a constant is written, a formula is
 * stored and evaluated, and empty text removes the formula. Gives null, or a message for the person when nothing was
 * written.
 */
export function writeCellFormula(
  doc: Doc,
  page: Page,
  target: CellTarget,
  cellName: string,
  text: string,
  { byFormula = false } = {},
): string | null {
  const name = canonicalCellName(cellName);
  const body = text.trim().replace(/^=/, '').trim();
  if (!body) {
    storeFormula(doc, page, target, name, undefined);
    return null;
  }

  const typed = typedValue(body);
  let node: FormulaNode | undefined;
  try {
    node = typed ? undefined : parseFormula(body);
  } catch (error) {
    return (error as Error).message;
  }
  if (!/^(?:user|scratch|prop)\./i.test(name) && !getCell(doc, page, target, name)) {
    return `This sheet has no cell named ${name}.`;
  }

  const isConstant = !node || (node.t === 'neg' ? node.a : node).t === 'num' || node.t === 'str';
  if (!isConstant) storeFormula(doc, page, target, name, body);
  const value = typed ?? evalFormula(doc, page, target, body);
  if (isConstant && isError(value)) return `The value is not valid (${value.v}).`;
  const refusal = isConstant && refusalOf(doc, page, target, name, value);
  if (refusal) return `${name} ${refusal} ${body}.`;
  const written = !isError(value) && setCell(doc, page, target, name, value);
  if (!isConstant) return null;
  if (!written) return `${name} can't be changed.`;
  const byHand = !byFormula && target.t === 'shape' && typedLink(target.s, name);
  if (byHand) applyChange(target.s, byHand);
  storeFormula(doc, page, target, name, undefined);
  return null;
}

/** What to say, before its text, of a constant that a cell can't hold; nothing when it holds it. */
function refusalOf(doc: Doc, page: Page, target: CellTarget, name: string, value: CellValue): string | undefined {
  const old = getCell(doc, page, target, name);
  if (old?.k !== 'n' || /^(?:user|scratch|prop)\./i.test(name)) return undefined;
  if (value.k === 's' && typeof toNumber(value) !== 'number') return 'takes a number, not';
  if (value.k !== 'n' || old.u !== 'in' || target.t !== 'shape') return undefined;
  const change = cellChange(doc, page, target, name, value) as Partial<Shape> | undefined;
  const next = change && getCell(doc, page, { t: 'shape', s: { ...target.s, ...change } }, name);
  const isHeld = next?.k !== 'n' || Math.abs(next.v - value.v) <= 1e-3 * Math.max(1, Math.abs(value.v));
  return isHeld ? undefined : "can't be";
}

/** Replaces the formula of a cell; without a text the cell has none. */
function storeFormula(doc: Doc, page: Page, target: CellTarget, name: string, text: string | undefined): void {
  const fx = { ...formulasOf(doc, page, target) };
  const old = keyOf(fx, name);
  if (old !== undefined) delete fx[old];
  if (text !== undefined) fx[name] = text;
  const record = target.t === 'shape' ? target.s : target.t === 'page' ? page : doc;
  applyChange(record, { fx: Object.keys(fx).length ? fx : undefined });
}

/** The text offered for editing a cell, with its "="; empty when the sheet has no such cell. */
export function cellFormulaText(doc: Doc, page: Page, target: CellTarget, name: string): string {
  const formula = cellFormula(doc, page, target, name);
  if (formula !== undefined) return `=${formula}`;
  const value = getCell(doc, page, target, name);
  return value ? `=${formulaLiteral(value)}` : '';
}

export function hasCellFormula(doc: Doc, page: Page, target: CellTarget, name: string): boolean {
  return cellFormula(doc, page, target, name) !== undefined;
}

function cellFormula(doc: Doc, page: Page, target: CellTarget, name: string): string | undefined {
  const formulas = formulasOf(doc, page, target);
  const key = keyOf(formulas, normalizeControlsName(name));
  return key === undefined ? undefined : formulas![key];
}
