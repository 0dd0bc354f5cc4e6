import type { Pieces } from '../pieces.ts';

/** What may stand around a number; other texts are none. */
const AROUND = '[^\\p{L}\\d.,]*';

/** Numbers whose decimal sign can only be this one: "12,5", "0,125", "1.234,567", "1.234.567". */
const written = (decimal: string, group: string) => {
  const groups = `\\d{1,3}(${group}\\d{3})`;
  const forms = [`\\d+${decimal}(\\d{1,2}|\\d{4,})`, `0${decimal}\\d+`, `${groups}+${decimal}\\d+`, `${groups}{2,}`];
  return new RegExp(`^${AROUND}(${forms.join('|')})${AROUND}$`, 'u');
};
const WITH_COMMA = written(',', '\\.');
const WITH_POINT = written('\\.', ',');

const THOUSANDS = new RegExp(`^(${AROUND}\\d{1,3})\\.(\\d{3}${AROUND})$`, 'u');
const DECIMALS = new RegExp(`^(${AROUND}[1-9]\\d*,\\d{3})(${AROUND})$`, 'u');

const plain = (cell: string) =>
  cell.replace(THOUSANDS, '$1$2').replace(DECIMALS, (_, number: string, behind: string) => `${number}0${behind}`);

/** Whether a column has decimal commas, and no decimal points. */
function* hasDecimalCommas(rows: readonly string[][], column: number, first: number, usual: boolean): Pieces<boolean> {
  let found = usual;
  for (let at = first; at < rows.length; at++) {
    const cell = rows[at]![column];
    if (at % 1000 === 0) yield;
    if (!cell || !/[.,]/.test(cell)) continue;
    // With two commas it is a list, or has them between thousands.
    if (WITH_POINT.test(cell) || /,.*,/.test(cell)) return false;
    found ||= WITH_COMMA.test(cell);
  }
  return found;
}

/**
 * "1.234" and "1,234" alone don't tell whether they mean a thousand or one. Where other cells of their column do, as "12,5"
 * does, they become texts that can't be mistaken: "1234" and "1,2340". `usual` says that commas are meant where no cell does.
 * The first row and the first column may be names, unless they are said to be values.
 */
export function* settleDecimalCommas(
  rows: string[][],
  usual = false,
  { row: isValueRow = false, column: isValueColumn = false } = {},
): Pieces<void> {
  const first = isValueRow ? 0 : 1;
  const width = rows.reduce((most, row) => Math.max(most, row.length), 0);
  for (let column = 0; column < width; column++) {
    // The first column of several names the rows: "1.101" is a room.
    if (!(yield* hasDecimalCommas(rows, column, first, usual && (isValueColumn || column > 0 || width === 1))))
      continue;
    for (let at = first; at < rows.length; at++) {
      const row = rows[at]!;
      const cell = row[column];
      if (cell) row[column] = plain(cell);
      if (at % 1000 === 0) yield;
    }
  }
}
