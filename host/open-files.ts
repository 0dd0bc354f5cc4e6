import { soon } from './disk.ts';
import type { Disk } from './disk-process.ts';
import type { Handle } from './requests.ts';
import type { Sessions } from './sessions.ts';
import type { ShellWindow } from './shell/window.ts';

/** Knows which window shows which file, so that none becomes two drawings. Gives what finds the window of a file. */
export function openFiles(
  handle: Handle,
  disk: Disk,
  shared: Sessions,
  windows: () => readonly ShellWindow[],
): (path: string) => Promise<ShellWindow | undefined> {
  const files = new WeakMap<ShellWindow, { file?: string }>();
  const realPath = async (path: string) => String(await disk.ask('file:real', [path]));
  const showing = (file: string) => windows().filter(window => files.get(window)?.file === file);

  handle('win:setFile', async (window, path: string | null) => {
    const now: { file?: string } = {};
    files.set(window, now);
    if (path === null) return;
    const file = await realPath(path);
    now.file = file;
    // Another one may have taken its place meanwhile.
    if (files.get(window) !== now) return;
    const mates = [window, ...shared.others(window)];
    for (const other of showing(file)) if (!mates.includes(other)) other.send('file:taken');
  });
  handle('win:withFile', async (window, path: string) => {
    const all = showing(await realPath(path));
    return all.includes(window) ? null : (all[0]?.id ?? null);
  });

  return async path => showing((await soon<string>(disk, 'file:real', path)) ?? path)[0];
}
