/** A piece of a script: an unquoted word, a quoted name without its quotes, a text, a number or a sign. */
export interface Token {
  kind: 'word' | 'name' | 'text' | 'number' | 'sign';
  text: string;
  /** A blank, a line's end or a comment stands before it. */
  spaced: boolean;
}

const BLANK = /(?:\s+|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$))+/y;
const DOLLARS = /\$(?:[^\W\d]\w*)?\$/y;
const WORD = /[\p{L}_@#$][\p{L}\p{M}\p{N}_@#$]*/uy;
const NUMBER = /\d+(?:\.\d+)?/y;
const ARRAY = /\[\d*\]/y;
/** Rows that follow the statement as they are, up to a line with "\.". */
const COPIED = /copy\s[^;]{0,9999}?\sfrom\s+stdin[^;]{0,999};/iy;

const CLOSED_BY: Readonly<Record<string, string>> = { "'": "'", '"': '"', '`': '`', '[': ']' };

/** Where a quoted piece ends that begins at `at`; nothing when it is never closed. */
function quoteEnd(script: string, at: number, close: string, escapes: boolean): number | undefined {
  for (let from = at + 1; ; ) {
    const end = script.indexOf(close, from);
    if (end < 0) return undefined;
    let slashes = 0;
    while (escapes && end - slashes > from && script[end - slashes - 1] === '\\') slashes++;
    if (slashes % 2) from = end + 1;
    else if (script[end + 1] === close) from = end + 2;
    else return end + 1;
  }
}

/** The pieces of a script, without comments. */
export function* sqlTokens(script: string): Generator<Token> {
  let at = 0;
  const match = (pattern: RegExp): string | undefined => {
    pattern.lastIndex = at;
    return pattern.exec(script)?.[0];
  };
  // Only in scripts with such quotes a backslash makes the next character part of the text.
  const escapes = script.includes('`');
  let before: Token | undefined;
  while (at < script.length) {
    const blank = match(BLANK);
    if (blank) {
      at += blank.length;
      continue;
    }
    const copied = match(COPIED);
    if (copied) {
      const end = script.indexOf('\n\\.', at + copied.length);
      at = end < 0 ? script.length : end + 3;
      continue;
    }
    const spaced = at === 0 || /[\s/]/.test(script[at - 1]!);
    const [token, length] = read(spaced);
    yield token;
    before = token;
    at += length;
  }

  function read(spaced: boolean): [Token, number] {
    const dollars = match(DOLLARS);
    const body = dollars ? script.indexOf(dollars, at + dollars.length) : -1;
    if (dollars && body >= 0) return [{ kind: 'text', text: '', spaced }, body + dollars.length - at];
    const word = match(WORD);
    if (word) return [{ kind: 'word', text: word, spaced }, word.length];
    const number = match(NUMBER);
    if (number) return [{ kind: 'number', text: number, spaced }, number.length];
    if (match(ARRAY)) return [{ kind: 'sign', text: '[]', spaced }, match(ARRAY)!.length];
    const char = script[at]!;
    const close = CLOSED_BY[char];
    const isEscaped = escapes || (!spaced && /^e$/i.test(before?.text ?? ''));
    const end = close && quoteEnd(script, at, close, isEscaped && char !== '[');
    if (!close || end === undefined) return [{ kind: 'sign', text: char, spaced }, 1];
    const raw = script.slice(at, end as number);
    if (char === "'") return [{ kind: 'text', text: raw, spaced }, raw.length];
    return [{ kind: 'name', text: raw.slice(1, -1).replaceAll(close + close, close), spaced }, raw.length];
  }
}
