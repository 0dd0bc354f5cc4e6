import { readdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { correctShortcuts } from './shortcuts.ts';

/**
 * Browsers put each application that they install into the system's menu, with a command that starts it without this
 * host. Makes it start the host.
 */
export async function correctMenuEntry(profileDir: string, browserPath: string): Promise<void> {
  const args = [join(import.meta.dirname, 'host.mjs'), `--browser=${browserPath}`];
  if (process.platform === 'linux') await correctDesktopEntries(profileDir, args);
  if (process.platform === 'win32') await correctShortcuts(profileDir, args);
}

/** As one word of a desktop entry's command line. */
const quoted = (word: string) => `"${word.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;

async function correctDesktopEntries(profileDir: string, args: string[]): Promise<void> {
  const data = process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
  for (const folder of [join(data, 'applications'), join(homedir(), '.gnome', 'apps')]) {
    const names = await readdir(folder).catch(() => []);
    for (const name of names.filter(one => one.endsWith('.desktop'))) {
      const text = await readFile(join(folder, name), 'utf8').catch(() => '');
      // The second is an entry that was corrected when this host was in another folder.
      if (!text.includes(`--user-data-dir=${profileDir}`) && !/^Exec=.*host\.mjs" .*%F$/m.test(text)) continue;
      const line = `Exec=${[process.execPath, ...args].map(quoted).join(' ')} %F`;
      const corrected = text.replace(/^Exec=.*$/m, () => line);
      if (corrected !== text) await writeFile(join(folder, name), corrected).catch(() => {});
    }
  }
}
