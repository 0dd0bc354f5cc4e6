/*
 * Checks that a file promised to a new window counts as open there, and is free again once that
 * window reports that it shows none.
 */
import { expect, test } from 'vitest';
import type { Disk } from './disk-process.ts';
import { openFiles } from './open-files.ts';
import { requestTable } from './requests.ts';
import { sessions } from './sessions.ts';
import type { ShellWindow } from './shell/window.ts';

test('a file that a new window is still to open is not opened twice, until that window gives it up', async () => {
  const { handle, answer } = requestTable();
  const disk: Disk = { ask: async (_task, [path]) => path, idle: async () => {} };
  const window = { id: 1 } as ShellWindow;
  const files = openFiles(handle, disk, sessions(), () => [window]);
  expect(await files.withFile('/plan')).toBeUndefined();
  files.expect(window, '/plan');
  expect(await files.withFile('/plan')).toBe(window);
  // Another window gets the id of the holder; the holder itself would get null, as it needn't be
  // sent elsewhere.
  expect(await answer({ id: 2 } as ShellWindow, 'win:withFile', ['/plan'])).toBe(1);
  await answer(window, 'win:setFile', [null]);
  expect(await files.withFile('/plan')).toBeUndefined();
});
