/*
 * Checks typing corrections by replaying text one character at a time through `correction` and
 * comparing what is left at the end. Each correction is written back before the next character, so
 * later ones see corrected text. Options come from the shared store unless a case overrides them,
 * and no editor or selection is involved.
 */
import { afterEach, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { type AutoCorrectSettings, autoCorrectOptions, correction } from './auto-correct.ts';
import { AUTOCORRECT_LIST, replacementsIn } from './auto-correct-list.ts';

/** What becomes of a text that is typed at the start of a paragraph, one character after the other. */
function typed(text: string, options: Partial<AutoCorrectSettings> & { language?: string } = {}): string {
  // `from` counts back from the end, with the character just typed included. For "teh " it is 4
  // and `length` is 3, so `start` is 0 and "The" goes in before the space.
  let all = '';
  for (const character of text) {
    all += character;
    const found = correction(all, index => index === 0, { ...autoCorrectOptions(), ...options });
    if (!found) continue;
    const start = all.length - found.from;
    all = all.slice(0, start) + found.text + all.slice(start + found.length);
  }
  return all;
}

// The last test writes to the shared settings; without this reset its list would carry over into
// whatever runs next.
afterEach(() => {
  store.settings = { ...store.settings, autoCorrect: undefined };
});

// Longer entries are tried first, so "<=>" wins over "=>". An entry that continues a word, number
// or arrow is left alone, as in "11/2" and "-->", and "i" needs a space after it, not a comma.
test.each([
  ['teh ', 'The '],
  ['See teh ', 'See the '],
  ['End. teh ', 'End. The '],
  ['See (c).', 'See ©.'],
  ['A i ', 'A I '],
  ['A i, ', 'A i, '],
  ['A hi ', 'A hi '],
  ['Il a obéi ', 'Il a obéi '],
  ['école ici. über mir ', 'École ici. Über mir '],
  ['See 11/2 ', 'See 11/2 '],
  ['See 1/2 ', 'See ½ '],
  ['A <=> B => C ', 'A ⇔ B ⇒ C '],
  ["\"A\" ('b') don't", '“A” (‘b’) don’t'],
  ['A <-> B --> C -- D ', 'A <-> B --> C – D '],
  ['THe THE PCs ', 'The THE PCs '],
  ['HCl and KBr at 5 MHz or 3 GPa ', 'HCl and KBr at 5 MHz or 3 GPa '],
  ['Use e.g. teh cat etc. and so on. now ', 'Use e.g. the cat etc. and so on. Now '],
  ['one two. three four! five six, ten ', 'One two. Three four! Five six, ten '],
  ['See a. etc b ', 'See a. etc b '],
  ['1. first (one). second ', '1. First (one). Second '],
  ['yes, please ', 'Yes, please '],
  ['order: new, old. done! ', 'Order: new, old. Done! '],
])('%s becomes %s', (text, result) => expect(typed(text)).toBe(result));

// A word such as "a" or "log" is held until the next one: "man" behind it gives "A man", while "="
// leaves it small.
test.each([
  ['r = 3 cm ', 'r = 3 cm '],
  ['a = 3 cm ', 'a = 3 cm '],
  ['sin x + y ', 'sin x + y '],
  ['a man sits. log in now ', 'A man sits. Log in now '],
  ['see approx. two, dept. three ', 'See approx. two, dept. three '],
  ['see no. five, tel. or ext. six, qty. two ', 'See no. five, tel. or ext. six, qty. two '],
  ['approx. two ', 'approx. two '],
])('formulas and abbreviations stay as typed: %s', (text, result) => expect(typed(text)).toBe(result));

// "3." is an ordinal in German, so "und" stays small, but in English it ends the sentence.
test.each([
  ['de', "ca. zwei Meter. \"wort\", geht's? 'so' ", 'ca. zwei Meter. „wort“, geht’s? ‚so‘ '],
  ['de', 'am 3. und 4. Tag, Nr. fünf. neu ', 'Am 3. und 4. Tag, Nr. fünf. Neu '],
  ['pl', 'w 2. kwartale ', 'w 2. kwartale '],
  ['en', 'it has 3. now ', 'It has 3. Now '],
  ['de-CH', '"Wort"', '«Wort»'],
  ['fr', '"art" ', '«\u202fart\u202f» '],
])('in %s %s becomes %s', (language, text, result) => expect(typed(text, { language })).toBe(result));

// With `sentences` off the word is still replaced, only without its capital.
test('each kind of correction can be off', () => {
  const off = { replace: false, quotes: false, sentences: false, twoCaps: false };
  expect(typed('teh "i" THe (c) ', off)).toBe('teh "i" THe (c) ');
  expect(typed('teh ', { sentences: false })).toBe('the ');
});

test('English words are replaced in English alone, signs and the words of the user everywhere', () => {
  const list = [...AUTOCORRECT_LIST, ['mfg', 'Mit freundlichen Grüßen']] as const;
  const inLanguage = (language: string) => typed('A im (c) mfg ', { list: replacementsIn(language, list) });
  expect([inLanguage('en-GB'), inLanguage('de')]).toEqual([
    "A I'm © Mit freundlichen Grüßen ",
    'A im © Mit freundlichen Grüßen ',
  ]);
});

// Options are read anew for each character, so the list set here applies at once. ['bad'] lacks a
// replacement and is filtered out; an empty list is still a list and does not bring back the
// built-in one.
test('a list of the user takes the place of the built-in one', () => {
  store.settings = { ...store.settings, autoCorrect: { list: [['omw', 'on my way'], ['bad']] } };
  expect(typed('I omw teh ')).toBe('I on my way teh ');
  store.settings = { ...store.settings, autoCorrect: { list: [] } };
  expect(typed('A teh ')).toBe('A teh ');
});
