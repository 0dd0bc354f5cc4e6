/** Numbers of line ends in files that mean another one here: the end here, and others that come closest to it there. */
const ENDS: ReadonlyMap<number, readonly number[]> = new Map([
  [10, [10, 25]],
  [16, [14, 6]],
  [23, [24]],
  [25, [34]],
  [28, [33, 28]],
  [38, [38, 16]],
  [44, [44, 23]],
]);

const WRITTEN = new Map([...ENDS].flatMap(([number, ends]) => ends.map(end => [end, number] as const)));

/** For an end that the document draws itself, and for those above the last known one. */
const [OWN, LAST] = [254, 45];
const [ARROW, UNKNOWN] = [13, 6];

/** The line end that a number in a file stands for. */
export function endOfCell(number: number): number {
  if (number > LAST) return number === OWN ? ARROW : UNKNOWN;
  return ENDS.get(number)?.[0] ?? Math.max(0, number);
}

/** Whether a formula for a line end gives the same one here, as far as its numbers tell. */
export const givesSameEnd = (formula: string): boolean =>
  (formula.match(/(?<![\w.])\d+(?![\w.])/g) ?? []).every(number => endOfCell(Number(number)) === Number(number));

/** The number by which files show a line end, or the one that looks most like it. */
export const cellOfEnd = (end: number): number => WRITTEN.get(end) ?? end;
