/*
 * Cuts formula text into tokens from left to right, with one position that the branches of the
 * loop move on. A number takes the unit behind it along and is stored in base units, a reference
 * to another sheet becomes a single "id" token, and text that fits no branch throws. The order of
 * the branches matters, since some characters mean different things after a number.
 */
import type { FormulaToken, FormulaUnit } from './types.ts';
import { toBase, UNIT_SUFFIXES } from './units.ts';

const NUMBER = /(?:\d+(?:\.\d*)?|\.\d+)(?:[eE][+-]?\d+)?/y;
const NAME = /[A-Za-z_\u00c0-\uffff][\w.\u00c0-\uffff]*(?:\[\d+\])?/y;
const CELL = /![A-Za-z_\u00c0-\uffff][\w.\u00c0-\uffff]*(?:\[\d+\])?/y;
const QUOTED = /'([^']*)'!([A-Za-z_\u00c0-\uffff][\w.\u00c0-\uffff]*)/y;
const WORD_CHARACTER = /[A-Za-z0-9_]/;
const TWO_CHARACTER_OPERATORS = new Set(['<>', '<=', '>=']);
const OPERATORS = '+-*/^&=<>(),;%';

/**
 * Forms marked `word` must not run on into more letters; signs such as "%" and forms with a dot
 * end by themselves.
 */
const SUFFIX_LIST = UNIT_SUFFIXES.flatMap(([unit, forms]) =>
  forms.map(form => ({ unit, form, word: /[a-z]/.test(form) && !form.endsWith('.') })),
);

/** The tokens of a formula, closed by an "end". Throws with a message for the user. */
export function tokenizeFormula(text: string): FormulaToken[] {
  const tokens: FormulaToken[] = [];
  let at = 0;

  const match = (pattern: RegExp): RegExpExecArray | null => {
    // The patterns are shared and sticky, so each match has to be told where to begin.
    pattern.lastIndex = at;
    return pattern.exec(text);
  };

  while (at < text.length) {
    const ch = text[at]!;
    if (/\s/.test(ch)) {
      at++;
      continue;
    }

    const number = match(NUMBER);
    if (number) {
      at += number[0].length;
      // Looking for the unit here keeps the quotation mark of 5" from opening a string, and makes
      // 50% one token with the value 0.5 instead of a number and an operator.
      const suffix = unitAt(text, at);
      if (suffix) at = suffix.end;
      const u = suffix?.unit ?? '';
      tokens.push({ t: 'num', v: toBase(Number(number[0]), u), u });
      continue;
    }

    if (ch === '"') {
      let end = text.indexOf('"', at + 1);
      // A doubled quotation mark belongs to the string, so the search goes on behind the pair.
      while (end >= 0 && text[end + 1] === '"') end = text.indexOf('"', end + 2);
      if (end < 0) throw new Error('A string is missing its closing quotation mark.');
      tokens.push({ t: 'str', v: text.slice(at + 1, end).replaceAll('""', '"') });
      at = end + 1;
      continue;
    }

    const name = match(NAME);
    if (name) {
      at += name[0].length;
      let v = name[0];
      if (text[at] === '!') {
        const cell = match(CELL);
        if (!cell) throw new Error(`A cell name is missing after "${v}!".`);
        at += cell[0].length;
        v += cell[0];
      }
      tokens.push({ t: 'id', v: v.endsWith('.') ? v.slice(0, -1) : v });
      continue;
    }

    if (ch === "'") {
      const quoted = match(QUOTED);
      if (!quoted) throw unexpected(ch);
      at += quoted[0].length;
      // The quotes are dropped, which gives the same "sheet!cell" form as a plain name.
      tokens.push({ t: 'id', v: `${quoted[1]}!${quoted[2]}` });
      continue;
    }

    // Pairs are tried first, or "<=" would fall apart into "<" and "=".
    const two = text.slice(at, at + 2);
    if (TWO_CHARACTER_OPERATORS.has(two)) {
      tokens.push({ t: 'op', v: two });
      at += 2;
    } else if (OPERATORS.includes(ch)) {
      // Both argument separators leave as a comma, so a reader of the tokens handles only one.
      tokens.push({ t: 'op', v: ch === ';' ? ',' : ch });
      at++;
    } else {
      throw unexpected(ch);
    }
  }
  tokens.push({ t: 'end' });
  return tokens;
}

export const unexpected = (what: string): Error => new Error(`Unexpected "${what}" in the formula.`);

/** The unit that stands at a place after a number, blanks before it included. */
function unitAt(text: string, from: number): { unit: FormulaUnit; end: number } | undefined {
  let at = from;
  while (text[at] === ' ' || text[at] === '\t') at++;
  const ahead = text.slice(at, at + 8).toLowerCase();
  if (!ahead) return undefined;
  for (const { unit, form, word } of SUFFIX_LIST) {
    if (!ahead.startsWith(form)) continue;
    const next = text[at + form.length];
    // In "5 min" neither "mi" nor "m" is accepted because letters follow, so "min" becomes a name
    // of its own.
    if (word && next !== undefined && WORD_CHARACTER.test(next)) continue;
    return { unit, end: at + form.length };
  }
  return undefined;
}
