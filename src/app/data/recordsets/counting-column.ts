/** Captions of columns that number the rows of any table. */
const NUMBERS_ROWS = /^(?:#|n[or°º]|num(?:ber)?|row|line|item|pos(?:ition)?)?\.?$/;

/** Whether the values of a column are 1, 2, 3 and so on, in whatever order, or begin with 0. */
function isRunning(values: readonly string[]): boolean {
  if (!values.every(value => /^\d{1,9}$/.test(value))) return false;
  const numbers = new Set(values.map(Number));
  const [least, most] = values.reduce(
    ([least, most], value) => [Math.min(least, Number(value)), Math.max(most, Number(value))],
    [Infinity, -Infinity],
  );
  return numbers.size === values.length && least <= 1 && most - least === values.length - 1;
}

/**
 * What a column is in which each value stands once, of which some are the texts of shapes: whether it only counts its rows, or
 * may do so, as that of a list of tables that are called 1, 2 and 3. Nothing for other columns.
 */
export function countsRows(
  column: string,
  values: ReadonlyMap<string, number>,
  matched: number,
): 'surely' | 'maybe' | undefined {
  const said = [...values.keys()].filter(Boolean);
  if (matched === 0 || !isRunning(said) || said.some(value => values.get(value) !== 1)) return undefined;
  return NUMBERS_ROWS.test(column) || matched * 2 < said.length ? 'surely' : 'maybe';
}
