import type { Token } from './sql-tokens.ts';

/** Words that may follow the first one of a type. */
const FURTHER = ['VARYING', 'PRECISION', 'UNSIGNED', 'ZEROFILL'];
/** What stands where a column without a type goes on. */
const NO_TYPE = new Set(
  'AS CHECK COLLATE COMMENT CONSTRAINT DEFAULT GENERATED NOT NULL PRIMARY REFERENCES UNIQUE'.split(' '),
);

const WORDS = String.raw`[\p{L}_][\p{L}\p{N}_]*(?: [\p{L}\p{N}_]+)*`;
const LIST = String.raw`\((?:[\p{L}\p{N}_ ,.]|'[^'\\\p{Cc}]*')*\)`;
/** What a column has where a row states nothing. */
const DEFAULT = String.raw` default (?:'(?:[^'\\\p{Cc}]|'')*'|-?\d+(?:\.\d+)?|[\p{L}_]+(?:\(\d*\))?)`;
const TYPE = new RegExp(String.raw`^${WORDS}(?: ?${LIST}(?: [\p{L}_]+)*)?(?:\[\])*(?:${DEFAULT})?$`, 'iu');

/** Whether a text can stand in a script as the type of a column: words, one list in parentheses, "[]" and a default. */
export const isColumnType = (text: string): boolean => TYPE.test(text);

const joined = (tokens: readonly Token[]): string =>
  tokens.map(({ text, spaced }, i) => (spaced && i > 0 ? ` ${text}` : text)).join('');

/** The type at the beginning of what follows a column's name, as one text, and how many tokens it takes. */
export function readColumnType(tokens: readonly Token[]): { type: string; length: number } | undefined {
  const [first] = tokens;
  if (!first || (first.kind !== 'word' && first.kind !== 'name')) return undefined;
  if (first.kind === 'word' && NO_TYPE.has(first.text.toUpperCase())) return undefined;
  const wordAt = (at: number) => (tokens[at]?.kind === 'word' ? tokens[at]!.text.toUpperCase() : '');
  // Of a type in a schema only its own name.
  let start = 0;
  while (tokens[start + 1]?.text === '.' && tokens[start + 2]) start += 2;
  let end = start + 1;
  const takeWords = () => {
    for (;;) {
      if (FURTHER.includes(wordAt(end))) end++;
      else if (/^WITH(OUT)?$/.test(wordAt(end)) && wordAt(end + 1) === 'TIME' && wordAt(end + 2) === 'ZONE') end += 3;
      else return;
    }
  };
  takeWords();
  if (tokens[end]?.kind === 'sign' && tokens[end]!.text === '(') {
    const close = tokens.findIndex(({ kind, text }, at) => at > end && kind === 'sign' && text === ')');
    if (close > 0) end = close + 1;
    takeWords();
  }
  while (tokens[end]?.kind === 'sign' && tokens[end]!.text === '[]') end++;
  return { type: joined(tokens.slice(start, end)), length: end };
}
