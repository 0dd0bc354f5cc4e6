const GAP = 0.06;

/** What a line of text may need in inches, with a little room: drawings may not depend on which fonts are there. */
export const textWidth = (text: string, size = 7): number => text.length * size * 0.0075 + GAP;

/** Whether a text breaks between words only, into so many lines at most. */
export function fitsInLines(text: string, size: number, width: number, lines: number): boolean {
  const fits = (part: string) => textWidth(part, size) - GAP <= width;
  let line = '';
  for (const word of text.split(/\s+/)) {
    if (!fits(word)) return false;
    const longer = line ? `${line} ${word}` : word;
    if (fits(longer)) line = longer;
    else {
      line = word;
      lines--;
    }
  }
  return lines > 0;
}

/** The text, or as much of it as fits into one line, with an ellipsis. */
export function inOneLine(text: string, size: number, width: number): string {
  const letters = Math.max(1, Math.floor(width / (0.0072 * size)));
  return text.length <= letters ? text : `${text.slice(0, letters - 1).trimEnd()}…`;
}

/** The size at which one line fits into a box, at most the usual one. */
export const fittingSize = (text: string, size: number, w: number, h: number): number =>
  Math.max(1, Math.min(size, 60 * h, w / (0.0072 * Math.max(1, text.length))));
