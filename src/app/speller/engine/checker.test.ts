/*
 * Tests the checker with a real Hunspell engine and, for English, real dictionaries, mostly
 * through `scanWords`, which decides what in a text is asked about. `marked` turns the hits into
 * one string, so that a table of texts can cover the rules. The English and Russian checkers are
 * shared by the tests, while the one for added and ignored words makes its own.
 */
import { readFileSync } from 'node:fs';
import { loadModule } from 'hunspell-asm';
import { expect, test } from 'vitest';
import { type Checker, createChecker, twice } from './checker.ts';
import { type ScanOptions, scanWords } from './scan-words.ts';

const factory = await loadModule();
const read = (path: string): Uint8Array => readFileSync(new URL(path, import.meta.url));
const english = (ignored?: ReadonlySet<string>): Checker =>
  createChecker(
    factory,
    {
      code: 'en-US',
      aff: read('../../../../node_modules/dictionary-en/index.aff'),
      dic: read('../../../../node_modules/dictionary-en/index.dic'),
      more: [read('../words/extra.dic')],
      rare: read('../words/kjv.dic'),
      words: ['Quendrix'],
    },
    ignored,
  );
const checker = english();
const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * The affix data only names the encoding and the list holds a single word, so any other Cyrillic
 * word is wrong.
 */
const russian = createChecker(factory, {
  code: 'ru',
  aff: bytes('SET UTF-8\n'),
  dic: bytes('1\nслово\n'),
  words: [],
});

/**
 * The first three leave words out when true, whereas `repeated` adds marks: `QZX` is marked only
 * with `upper: false`.
 */
const ALL: ScanOptions = { upper: true, numbers: true, internet: true, repeated: true };
/** The words that are marked, repeated ones in brackets. */
const marked = (text: string, options: Partial<ScanOptions> = {}, by = checker) =>
  scanWords(text, { ...ALL, ...options }, by)
    .map(({ c, word, repeat }) => {
      // The position must point into the text as given, even where the checker compares a changed
      // form, such as one with straight apostrophes.
      expect(text.slice(c, c + word.length)).toBe(word);
      return repeat ? `[${word}]` : word;
    })
    .join(' ');

test.each<[text: string, expected: string, options?: Partial<ScanOptions>]>([
  ['The quik brown (foks), "jumpt".', 'quik foks jumpt'],
  ['a x 12 is fine', ''],
  ['The the plan', '[the]'],
  ['wrod wrod', 'wrod [wrod]'],
  ['very, very good and so-so', ''],
  ['the the', '', { repeated: false }],
  ['total \ufffc\ufffc total', ''],
  ['\ufffcth and wro\ufffc', ''],
  ['NASAX, URLQs and QZX', ''],
  ['QZX', 'QZX', { upper: false }],
  ['zzq12 is', ''],
  ['zzq12 is word12', 'zzq12', { numbers: false }],
  ['see www.exampel.zz/wrod, me@wrod.zz, c:\\wrod and ./wrod/foks the wrod.com', ''],
  ['the wrod.com the', ''],
  ['wrod.com', 'wrod', { internet: false }],
  ["'tis nothin' for the bosses’ wrod's", "wrod's"],
  ['the Smiths met the smithz', 'smithz'],
  ['a co-owner of the multi-step walk-a-thon, anti-wrodly', 'wrodly'],
  ['ber-sqll-01 and fra-fw-a, a 20-yaer pre-wrodd', 'yaer wrodd'],
  ['respon\u00adsibility', ''],
  ['pre-aproval and Aprove/Reject, src/wrod/foks', 'aproval Aprove'],
  ['The résumé of a naïve kanban helpdesk, its workspaces, SaaS and Gantt charts', ''],
  ['Abishag slept while Quendrix’s swimlanes ran', ''],
  ['Слово по-русски', ''],
  [':WebShopp calls createIntentt(ordr_id) and payy(), then custmrId', ''],
  ['two wrod(s) (foks)', 'wrod foks'],
  ['5 mol of HCl at 3 Gbit, ln x, but THe and QuikLy', 'THe'],
])('marks in %j: %j', (text, expected, options) => {
  expect(marked(text, options)).toBe(expected);
});

test('only the writing system of the dictionary is checked', () => {
  // Latin words fail the script test, so even `wrod` isn't marked.
  expect(marked('слово слво word wrod', {}, russian)).toBe('слво');
});

test('suggests the usual words first, and with the apostrophes of the text', () => {
  expect(checker.suggest('responsability')[0]).toBe('responsibility');
  // The first two equal the meant word once double letters are written once, which ranks first.
  // The others are slips: `wrod` and `word` part after the `w`, and swapping the first two letters
  // of `rod` gives `ord`; `labl` lacks just the `e`.
  const slips = { speling: 'spelling', smal: 'small', wrod: 'word', labl: 'label', tset: 'test', Ths: 'This' };
  expect(Object.keys(slips).map(word => checker.suggest(word)[0])).toEqual(Object.values(slips));
  expect(checker.suggest('dont')).toContain("don't");
  expect(checker.suggest('dont’s').every(word => !word.includes("'"))).toBe(true);
  // Words of the rare list rank last, so 20 are asked for lest the usual limit of 8 cut this one
  // off. An index above 0 means that it is found, but not first.
  const rare = checker.suggest('Abisag', 20).indexOf('Abishag');
  expect(rare).toBeGreaterThan(0);
});

test('added and ignored words are right from then on', () => {
  const ignored = new Set<string>();
  // `add` changes the engine itself, so the shared checker would carry the word into other tests.
  const own = english(ignored);
  expect(marked("Foobarly foobarly's wrodly", {}, own)).toBe("Foobarly foobarly's wrodly");
  own.add('foobarly');
  ignored.add('wrodly');
  // The checker reads this very set but remembers its verdicts, and can't notice a change to the
  // set; `add` clears them by itself.
  own.forget();
  expect(marked("Foobarly foobarly's wrodly", {}, own)).toBe('');
  expect(marked('The the file of of', {}, own)).toBe('[the] [of]');
  // No `forget` is needed here, since `repeatable` asks the set each time. The key is `the the` in
  // small letters, so it also covers `The the`.
  ignored.add(twice('the'));
  expect(marked('The the file of of teh', {}, own)).toBe('[of] teh');
  own.dispose();
});
