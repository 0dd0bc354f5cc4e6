/*
 * Checks the capitals across runs, where a field's text stays as it is.
 */
import { expect, test } from 'vitest';
import { sentenceCase } from './sentence-case.ts';

test('sentences begin with capitals, whatever their runs and fields', () => {
  const bold = { bold: true };
  const field = { t: 'ACME', f: { type: 'company' } };
  // The dot in "3.5" ends no sentence, as no space follows it; '?") ' does.
  const paras = [
    { runs: [{ t: 'hello WORLD.' }, { t: ' second ', s: bold }, { t: 'ONE, and I\'m 3.5 M ("so?") far' }] },
    { runs: [field, { t: ' IS here' }] },
  ];
  expect(sentenceCase({ paras }).paras.map(({ runs }) => runs.map(({ t }) => t))).toEqual([
    ['Hello world.', ' Second ', 'one, and I\'m 3.5 m ("so?") Far'],
    ['ACME', ' is here'],
  ]);
});
