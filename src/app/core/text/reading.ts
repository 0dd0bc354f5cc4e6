import type { LayoutLine } from './layout.ts';

/** The way in which a text is read. */
export type Reading = 'ltr' | 'rtl';

const RIGHT_TO_LEFT = '\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc\\u200f';
const HAS_RTL = new RegExp(`[${RIGHT_TO_LEFT}]`);
/** A letter that says how it is read: figures and signs go along with those around them. */
const STRONG = new RegExp(`[${RIGHT_TO_LEFT}]|\\p{L}|\\u200e`, 'gu');

/** Whether a text has letters that are read from the right. */
export const readsFromRight = (text: string): boolean => HAS_RTL.test(text);

const readingOf = (letter: string): Reading => (HAS_RTL.test(letter) ? 'rtl' : 'ltr');

/** How a paragraph is read as a whole, which its first letter says; nothing when all of it is read from the left. */
export function paragraphReading(texts: readonly string[]): Reading | undefined {
  if (!texts.some(text => HAS_RTL.test(text))) return undefined;
  return readingOf(texts.join('').match(STRONG)![0]);
}

/** The places from left to right of texts that stand in a line, each by its number. */
export function visualOrder(texts: readonly string[], base: Reading): number[] {
  const own = texts.map(text => {
    const letter = text.match(STRONG)?.[0];
    return letter === undefined ? undefined : readingOf(letter);
  });
  const readings = own.map((reading, i) => {
    if (reading) return reading;
    const before = own.slice(0, i).findLast(Boolean) ?? base;
    return before === (own.slice(i + 1).find(Boolean) ?? base) ? before : base;
  });
  // What is read the other way keeps its own order within the line.
  const groups: { reading: Reading; places: number[] }[] = [];
  for (const [i, reading] of readings.entries()) {
    const last = groups.at(-1);
    if (last?.reading === reading) last.places.push(i);
    else groups.push({ reading, places: [i] });
  }
  const ordered = base === 'rtl' ? groups.reverse() : groups;
  return ordered.flatMap(({ reading, places }) => (reading === 'rtl' ? places.reverse() : places));
}

const MARKS = { ltr: '\u200e', rtl: '\u200f' } as const;

/**
 * Signs at the ends of a line go along with the letters around them, also where those stand in the next line: marks that
 * nobody sees take their places.
 */
export function markLineEnds(lines: readonly LayoutLine[], base: Reading): void {
  const texts = lines.map(({ runs }) => runs.map(run => run.text).join(''));
  const letters = texts.map(text => text.match(STRONG) ?? []);
  lines.forEach((line, i) => {
    const before = letters
      .slice(0, i)
      .findLast(found => found.length > 0)
      ?.at(-1);
    const after = letters.slice(i + 1).find(found => found.length > 0)?.[0];
    line.reading = base;
    line.marks = [before, after].map(letter => (letter ? MARKS[readingOf(letter)] : '')) as [string, string];
  });
}
