/*
 * Checks how a part of a paragraph is replaced across runs and fields. Each row writes its runs as
 * one string, which is parsed, edited through `update` and written back for comparison.
 */
import { expect, test } from 'vitest';
import type { RichText, TextRun } from '../types/index.ts';
import { update } from '../update.ts';
import { paraText, replaceText } from './rich-text.ts';

/** Runs in a line: "plain|*bold*|{field}". */
const parse = (text: string): TextRun[] =>
  text.split('|').map(part => {
    if (part.startsWith('{')) return { t: part.slice(1, -1), f: { type: 'pageName' } };
    return part.startsWith('*') ? { t: part.slice(1, -1), s: { bold: true } } : { t: part };
  });
/**
 * A run that has lost its text still shows, a bold one as `**`, so leftover empty runs can't go
 * unnoticed.
 */
const show = ({ paras }: RichText): string =>
  paras[0]!.runs.map(({ t, s, f }) => (f ? `{${t}}` : s ? `*${t}*` : t)).join('|');

// Offsets count a field's characters too. In the second row the part spans 2 to 6: `a wr` takes
// the word, the bold `o` is emptied and removed, and `d is` loses its `d`.
test.each([
  ['in one run', 'the wrod is', 4, 4, 'word', 'the word is'],
  ['over several runs, in the format of the first', 'a wr|*o*|d is', 2, 4, 'word', 'a word| is'],
  ['an emptied run leaves', 'wr|*od*| is', 0, 4, 'word', 'word| is'],
  ['the whole text, which keeps its format', '*wrod*', 0, 4, '', '**'],
  ['fields are never cut', 'ab|{12}|cd', 1, 4, 'X', 'aX|{12}|d'],
  ['an empty field is one character long', 'ab|{}|wrod', 3, 4, 'word', 'ab|{}|word'],
  ['an insertion within a run', 'abcd', 2, 0, '-', 'ab-cd'],
  ['an insertion between runs goes to the later one', 'ab|*cd*', 2, 0, '-', 'ab|*-cd*'],
  ['before a field', 'ab|{12}', 2, 0, '-', 'ab|-|{12}'],
  ['at the end', '{12}', 2, 0, '-', '{12}|-'],
])('replaces %s', (_, before, offset, length, replacement, after) => {
  // There is no paragraph 1, so the second check expects the very same object back.
  const text = { paras: [{ runs: parse(before) }] };
  expect(show(update(text, draft => replaceText(draft, 0, offset, length, replacement)))).toBe(after);
  expect(update(text, draft => replaceText(draft, 1, offset, length, replacement))).toBe(text);
});

test('a field is as many marks as its text has characters, at least one', () => {
  expect(paraText({ runs: parse('a|{12}|b|{}') })).toBe('a\ufffc\ufffcb\ufffc');
});
