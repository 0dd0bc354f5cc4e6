/** A careful guess at the width of a line of text in inches; drawings may not depend on which fonts are there. */
export const textWidth = (text: string, size = 7): number => text.length * size * 0.0075 + 0.06;

/** Whether a text breaks between words only, into so many lines at most. */
export function fitsInLines(text: string, size: number, width: number, lines: number): boolean {
  let line = '';
  for (const word of text.split(/\s+/)) {
    if (textWidth(word, size) > width) return false;
    const longer = line ? `${line} ${word}` : word;
    if (textWidth(longer, size) <= width) line = longer;
    else {
      line = word;
      lines--;
    }
  }
  return lines > 0;
}

/** The text, or as much of it as fits into one line, with an ellipsis. */
export function inOneLine(text: string, size: number, width: number): string {
  if (textWidth(text, size) <= width) return text;
  const letters = Math.max(
    1,
    Math.floor((width - textWidth('', size)) / (textWidth('x', size) - textWidth('', size))) - 1,
  );
  return text.length <= letters ? text : `${text.slice(0, letters).trimEnd()}…`;
}
