import { rowName } from './row-names.ts';
import type { Sheet } from './sheet.ts';

const ROWS: Record<string, string> = { user: 'User', prop: 'Property' };
const TEXT: Record<string, string> = { char: 'Character', para: 'Paragraph' };

/** Gives the written cells the formulas of a shape, by their names. Those of its outline stand in their rows already. */
export function attachFormulas(
  sheet: Sheet,
  formulas: Record<string, string>,
  renumbered: (formula: string) => string,
): void {
  for (const [key, formula] of Object.entries(formulas)) {
    const text = renumbered(formula);
    const [, part = '', name = ''] = /^(\p{L}+)\.(.+)$/su.exec(key) ?? [];
    const group = part.toLowerCase();
    if (Object.hasOwn(ROWS, group)) {
      const wanted = rowName(name).toLowerCase();
      const row = sheet.find(ROWS[group]!)?.rows.find(({ key: { n } }) => n?.toLowerCase() === wanted);
      row?.tie('Value', text);
    } else if (group === 'scratch') {
      const [, letter, number] = /^([A-Z])(\d+)$/i.exec(name) ?? [];
      if (letter) sheet.find('Scratch')?.rows[Number(number) - 1]?.tie(letter.toUpperCase(), text);
    } else if (Object.hasOwn(TEXT, group)) sheet.find(TEXT[group]!)?.rows[0]?.tie(name, text);
    else if (!part) sheet.tie(key, text);
  }
}
