/*
 * Lays out short paragraphs and checks where a word, given by its offset in the unwrapped text, is
 * found in the finished lines. Results are turned back from points into letters, so expected
 * places can be counted by hand.
 */
import { expect, test } from 'vitest';
import type { CharStyle, ParaStyle, TextRun } from '../types/index.ts';
import { layoutText } from './layout.ts';
import { placesOf } from './marked-words.ts';

// Without a canvas every letter is half its size wide.
const CHAR: CharStyle = { size: 10 };
/**
 * With size 10 and single spacing the baselines lie at 8, 18 and so on, so `y / 10` rounded down
 * is the line's number.
 */
const LEFT: ParaStyle = { align: 'left', lineSpacing: 1 };

/** The places of a word as [line, x, width] in letters. */
function places(runs: TextRun[], c: number, word: string, width: number, char = CHAR, para = LEFT) {
  const text = { paras: [{ runs }] };
  const { lines } = layoutText(text, char, para, width * 5, 100, 'top');
  return placesOf({ c, word }, text.paras[0]!, lines, char).map(({ x, y, w }) => [Math.floor(y / 10), x / 5, w / 5]);
}

test.each([
  ['on one line', [{ t: 'the wrod is' }], 4, 'wrod', 40, [[0, 4, 4]]],
  ['behind blanks that the line has lost', [{ t: 'the   wrod' }], 6, 'wrod', 5, [[1, 0, 4]]],
  [
    'broken between letters',
    [{ t: 'Responsibilityy' }],
    0,
    'Responsibilityy',
    10,
    [
      [0, 0, 10],
      [1, 0, 5],
    ],
  ],
  [
    'in two formats',
    [{ t: 'a wr' }, { t: 'od', s: { bold: true } }],
    2,
    'wrod',
    40,
    [
      [0, 2, 2],
      [0, 4, 2],
    ],
  ],
  ['behind a field', [{ t: '12', f: { type: 'pageNumber' } }, { t: ' wrod' }], 3, 'wrod', 40, [[0, 3, 4]]],
] as [string, TextRun[], number, string, number, number[][]][])(
  'a word is found %s',
  (_, runs, c, word, width, expected) => {
    expect(places(runs, c, word, width)).toEqual(expected);
  },
);

test('a word is found though capitals are longer, and between blanks that justify a line', () => {
  // "ß" becomes "SS", which moves the word from 5 to 6. Below, 9 letters in a room of 12 leave 1.5
  // more for each of two blanks: 2 + 1.5 = 3.5.
  expect(places([{ t: 'groß wrod' }], 5, 'wrod', 40, { ...CHAR, caps: 'all' })).toEqual([[0, 6, 4]]);
  const [word] = places([{ t: 'a wrod bb ccccc' }], 2, 'wrod', 12, CHAR, { ...LEFT, align: 'justify' });
  expect(word!.slice(0, 2)).toEqual([0, 3.5]);
});
