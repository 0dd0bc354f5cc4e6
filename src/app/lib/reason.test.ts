import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { reasonOf } from './reason.ts';

test('failures with files are told in plain words', async () => {
  const failure = (path: string) => readFile(path).then(String, reasonOf);
  expect(await failure('/no such folder/plan')).toMatch(/^The file or folder isn't there/);
  expect(await failure(import.meta.dirname)).toBe('This is a folder and not a file.');
  expect(reasonOf(new Error('EXOTIC: who knows'))).toBe('EXOTIC: who knows');
  expect(reasonOf('The file is read-only.')).toBe('The file is read-only.');
});
