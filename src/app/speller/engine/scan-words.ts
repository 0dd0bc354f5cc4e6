import { FIELD_MARK } from '../../core/model/rich-text.ts';
import { isUnit } from './units.ts';

export interface ScanOptions {
  /** Skip words in upper case. */
  upper: boolean;
  /** Skip words with digits. */
  numbers: boolean;
  /** Skip Internet and file addresses. */
  internet: boolean;
  /** Find words that are repeated right after themselves. */
  repeated: boolean;
}

/** A word that is to be marked. */
export interface Hit {
  /** Where it begins in the text. */
  c: number;
  word: string;
  repeat?: boolean;
}

/** What the scanner asks about words. */
export interface WordTests {
  misspelled(word: string): boolean;
  /** Whether a word may stand right behind itself. */
  repeatable(word: string): boolean;
  /** Whether a word is right with the apostrophes that stood around it. */
  written(word: string, before: boolean, after: boolean): boolean;
  /** Whether words that hyphens join are right together. */
  compound(words: string): boolean;
  /** Whether a word is right in front of a hyphen. */
  prefix(word: string): boolean;
  /** Whether a word is right behind "the", as the plural of a name is. */
  afterThe(word: string): boolean;
}

const SCHEME = /^(?:[a-z][a-z0-9+.-]*:\/\/|www\.|mailto:)/i;
const MAIL = /^[^\s@]+@[^\s@]+\.\p{L}{2,}$/u;
const DRIVE = /^(?:[a-z]:\\|\\\\)/i;
/** One slash alone stands between two words as often as in a path. */
const PATH = /^(?:\.{0,2}\/(?:[\w.-]+\/)*|(?:[\w.-]+\/){2,})[\w.-]*$/;
const DOMAIN = /^(?:[\w-]+\.)+(?:com|org|net|edu|gov|io|us|uk|ca|info|biz|church|tv|me)(?:\/.*)?$/i;

const isAddress = (token: string): boolean => [SCHEME, MAIL, DRIVE, PATH, DOMAIN].some(pattern => pattern.test(token));

const AROUND_TOKEN = /^[([<"'“‘]+|[)\]>"'”’,.;:!?]+$/g;
/** Letters, digits, apostrophes, and the invisible hyphens that say where a word may be broken. */
const WORD = /[\p{L}\p{M}0-9'’\u00ad]+/gu;
const HYPHENATED = /[\p{L}\p{M}0-9'’\u00ad]+(?:-[\p{L}\p{M}0-9'’\u00ad]+)+/gu;
const APOSTROPHES_BEFORE = /^['’]+/;
const APOSTROPHES_AFTER = /['’]+$/;
const LETTERS = /[\p{L}\p{M}'’]{2,}/gu;
const UPPER_PLURAL = /^\p{Lu}{3,}['’]?s$/u;

const isUpper = (word: string) =>
  (word === word.toUpperCase() && word !== word.toLowerCase()) || UPPER_PLURAL.test(word);

/** Whether a word is a name in a program or a part of one: "orderId", "order_line" or "pay()", but not "item(s)". */
function isIdentifier(token: string, from: number, to: number): boolean {
  if (token[from - 1] === '_' || token[to] === '_') return true;
  return /\p{Ll}\p{Lu}/u.test(token.slice(from, to)) || /^\((?!\p{L}{1,3}\))/u.test(token.slice(to));
}

/** Whether a word is a name or a sign by its capitals, such as "HCl", and not a slip such as "THe". */
const hasCapitalsWithin = (word: string, { misspelled }: WordTests): boolean =>
  /.\p{Lu}/u.test(word) && !isUpper(word) && misspelled(word.toLowerCase());

/** No part of a device's name that is no word is longer. */
const SHORT = 4;

/** Whether words that hyphens join name a device, such as "ber-sql-01" or "ber-core-sw", but not "20-year". */
function isDeviceName(words: string, { misspelled }: WordTests, { numbers }: ScanOptions): boolean {
  if (/^\p{L}.*\d/u.test(words)) return numbers;
  const unknown = words === words.toLowerCase() ? words.split('-').filter(misspelled) : [];
  return unknown.length > 1 && unknown.every(part => part.length <= SHORT);
}

/** The places in a token of the words that are right as parts of a compound. */
function compounds(token: string, tests: WordTests, options: ScanOptions): (readonly [from: number, to: number])[] {
  if (!token.includes('-')) return [];
  return [...token.matchAll(HYPHENATED)]
    .filter(([text]) => {
      const words = text.replace(APOSTROPHES_BEFORE, '').replace(APOSTROPHES_AFTER, '');
      return isDeviceName(words, tests, options) || tests.compound(words);
    })
    .map(({ 0: text, index }) => [index, index + text.length] as const);
}

/** The misspelt and repeated words of one paragraph, whose fields are marks. */
export function scanWords(text: string, options: ScanOptions, tests: WordTests): Hit[] {
  const hits: Hit[] = [];
  /** The word before, in lower case, and where it ended; none when something else stood between. */
  let last: { word: string; end: number } | undefined;
  for (const { 0: token, index: start } of text.matchAll(/\S+/g)) {
    if (options.internet && isAddress(token.replace(AROUND_TOKEN, ''))) {
      last = undefined;
      continue;
    }
    const right = compounds(token, tests, options);
    for (const { 0: whole, index } of token.matchAll(WORD)) {
      const before = APOSTROPHES_BEFORE.exec(whole)?.[0].length ?? 0;
      const word = whole.slice(before).replace(APOSTROPHES_AFTER, '');
      if (!/\p{L}/u.test(word)) {
        last = undefined;
        continue;
      }
      const at = index + before;
      const [c, end] = [start + at, start + at + word.length];
      const previous = last;
      last = { word: word.toLowerCase(), end };
      const isBehind = previous !== undefined && /^\s+$/.test(text.slice(previous.end, c));
      const isRepeated = isBehind && word.length > 1 && previous.word === last.word;
      if (options.repeated && isRepeated && !tests.repeatable(word)) {
        hits.push({ c, word, repeat: true });
        continue;
      }
      // What a field and the letters beside it say together isn't known here.
      const touchesField = text[start + index - 1] === FIELD_MARK || text[start + index + whole.length] === FIELD_MARK;
      if (word.length < 2 || touchesField || right.some(([from, to]) => from <= at && at < to)) continue;
      if ((options.upper && isUpper(word)) || isIdentifier(token, at, at + word.length)) continue;
      if (/\d/.test(word)) {
        if (!options.numbers && word.match(LETTERS)?.some(tests.misspelled)) hits.push({ c, word });
        continue;
      }
      if (!tests.misspelled(word) || isUnit(word) || hasCapitalsWithin(word, tests)) continue;
      if (token[at + word.length] === '-' && tests.prefix(word)) continue;
      const wasCut = word.length < whole.length;
      if (wasCut && tests.written(word, before > 0, before + word.length < whole.length)) continue;
      if (previous?.word === 'the' && isBehind && tests.afterThe(word)) continue;
      hits.push({ c, word });
    }
  }
  return hits;
}
