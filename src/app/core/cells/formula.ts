import { evalFormulaText } from '../formula/evaluate.ts';
import { parseFormula } from '../formula/parse.ts';
import { formulaLiteral, toNumber } from '../formula/text.ts';
import type { CellValue, FormulaNode } from '../formula/types.ts';
import { errorValue, isError, textValue } from '../formula/value.ts';
import type { CellTarget } from '../model/sheet.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { applyChange, cellChange, getCell, setCell } from './cell.ts';
import { type ActionHandler, Evaluation, formulasOf } from './evaluation.ts';
import { canonicalCellName, namedCell, normalizeControlsName } from './names.ts';
import { keyOf } from './rows.ts';
import { typedLink } from './section-cells.ts';
import { dataFieldRefusal } from './stored.ts';
import { fieldOfCell } from './text-sections.ts';
import { typedDate, typedValue } from './typed-value.ts';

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

/**
 * What a text shows for a formula. Where the formula of a cell that it names can't be worked out, such as on another page,
 * that cell still has its last value.
 */
export function shownFormula(doc: Doc, page: Page, target: CellTarget, text: string): CellValue {
  const value = evalFormula(doc, page, target, text);
  return isError(value) ? new Evaluation(doc, page, { asStored: true }).formula(target, text) : value;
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

  const isDate = fieldOfCell(recordOf(doc, page, target), name)?.type === 'date';
  const typed = (isDate && typedDate(body)) || typedValue(body);
  let node: FormulaNode | undefined;
  try {
    node = typed ? undefined : parseFormula(body);
  } catch (error) {
    return (error as Error).message;
  }
  if (!/^(?:user|scratch|prop)\./i.test(name) && !getCell(doc, page, target, name)) {
    return `This sheet has no cell named ${name}.`;
  }

  if (node?.t === 'ref' && isUnknownWord(doc, page, target, node)) {
    const refusal = refusalOf(doc, page, target, name, textValue(body));
    return refusal ? `${name} ${refusal} ${body}.` : `There is no cell named ${body}. Type "${body}" for this text.`;
  }

  const isConstant = !node || isLiteral(node);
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

const isLiteral = (node: FormulaNode) => (node.t === 'neg' ? node.a : node).t === 'num' || node.t === 'str';

/** Whether a text, with its "=" or without, is the value of a cell alone: 1 in, "text", RGB(255,0,0). */
export function isPlainValue(text: string): boolean {
  const body = text.trim().replace(/^=/, '').trim();
  if (!body) return false;
  if (typedValue(body)) return true;
  try {
    if (isLiteral(parseFormula(body))) return true;
  } catch {
    return false;
  }
  const value = evalFormulaText(body, { ref: () => errorValue('#REF!') });
  return !isError(value) && formulaLiteral(value) === body;
}

/** What to say, before its text, of a constant that a cell can't hold; nothing when it holds it. */
function refusalOf(doc: Doc, page: Page, target: CellTarget, name: string, value: CellValue): string | undefined {
  const field = fieldOfCell(recordOf(doc, page, target), name);
  if (field) return dataFieldRefusal(field, value);
  const old = getCell(doc, page, target, name);
  if (!old || /^(?:user|scratch)\./i.test(name)) return undefined;
  const cell = target.t === 'shape' ? namedCell(name) : undefined;
  if (cell?.refusal) return cell.refusal(value);
  const number = toNumber(value);
  if (old.k === 'n' && typeof number !== 'number') return 'takes a number, not';
  if (old.k !== 'n' || old.u === 'bool' || typeof number !== 'number') return undefined;

  const change = cellChange(doc, page, target, name, value);
  // A cell that would not even take what it has is never written.
  if (!change) return cellChange(doc, page, target, name, old) && "can't be";
  const next = valueAfter(doc, page, target, name, change);
  const tolerance = old.u === 'in' ? 1e-3 : 1e-4;
  const isHeld = next?.k !== 'n' || Math.abs(next.v - number) <= tolerance * Math.max(1, Math.abs(number));
  return isHeld ? undefined : "can't be";
}

/** What a cell would read after a change of its record. */
function valueAfter(doc: Doc, page: Page, target: CellTarget, name: string, change: object): CellValue | undefined {
  if (target.t === 'page') return getCell(doc, { ...page, ...change }, target, name);
  if (target.t === 'doc') return getCell({ ...doc, ...change }, page, target, name);
  return getCell(doc, page, { t: 'shape', s: { ...target.s, ...change } }, name);
}

/** Whether a formula is a single word that names nothing, such as a text without its quotation marks. */
const isUnknownWord = (doc: Doc, page: Page, target: CellTarget, { sheet, cell }: { sheet?: string; cell: string }) =>
  sheet === undefined &&
  /^\w+$/.test(cell) &&
  !getCell(doc, page, target, cell) &&
  isError(evalFormula(doc, page, target, cell));

const recordOf = (doc: Doc, page: Page, target: CellTarget): Doc | Page | Shape =>
  target.t === 'shape' ? target.s : target.t === 'page' ? page : doc;

/** Replaces the formula of a cell; without a text the cell has none. */
function storeFormula(doc: Doc, page: Page, target: CellTarget, name: string, text: string | undefined): void {
  const fx = { ...formulasOf(doc, page, target) };
  const old = keyOf(fx, name);
  if (old !== undefined) delete fx[old];
  if (text !== undefined) fx[name] = text;
  applyChange(recordOf(doc, page, target), { fx: Object.keys(fx).length ? fx : undefined });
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
