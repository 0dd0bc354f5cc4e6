import { notBuilt } from '../../lib/not-built.ts';
import type { CellValue } from '../formula/types.ts';
import type { Doc, Page } from '../types/index.ts';
import type { CellTarget } from './sheet.ts';

/** The value of a cell; nothing when the sheet has no such cell. */
export function getCell(_doc: Doc, _page: Page, _target: CellTarget, _name: string): CellValue | undefined {
  return notBuilt('getCell');
}

/** Writes a cell into the draft's records; gives whether it was written. */
export function setCell(_doc: Doc, _page: Page, _target: CellTarget, _name: string, _value: CellValue): boolean {
  return notBuilt('setCell');
}
