/*
 * Provokes real failures of the file system and the engine, and checks the sentence that reasonOf
 * makes of each.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { reasonOf } from './reason.ts';

test('failures with files are told in plain words', async () => {
  const failure = (path: string) => readFile(path).then(String, reasonOf);
  expect(await failure('/no such folder/plan')).toMatch(/^The file or folder isn't there/);
  expect(await failure(import.meta.dirname)).toBe('This is a folder and not a file.');
  // It has the form of a system code but no entry among the meanings, so the message stays as it
  // is.
  expect(reasonOf(new Error('EXOTIC: who knows'))).toBe('EXOTIC: who knows');
  expect(reasonOf('The file is read-only.')).toBe('The file is read-only.');
});

test('errors of the engine are told in plain words, too', () => {
  // The addition after the call keeps each frame on the stack, so the recursion surely overflows.
  const endless = (): number => endless() + 1;
  const said = (action: () => unknown) => {
    try {
      return String(action());
    } catch (error) {
      return reasonOf(error);
    }
  };
  expect(said(endless)).toBe('Something in it is nested too deeply.');
  expect(said(() => (undefined as unknown as string).length)).toBe("Something in it isn't as it should be.");
  // That many characters are beyond the longest string V8 allows, so repeat throws at once and
  // takes no memory.
  expect(said(() => 'x'.repeat(2 ** 30))).toBe('It is too large for the memory.');
});
