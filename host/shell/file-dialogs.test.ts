/*
 * Tries the Windows branches on other systems, by putting a shell script called powershell.exe in
 * front of everything else in PATH. What it prints and its exit code are all that the tested
 * functions learn from it.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { systemFileDialog } from './file-dialogs.ts';
import { openWithSystem } from './system.ts';

describe.skipIf(process.platform === 'win32')('on Windows', () => {
  const path = process.env.PATH;
  const folder = mkdtempSync(join(tmpdir(), 'orvandel-powershell-'));
  /** Stands in for the system's shell, which ends as it is told. */
  const shellSays = (output: string, code: number) => {
    // printf resolves the escapes, so a doubled backslash in `output` arrives as one and `\r\n` as
    // a real line end. The line on stderr is noise that must not turn up in the results.
    writeFileSync(
      join(folder, 'powershell.exe'),
      `#!/bin/sh\nprintf '${output}'\necho '#< CLIXML' >&2\nexit ${code}\n`,
    );
    chmodSync(join(folder, 'powershell.exe'), 0o755);
  };
  beforeAll(() => {
    process.env.PATH = `${folder}${delimiter}${path}`;
  });
  afterAll(() => {
    process.env.PATH = path;
    rmSync(folder, { recursive: true });
  });

  test.each([
    ['chosen', 'C:\\\\Müller\\\\a.vsdx\\r\\nC:\\\\b.svg\\r\\n', 0, ['C:\\Müller\\a.vsdx', 'C:\\b.svg']],
    ['cancelled', '', 2, []],
    ['not to be had', 'Cannot create type.\\r\\n', 1, undefined],
  ])('a file dialog is %s', async (_name, output, code, paths) => {
    shellSays(output, code);
    expect(await systemFileDialog({ kind: 'open', title: 'Open', path: '/a', filters: [] }, 'win32')).toEqual(paths);
  });

  test('a file that nothing opens gives the reason in words', async () => {
    shellSays('No application is associated.\\r\\n', 1);
    expect(await openWithSystem('a.xyz', 'win32')).toBe('No application is associated.');
  });
});
