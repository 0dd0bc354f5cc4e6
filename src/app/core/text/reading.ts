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

/** A part of a text in a line, all of which is read the same way. */
export interface ReadPart {
  /** The number of the text that it is a part of. */
  index: number;
  text: string;
  reading: Reading;
}

const NUMBER = /[\d\u0660-\u0669\u06f0-\u06f9]/;
const ARABIC = /[\u0600-\u07bf\u0860-\u08ff\ufb50-\ufdff\ufe70-\ufefc]/;
/** Signs that belong to the number that they stand in or beside; among Arabic letters only those within it do. */
const IN_NUMBER = /(?<=\d)[.,:/](?=\d)|[-+#$%€£¥°](?=\d)|(?<=\d)[%€£¥°]/g;
const LETTER = new RegExp(`[${RIGHT_TO_LEFT}]|\\p{L}|\\u200e`, 'u');

/** How each character of a line is read; a number among letters that are read from the right is read from the left. */
function readingsOf(line: string, base: Reading): (Reading | 'number')[] {
  const inNumber = new Set(Array.from(line.matchAll(IN_NUMBER), ({ index }) => index));
  const own: (Reading | 'number' | undefined)[] = [];
  let last = base;
  let isArabic = false;
  for (let i = 0; i < line.length; i++) {
    const letter = String.fromCodePoint(line.codePointAt(i)!);
    const isLetter = LETTER.test(letter) && !NUMBER.test(letter);
    if (isLetter) {
      last = readingOf(letter);
      own[i] = last;
      isArabic = ARABIC.test(letter);
    } else if (NUMBER.test(letter) || (inNumber.has(i) && !(isArabic && !/[.,:/]/.test(letter))))
      own[i] = last === 'rtl' ? 'number' : 'ltr';
    // A letter may take two places.
    if (letter.length > 1) own[++i] = own[i - 1];
  }
  // What has no reading goes along with those around it, or else with the paragraph.
  const sideOf = (found: Reading | 'number' | undefined): Reading => (found === 'number' ? 'rtl' : (found ?? base));
  let before = sideOf(undefined);
  return Array.from({ length: line.length }, (_, i) => {
    const found = own[i];
    if (found) before = sideOf(found);
    return found ?? (before === sideOf(own.slice(i + 1).find(Boolean)) ? before : base);
  });
}

/**
 * The texts of a line, each in as many parts as are read in different ways, and the places of these parts from left to
 * right. Where a text ends changes nothing of how the line is read.
 */
export function readingParts(texts: readonly string[], base: Reading): { parts: ReadPart[]; order: number[] } {
  const readings = readingsOf(texts.join(''), base);
  const parts: ReadPart[] = [];
  /** Even ones are read from the left, odd ones from the right; each lies within those below. */
  const levels: number[] = [];
  let at = 0;
  const add = (index: number, text: string) => {
    const reading = readings[at] ?? base;
    parts.push({ index, text, reading: reading === 'rtl' ? 'rtl' : 'ltr' });
    levels.push(reading === 'rtl' ? 1 : reading === 'number' || base === 'rtl' ? 2 : 0);
    at += text.length;
  };
  texts.forEach((text, index) => {
    let start = 0;
    for (let i = 1; i < text.length; i++) {
      if (readings[at + i - start] === readings[at]) continue;
      add(index, text.slice(start, i));
      start = i;
    }
    add(index, text.slice(start));
  });
  const places = parts.map((_, i) => i);
  return {
    parts,
    order: turned(
      turned(places, i => levels[i] === 2),
      i => levels[i]! > 0,
    ),
  };
}

/** A list with each stretch of some of its members turned about. */
function turned(order: readonly number[], isTurned: (place: number) => boolean): number[] {
  const all: number[] = [];
  let stretch: number[] = [];
  for (const place of order) {
    if (isTurned(place)) stretch.unshift(place);
    else {
      all.push(...stretch, place);
      stretch = [];
    }
  }
  return [...all, ...stretch];
}

/** A part of a line as it is written by itself: marks that nobody sees take the place of what is around it. */
export const markedPart = (text: string, reading: Reading | undefined): string =>
  reading ? MARKS[reading] + text + MARKS[reading] : text;

const MARKS = { ltr: '\u200e', rtl: '\u200f' } as const;

/** What stands for a letter: signs beside numbers are read otherwise among Arabic letters than among Hebrew ones. */
const markOf = (letter: string): string => (ARABIC.test(letter) ? '\u061c' : MARKS[readingOf(letter)]);

interface ReadLine {
  runs: readonly { text: string }[];
  reading?: Reading;
  marks?: [before: string, after: string];
}

/**
 * Signs at the ends of a line go along with the letters around them, also where those stand in the next line: marks that
 * nobody sees take their places.
 */
export function markLineEnds(lines: readonly ReadLine[], base: Reading): void {
  const texts = lines.map(({ runs }) => runs.map(run => run.text).join(''));
  const letters = texts.map(text => text.match(STRONG) ?? []);
  lines.forEach((line, i) => {
    const before = letters
      .slice(0, i)
      .findLast(found => found.length > 0)
      ?.at(-1);
    const after = letters.slice(i + 1).find(found => found.length > 0)?.[0];
    line.reading = base;
    line.marks = [before, after].map(letter => (letter ? markOf(letter) : '')) as [string, string];
  });
}
