import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { launch, powershell, run } from './run.ts';

const NO_PROGRAM = 'There is no program to open this.';

/** Opens a file or an address with the program that the system has for it; gives the error text, empty on success. */
export async function openWithSystem(what: string, system: NodeJS.Platform = process.platform): Promise<string> {
  if (system === 'win32') {
    const { code, errors } = await powershell('Start-Process -FilePath $env:ORVANDEL_TARGET', {
      ORVANDEL_TARGET: what,
    });
    return code === 0 ? '' : errors || NO_PROGRAM;
  }
  const code = await launch(system === 'darwin' ? 'open' : 'xdg-open', [what]);
  if (code === 0) return '';
  return code === 2 ? 'The file was not found.' : NO_PROGRAM;
}

/** Shows a text to a user who started the program where no terminal shows it. */
export async function tellWithSystem(text: string): Promise<void> {
  if (process.platform === 'win32') {
    const script = `Add-Type -AssemblyName System.Windows.Forms
[void][System.Windows.Forms.MessageBox]::Show($env:ORVANDEL_TEXT, 'Orvandel')`;
    await powershell(script, { ORVANDEL_TEXT: text });
  } else if (process.platform === 'darwin')
    await run('osascript', ['-e', 'on run argv', '-e', 'display alert (item 1 of argv)', '-e', 'end run', text]);
  else if ((await run('zenity', ['--error', '--no-markup', '--title=Orvandel', `--text=${text}`])).code < 0)
    await run('kdialog', ['--title', 'Orvandel', '--error', text]);
}

/** Shows a file, selected, in the system's file manager. */
export async function showInFolder(path: string): Promise<void> {
  if (process.platform === 'win32') {
    const script = `Start-Process explorer.exe ('/select,"' + $env:ORVANDEL_TARGET + '"')`;
    await powershell(script, { ORVANDEL_TARGET: path });
  } else if (process.platform === 'darwin') await run('open', ['-R', path]);
  else {
    const { code } = await run('dbus-send', [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`,
      'string:',
    ]);
    if (code !== 0) await openWithSystem(dirname(path));
  }
}

/** Puts a file among the recent documents of the system's own lists, where programs can do that. */
export async function addToSystemRecent(path: string): Promise<void> {
  if (process.platform !== 'win32') return;
  const script = `
$shell = Add-Type -PassThru -Namespace Orvandel -Name Shell -MemberDefinition '[DllImport("shell32.dll", CharSet = CharSet.Unicode)] public static extern void SHAddToRecentDocs(uint flags, string path);'
$shell::SHAddToRecentDocs(3, $env:ORVANDEL_TARGET)
exit 0
`;
  await powershell(script, { ORVANDEL_TARGET: path });
}
