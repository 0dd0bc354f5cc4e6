import { soon } from './disk.ts';
import type { Disk } from './disk-process.ts';
import type { Handle } from './requests.ts';
import type { Sessions } from './sessions.ts';
import type { ShellWindow } from './shell/window.ts';

export interface OpenFiles {
  /** The window that shows a file, or is about to. */
  withFile(path: string): Promise<ShellWindow | undefined>;
  /** A new window will open a file; until it does, or can't, others leave that to it. */
  expect(window: ShellWindow, path: string): void;
  /** The file that a window shows or showed last. */
  of(window: ShellWindow): string | undefined;
  /** The files that are shown. */
  all(): string[];
}

/** Knows which window shows which file, so that none becomes two drawings. */
export function openFiles(
  handle: Handle,
  disk: Disk,
  shared: Sessions,
  windows: () => readonly ShellWindow[],
  onChange: () => void = () => {},
): OpenFiles {
  const files = new WeakMap<ShellWindow, { file?: string }>();
  const realPath = async (path: string) => String(await disk.ask('file:real', [path]));
  const showing = (file: string) => windows().filter(window => files.get(window)?.file === file);

  handle('win:setFile', async (window, path: string | null) => {
    const now: { file?: string } = {};
    files.set(window, now);
    if (path === null) return onChange();
    const file = await realPath(path);
    now.file = file;
    onChange();
    // Another one may have taken its place meanwhile.
    if (files.get(window) !== now) return;
    const mates = [window, ...shared.others(window)];
    for (const other of showing(file)) if (!mates.includes(other)) other.send('file:taken');
  });
  handle('win:withFile', async (window, path: string) => {
    const all = showing(await realPath(path));
    return all.includes(window) ? null : (all[0]?.id ?? null);
  });

  return {
    withFile: async path => showing((await soon<string>(disk, 'file:real', path)) ?? path)[0],
    of: window => files.get(window)?.file,
    all: () => [...new Set(windows().flatMap(window => files.get(window)?.file ?? []))],
    expect(window, path) {
      const now = { file: path };
      files.set(window, now);
      const follow = (file: string) => {
        now.file = file;
      };
      realPath(path).then(follow, () => {});
    },
  };
}
