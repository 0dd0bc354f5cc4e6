/*
 * Checks `mergedText` by giving it an old text and what two windows made of it, and comparing the
 * result. Most cases are plain strings that go in through `textOf` and come out through
 * `plainTextOf`, while the format cases build their runs by hand.
 */
import { expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { mergedText } from './merged-text.ts';

// The columns are the name, the old text, mine, theirs and the merged text. Where both add at one
// place, theirs comes first: "a b" and "a c" give "a c b".
test.each([
  [
    'typed after what was replaced',
    'Ask the old customer',
    'Ask the old customer today',
    'Ask the new customer',
    'Ask the new customer today',
  ],
  ['typed in both', 'a b c', 'x a b c', 'a b c y', 'x a b c y'],
  ['typed at one place', 'a', 'a b', 'a c', 'a c b'],
  ['the same in both', 'old one', 'new one', 'new one', 'new one'],
  ['the same words', 'old one', 'older one', 'new one', 'older one'],
  ['lines', 'a\nb', 'a\nb\nc', 'x\nb', 'x\nb\nc'],
  ['typed into an empty text', '', 'a', 'b', 'b a'],
  ['all replaced', 'old', 'typed anew', 'new', 'typed anew'],
  ['replaced what is taken away', 'Ask Ann', '', 'Ask Bea', 'Bea'],
  ['typed beside what is taken away', 'a b c', 'c', 'a b new c', 'new c'],
  ['typed where all is taken away', 'a b', 'a b new', '', 'new'],
  ['both take away', 'a b c', 'a b', 'a', 'a'],
  ['moved words', 'a b', 'new b', 'b c', 'new b c'],
])('%s', (_, before, mine, theirs, both) => {
  const text = mergedText(textOf(before), textOf(mine), textOf(theirs));
  expect(plainTextOf({ text })).toBe(both);
});

// Each run becomes a piece of its own, yet no blanks get in between, since "H3" and "3O" already
// stand side by side in `theirs`.
test('parts of a word that look different stay together', () => {
  const water = (count: string) => ({ paras: [{ runs: [{ t: 'H' }, { t: count, s: { bold: true } }, { t: 'O' }] }] });
  const more = { paras: [{ runs: [...water('2').paras[0]!.runs, { t: ' here' }] }] };
  expect(plainTextOf({ text: mergedText(water('2'), more, water('3')) })).toBe('H3O here');
});

// Theirs has as many pieces as the old text, so its one long difference is split into one for each
// piece. That leaves room for "only " before "the".
test('a format that the text was given meanwhile is kept beside the typed words', () => {
  const bold = { paras: [{ runs: [{ t: 'Ask the customer', s: { b: true } }], s: { align: 'left' as const } }] };
  expect(mergedText(textOf('Ask the customer'), textOf('Ask only the customer'), bold as never)).toEqual({
    paras: [
      {
        runs: [{ t: 'Ask ', s: { b: true } }, { t: 'only ' }, { t: 'the customer', s: { b: true } }],
        s: { align: 'left' },
      },
    ],
  });
});

// Each text has some 10,000 pieces, whose pairs exceed `MOST`. The common beginning or end is
// skipped first, so just two added pieces are left to compare on either side.
test('long texts are merged, too', () => {
  const long = Array.from({ length: 5000 }, (_, i) => `w${i}`).join(' ');
  const text = mergedText(textOf(long), textOf(`${long} mine`), textOf(`theirs ${long}`));
  expect(plainTextOf({ text })).toBe(`theirs ${long} mine`);
});
