/*
 * Fills a temporary folder with made-up shortcuts and checks which of them wrongShortcuts names.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { wrongShortcuts } from './shortcuts.ts';

test('shortcuts that would start the editor without its host are found, and no others', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-shortcuts-'));
  const host = (path: string) => `"${path}\\host.mjs" "--browser=C:\\chrome.exe"`;
  // Mail.lnk names another profile folder and Notes.txt lacks the .lnk ending, so neither counts.
  // Right.lnk names the current host, which clears it.
  const arguments_ = {
    'Browser Apps/Orvandel.lnk':
      '--profile-directory=Default --user-data-dir="C:\\Users\\Jörg B\\Browser" --app-id=abc',
    'Moved.lnk': host('D:\\old'),
    'Right.lnk': `${host('D:\\new')} C:\\Users\\Jörg B\\Browser\\icon.ico`,
    'Mail.lnk': '--profile-directory=Default --user-data-dir="C:\\Users\\Jörg B\\Mail"',
    'Notes.txt': host('D:\\old'),
  };
  mkdirSync(join(folder, 'Browser Apps'));
  // The search compares UTF-16LE bytes, so the text must be written in that encoding, here between
  // other characters as in a binary file.
  for (const [name, text] of Object.entries(arguments_))
    writeFileSync(join(folder, name), Buffer.from(`L\0${text}\0`, 'utf16le'));
  const args = ['D:\\new\\host.mjs', '--browser=C:\\chrome.exe'];
  // The folder "none" does not exist, and must count as empty instead of failing the search.
  const found = await wrongShortcuts([folder, join(folder, 'none')], 'C:\\Users\\Jörg B\\Browser', args);
  expect(found.map(path => basename(path)).sort()).toEqual(['Moved.lnk', 'Orvandel.lnk']);
  rmSync(folder, { recursive: true });
});
