import { createContext } from 'preact';
import { getCell } from '../../core/cells/cell.ts';
import { cellFormulaText, evalFormula, hasCellFormula, writeCellFormula } from '../../core/cells/formula.ts';
import { valueToFormula } from '../../core/formula/text.ts';
import { UNIT_ABBREVIATIONS } from '../../core/formula/units.ts';
import { isError } from '../../core/formula/value.ts';
import type { CellTarget } from '../../core/model/sheet.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { decimalSign } from '../../lib/region.ts';
import { noteStep } from '../../ui/commands.ts';
import { currentSheetTarget, editSheet } from './sheet-target.ts';

/** What the cells of the window share. */
export interface SheetState {
  target: CellTarget;
  /** Cells show their formulas in place of their values. */
  formulas: boolean;
  selected: string | null;
  select: (cell: string) => void;
  /** Writes what was typed into a cell; false when it was refused, which the window then tells. */
  commit: (cell: string, text: string) => boolean;
}

export const Sheet = createContext<SheetState | null>(null);

/** The text offered for editing a cell, from the drawing as it is now. */
export function formulaOf(target: CellTarget, cell: string): string {
  const now = currentSheetTarget(store.docPage, target);
  return now ? cellFormulaText(store.doc, store.docPage, now, cell) : '';
}

export interface ShownCell {
  text: string;
  hasFormula: boolean;
  isError: boolean;
}

/** What a cell shows while nobody types in it. */
export function shownCell(target: CellTarget, cell: string, formulas: boolean): ShownCell {
  const { doc, docPage } = store;
  const hasFormula = hasCellFormula(doc, docPage, target, cell);
  const formula = formulas || hasFormula ? cellFormulaText(doc, docPage, target, cell) : '';
  if (formulas) return { text: formula, hasFormula, isError: false };
  const value = hasFormula ? evalFormula(doc, docPage, target, formula.slice(1)) : getCell(doc, docPage, target, cell);
  return { text: value ? valueToFormula(value, 4) : '', hasFormula, isError: value !== undefined && isError(value) };
}

/** Cells that have no unit but that of what is typed into them. */
const OWN_UNIT = /^(?:user|scratch)\./i;
/** Numbers as people type them: "30", "12,5", "14 1/2". */
const PLAIN_NUMBER = /^\s*(?:=?\s*[+-]?(?:\d[\d.,]*|[.,]\d+)|[+-]?\d+(?:\s+\d+)?\/\d+)\s*$/;

/** A number without a unit is meant in the one that the cell shows: 30 as an angle is 30 deg, not 30 radians. */
function inUnitOfCell(doc: Doc, page: Page, target: CellTarget, cell: string, text: string): string {
  if (!PLAIN_NUMBER.test(text) || OWN_UNIT.test(cell)) return text;
  const value = getCell(doc, page, target, cell);
  const unit = value?.k === 'n' && UNIT_ABBREVIATIONS[value.u];
  return unit ? `${text} ${unit}` : text;
}

const QUOTED_OR_COMMAS = /"(?:[^"]|"")*"|(?<![\w.,])\d+(?:,\d+)+/g;

const CALL = /[\p{L}\p{N}_]\s*\(/u;
/** Functions with one argument, which have no commas of their own. */
const CALLS_OF_ONE = /\b(?:(?:THEME)?GUARD|ABS|INT|INTUP|SQRT|SIN|COS|TAN|EXP|LN|LOG10|DEG|RAD|NOT)\s*\(/gi;

/**
 * A typed formula with points in its numbers. Where people write 2,5 they part arguments by semicolons: a formula whose
 * functions take several and that has none has commas between arguments.
 */
export function withPoints(text: string): string {
  const bare = text.replace(/"[^"]*"/g, '');
  if (decimalSign() !== ',' || (!bare.includes(';') && CALL.test(bare.replace(CALLS_OF_ONE, '(')))) return text;
  return text.replace(QUOTED_OR_COMMAS, part => (/^\d+,\d+$/.test(part) ? part.replace(',', '.') : part));
}

/** Writes what was typed into a cell; gives a message when it was refused. */
export function writeSheetCell(sheet: CellTarget, cell: string, text: string): string | null {
  const shown = currentSheetTarget(store.docPage, sheet);
  const formula = shown ? inUnitOfCell(store.doc, store.docPage, shown, cell, withPoints(text)) : text;
  let refusal: string | null = null;
  const write = (doc: Doc, page: Page, target: CellTarget) => {
    refusal = writeCellFormula(doc, page, target, cell, formula);
  };
  // Macros hear of an edit before it is made, and only of one that will be.
  update(store.docPage, page => {
    const target = currentSheetTarget(page, sheet);
    if (target?.t === 'shape') write(store.doc, page, target);
  });
  if (refusal === null) noteStep('setCellFormula', { cell, formula, ...(sheet.t !== 'shape' && { sheet: sheet.t }) });
  editSheet('Edit ShapeSheet', write, sheet);
  return refusal;
}
