import { cssFontFamily, measurer } from '../../core/text/measure.ts';
import { IN_PER_PT } from './styles.ts';

const FONT = 'Segoe UI';

/** The size of the letters on shapes in inches: 8 points. */
export const LETTERS = 8 * IN_PER_PT;

export const FAMILY = cssFontFamily(FONT);

/** Measured in points of this size, for widths that hold for any other. */
const MEASURED = 20;

/** Width in inches of a text in letters of a height in inches. */
export const widthOf = (text: string, size: number, bold = false): number =>
  (measurer({ font: FONT, bold }, MEASURED)(text) * size) / MEASURED;

/** Letters of texts that are short of room may be so much smaller to stay in one line, and in several. */
const SMALLEST = 0.5;
const SMALLER = 0.85;
/** And so much smaller before a word is broken. */
const FOR_WORDS = 0.65;
const MOST_LINES = 6;

/** Where a text may go on in the next line: behind spaces and the marks between the parts of addresses and numbers. */
const PARTS = /[^\s.,;:/\\@_-]*[\s.,;:/\\@_-]*/g;

/** A text in lines of a width; a part that is longer than a line is broken where the line ends. */
function brokenAt(text: string, room: number, size: number, bold: boolean): string[] {
  const lines = [''];
  const fits = (line: string) => widthOf(line.trimEnd(), size, bold) <= room;
  for (const part of text.match(PARTS) ?? []) {
    if (fits(lines.at(-1)! + part)) {
      lines[lines.length - 1] += part;
      continue;
    }
    if (lines.at(-1)) lines.push('');
    for (const letter of part) {
      if (lines.at(-1) && !fits(lines.at(-1)! + letter)) lines.push('');
      lines[lines.length - 1] += letter;
    }
  }
  return lines.map(line => line.trim()).filter(Boolean);
}

/** A text in lines of a width, between its words. */
function wordLines(text: string, room: number, size: number, bold: boolean): string[] {
  const lines: string[] = [];
  for (const word of text.split(' ')) {
    const longer = lines.length > 0 ? `${lines.at(-1)} ${word}` : word;
    if (lines.length > 0 && widthOf(longer, size, bold) <= room) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

interface Squeezed {
  lines: string[];
  size: number;
  /** Its words are broken where they don't fit. */
  inPieces?: boolean;
}

/**
 * A text in as little room as it may take: in smaller letters first, then in several lines, and at last with "…". One that
 * `wraps` has several lines first, so that it looks like others.
 */
export function squeezed(text: string, room: number, size: number, bold = false, wraps = false): Squeezed {
  const line = text.replace(/\s+/g, ' ').trim();
  const share = room / widthOf(line, size, bold);
  if (share >= 1) return { lines: [line], size };
  if (wraps && share < SMALLER) {
    const longestWord = Math.max(...line.split(' ').map(word => widthOf(word, size, bold)));
    const wrapped = Math.min(1, room / longestWord - 1e-6) * size;
    const lines = wrapped >= FOR_WORDS * size ? wordLines(line, room, wrapped, bold) : [];
    if (lines.length > 0 && lines.length <= MOST_LINES) return { lines, size: wrapped };
  }
  if (share >= SMALLEST) return { lines: [line], size: share * size };
  const longest = Math.max(...(line.match(PARTS) ?? []).map(part => widthOf(part.trimEnd(), size, bold)));
  const inPieces = SMALLER * longest > room;
  const small = (inPieces && FOR_WORDS * longest <= room ? room / longest - 1e-6 : SMALLER) * size;
  const lines = brokenAt(line, room, small, bold);
  if (lines.length <= MOST_LINES) return { lines, size: small, inPieces };
  const rest = lines.slice(MOST_LINES - 1).join(' ');
  return { lines: [...lines.slice(0, MOST_LINES - 1), fitted(rest, room, small, bold)], size: small, inPieces };
}

/** A text as one line that is no wider than it may be: too long ones end with "…". */
export function fitted(text: string, room: number, size: number, bold = false): string {
  const line = text.replace(/\s+/g, ' ').trim();
  if (widthOf(line, size, bold) <= room) return line;
  const letters = [...line];
  let [fits, not] = [0, letters.length];
  while (not - fits > 1) {
    const middle = (fits + not) >> 1;
    if (widthOf(`${letters.slice(0, middle).join('')}…`, size, bold) <= room) fits = middle;
    else not = middle;
  }
  return `${letters.slice(0, fits).join('').trimEnd()}…`;
}
