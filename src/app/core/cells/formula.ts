import { notBuilt } from '../../lib/not-built.ts';
import type { CellValue } from '../formula/types.ts';
import type { Doc, Page } from '../types/index.ts';
import type { CellTarget } from './sheet.ts';

/** Carries out the action functions of a formula, such as GOTOPAGE; may give a value. */
export type ActionHandler = (target: CellTarget, action: string, args: CellValue[]) => CellValue | undefined;

/** The value of formula text for a sheet; writes nothing and never throws. */
export function evalFormula(_doc: Doc, _page: Page, _target: CellTarget, _text: string): CellValue {
  return notBuilt('evalFormula');
}

/** The same, with the action functions carried out. */
export function evalActionFormula(
  _doc: Doc,
  _page: Page,
  _target: CellTarget,
  _text: string,
  _act: ActionHandler,
): CellValue {
  return notBuilt('evalActionFormula');
}

/**
 * Puts what a person typed into a cell of a draft: a constant is written, a formula is stored and evaluated, and empty
 * text removes the formula. Gives null, or a message for the person when nothing was written.
 */
export function writeCellFormula(
  _doc: Doc,
  _page: Page,
  _target: CellTarget,
  _name: string,
  _text: string,
): string | null {
  return notBuilt('writeCellFormula');
}

/** The text offered for editing a cell, with its "="; empty when the sheet has no such cell. */
export function cellFormulaText(_doc: Doc, _page: Page, _target: CellTarget, _name: string): string {
  return notBuilt('cellFormulaText');
}

export function hasCellFormula(_doc: Doc, _page: Page, _target: CellTarget, _name: string): boolean {
  return notBuilt('hasCellFormula');
}
