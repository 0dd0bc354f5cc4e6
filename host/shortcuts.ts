import { readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { powershell } from './shell/run.ts';

/** Where Windows keeps shortcuts: the start menu, the task bar and the desktop. */
const shortcutFolders = (env: NodeJS.ProcessEnv) => [
  join(env.APPDATA ?? '', 'Microsoft', 'Windows', 'Start Menu', 'Programs'),
  join(env.APPDATA ?? '', 'Microsoft', 'Internet Explorer', 'Quick Launch'),
  join(env.USERPROFILE ?? '', 'Desktop'),
];

/** As Windows reads the words of a command. */
const commandLine = (args: readonly string[]) => args.map(word => `"${word}"`).join(' ');

/** The shortcuts in the folders that start the program without this host, or with one that was in another folder. */
export async function wrongShortcuts(
  folders: readonly string[],
  profileDir: string,
  args: string[],
): Promise<string[]> {
  const found: string[] = [];
  for (const folder of folders) {
    // Users keep whole trees of other things on their desktop.
    const recursive = basename(folder) !== 'Desktop';
    const names = await readdir(folder, { recursive }).catch(() => []);
    for (const name of names.filter(one => one.endsWith('.lnk'))) {
      const content = await readFile(join(folder, name)).catch(() => Buffer.of());
      const has = (text: string) => content.includes(text, 0, 'utf16le');
      const isBrowsers = ['', '"'].some(quote => has(`--user-data-dir=${quote}${profileDir}`));
      if ((isBrowsers || has('host.mjs" "--browser=')) && !has(commandLine(args))) found.push(join(folder, name));
    }
  }
  return found;
}

/** The window of the host's own, which has nothing to show, begins minimised. */
const TURN_SHORTCUTS = `
$shell = New-Object -ComObject WScript.Shell
foreach ($path in $env:ORVANDEL_SHORTCUTS | ConvertFrom-Json) {
  $shortcut = $shell.CreateShortcut($path)
  $shortcut.TargetPath = $env:ORVANDEL_PROGRAM
  $shortcut.Arguments = $env:ORVANDEL_ARGUMENTS
  $shortcut.WindowStyle = 7
  $shortcut.Save()
}
`;

/** Turns the browser's own shortcuts to this host, which is started with `args`. */
export async function correctShortcuts(profileDir: string, args: string[]): Promise<void> {
  const paths = await wrongShortcuts(shortcutFolders(process.env), profileDir, args);
  if (paths.length === 0) return;
  const env = {
    ORVANDEL_SHORTCUTS: JSON.stringify(paths),
    ORVANDEL_PROGRAM: process.execPath,
    ORVANDEL_ARGUMENTS: commandLine(args),
  };
  await powershell(TURN_SHORTCUTS, env, 10_000);
}
