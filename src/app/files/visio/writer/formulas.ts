import type { CellValue } from '../../../core/formula/types.ts';
import type { Shape } from '../../../core/types/index.ts';
import { rowName } from '../row-names.ts';
import type { Sheet } from './sheet.ts';

const ROWS: Record<string, string> = { user: 'User', prop: 'Property' };
const TEXT: Record<string, string> = { char: 'Character', para: 'Paragraph' };

/** What the ends of a line say in the file. */
const OF_BOXES = /^(?:Pin[XY]|Width|Height|Angle|Flip[XY])$/i;
/** Cells that are read as a place in the box. */
const PLACING = /^(?:LocPin|Txt)/i;

/**
 * Gives the written cells the formulas of a shape, by their names. Those of its outline stand in their rows already. Gives
 * the formulas that no cell holds.
 */
export function attachFormulas(
  sheet: Sheet,
  { kind, fx = {}, vgeom }: Shape,
  renumbered: (formula: string) => string,
  valueIn: (cell: string) => CellValue | undefined,
): Record<string, string> {
  const left: Record<string, string> = {};
  for (const [key, formula] of Object.entries(fx)) {
    const text = renumbered(formula);
    if (kind === 'line' && OF_BOXES.test(key)) {
      left[key] = text;
      continue;
    }
    if (vgeom && /^(?:Geometry|Controls)/i.test(key)) continue;
    if (!tie(sheet, key, text, valueIn) || PLACING.test(key)) left[key] = text;
  }
  return left;
}

function tie(sheet: Sheet, key: string, text: string, valueIn: (cell: string) => CellValue | undefined): boolean {
  const [, part = '', name = ''] = /^(\p{L}+)\.(.+)$/su.exec(key) ?? [];
  const group = part.toLowerCase();
  const rowOf = (section: string, row: string) => {
    const wanted = rowName(row).toLowerCase();
    return sheet.find(section)?.rows.find(({ key: { n } }) => n?.toLowerCase() === wanted);
  };
  if (Object.hasOwn(ROWS, group)) return rowOf(ROWS[group]!, name)?.tie('Value', text) ?? false;
  if (group === 'scratch') {
    const [, letter = '', number] = /^([A-Z])(\d+)$/i.exec(name) ?? [];
    return sheet.find('Scratch')?.rows[Number(number) - 1]?.tie(letter.toUpperCase(), text) ?? false;
  }
  if (group === 'actions') {
    const [, row = '', column = ''] = /^(.+)\.(\w+)$/s.exec(name) ?? [];
    return rowOf('Actions', row)?.tie(column, text) ?? false;
  }
  if (Object.hasOwn(TEXT, group)) return sheet.find(TEXT[group]!)?.rows[0]?.tie(name, text) ?? false;
  if (key.includes('.')) return false;
  if (sheet.tie(key, text)) return true;
  // Flags and notes have no cells while they say nothing.
  const value = valueIn(key);
  if (value?.k === 's') sheet.set(key, value.v, 'STR', text);
  else if (value?.k === 'n' && value.u === 'bool') sheet.set(key, value.v, 'BOOL', text);
  else return false;
  return true;
}
