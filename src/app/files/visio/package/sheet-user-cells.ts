import { getCell } from '../../../core/cells/cell.ts';
import { sameCellValue } from '../../../core/cells/evaluation.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { measureCell } from '../measure-cell.ts';
import { PRIVATE_ROWS } from '../private-rows.ts';
import { rowNames } from '../row-names.ts';
import { sheetFormulaValue } from './formula-value.ts';
import type { VisioCell, VisioSheet } from './raw-shape.ts';
import { inUnit, ownFormula } from './read-sections.ts';

/** What other programs keep there for themselves. */
const FOREIGN = /^(?:msv|vis)/i;

/** The rows of user-defined cells of a page or document, by name. */
const rowsOf = ({ sections }: VisioSheet) =>
  new Map(
    [...(sections.get('User')?.rows.values() ?? [])].flatMap(({ n = '', cells }) => {
      const [name, value] = [n.replace(/^User\./i, ''), cells.get('Value')];
      const isPrivate = (Object.values(PRIVATE_ROWS) as string[]).includes(name);
      return name && value && !isPrivate && !FOREIGN.test(name) ? [[name, value] as const] : [];
    }),
  );

/** The user-defined cells of a page or document. Those that the program wrote itself stay, but for changed values. */
export function readUserCells(sheet: VisioSheet, own?: Record<string, string>): Record<string, string> {
  const rows = rowsOf(sheet);
  if (!own) return Object.fromEntries([...rows].map(([name, cell]) => [name, inUnit(cell)]));
  const names = rowNames(Object.keys(own));
  return Object.fromEntries(
    Object.entries(own).map(([name, value], i) => {
      const cell = rows.get(names[i]!);
      return [name, cell && !holds(cell, value) ? inUnit(cell) : value];
    }),
  );
}

/** Whether a cell still has what was written into it. */
function holds({ v, u }: VisioCell, value: string): boolean {
  const measure = measureCell(value);
  return v === value || (measure !== undefined && measure.unit === u && Math.abs(Number(v) - measure.value) < 1e-6);
}

/** The formulas of these cells that give here what the file says; none that ask shapes. */
export function readUserFormulas(doc: Doc, page: Page, t: 'page' | 'doc', sheet: VisioSheet): Record<string, string> {
  const found: Record<string, string> = {};
  for (const [name, { f }] of rowsOf(sheet)) {
    const formula = ownFormula(f);
    if (!/\b(?:User|Page\w+)\b/i.test(formula) || /(?<!\bThePage|\bTheDoc)!|\[/i.test(formula)) continue;
    const value = sheetFormulaValue(doc, page, { t }, formula);
    const held = getCell(doc, page, { t }, `User.${name}`);
    if (value && held && sameCellValue(held, value)) found[`User.${name}`] = formula;
  }
  return found;
}
