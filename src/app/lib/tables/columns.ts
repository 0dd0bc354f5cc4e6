/** As many as a workbook can have. */
export const MOST_COLUMNS = 16_384;

/** The letters of a workbook's column, counted from 0: "A", "Z", "AA". */
export function colLetters(index: number): string {
  const letter = String.fromCharCode(65 + (index % 26));
  return index < 26 ? letter : colLetters(Math.floor(index / 26) - 1) + letter;
}

/** The column of a cell reference such as "AB12", counted from 0. */
export function colIndex(reference: string): number {
  let column = 0;
  for (let at = 0; at < reference.length; at++) {
    const letter = reference.charCodeAt(at) - 64;
    if (letter < 1 || letter > 26) break;
    column = column * 26 + letter;
  }
  return Math.max(0, column - 1);
}
