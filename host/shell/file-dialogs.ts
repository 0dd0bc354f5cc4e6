/*
 * Shows the operating system's own file dialog by running another program: PowerShell on Windows,
 * osascript on macOS, zenity or else kdialog on other systems. Each way turns the same request
 * into what its program understands, and exit code and output back into paths. Callers rely on
 * three distinct results: paths for a choice, an empty list for a cancel, and undefined when no
 * dialog could be shown.
 */
import { basename, dirname, sep } from 'node:path';
import type { FileFilter } from '../bridge.ts';
import { type Ended, powershell, run } from './run.ts';

export interface FileDialog {
  kind: 'open' | 'save' | 'folder';
  title: string;
  /** A folder with a slash at its end, or in it the file that is proposed. */
  path: string;
  /**
   * Extensions come without a dot; "*" stands for all files.
   */
  filters: FileFilter[];
  multi?: boolean;
}

/** The folder that a dialog begins in, and the file name that it proposes. */
export const beginning = ({ path }: FileDialog): { folder: string; name: string } =>
  path.endsWith(sep) ? { folder: path, name: '' } : { folder: dirname(path), name: basename(path) };

/** The chosen paths, none when cancelled; undefined when this system has no such dialog. */
export async function systemFileDialog(
  dialog: FileDialog,
  system: NodeJS.Platform = process.platform,
): Promise<string[] | undefined> {
  if (system === 'win32') return windowsDialog(dialog);
  if (system === 'darwin') return macDialog(dialog);
  const chosen = ({ code, output }: Ended) => {
    // Both end with 0 for a choice and 1 for Cancel; anything else means that no dialog was shown.
    if (code !== 0) return code === 1 ? [] : undefined;
    // A name may hold line ends too.
    return (dialog.multi ? output.split('\n') : [output.replace(/\n$/, '')]).filter(Boolean);
  };
  // An empty list is not nullish, so cancelling in zenity doesn't bring up a second dialog from
  // kdialog.
  return chosen(await run('zenity', zenityArgs(dialog))) ?? chosen(await run('kdialog', kdialogArgs(dialog)));
}

/** "*.vsdx": in both cases, since these dialogs tell them apart. */
const patterns = ({ extensions }: FileFilter) =>
  extensions.flatMap(name => (name === '*' ? ['*'] : [`*.${name}`, `*.${name.toUpperCase()}`]));

/**
 * A filter called "Drawings" for vsdx becomes "Drawings | *.vsdx *.VSDX". The line end as
 * separator is what `systemFileDialog` splits several paths at.
 */
function zenityArgs({ kind, title, path, filters, multi }: FileDialog): string[] {
  return [
    '--file-selection',
    `--title=${title}`,
    `--filename=${path}`,
    ...(kind === 'folder' ? ['--directory'] : []),
    ...(kind === 'save' ? ['--save', '--confirm-overwrite'] : []),
    ...(multi ? ['--multiple', '--separator=\n'] : []),
    ...filters.map(filter => `--file-filter=${filter.name} | ${patterns(filter).join(' ')}`),
  ];
}

/**
 * The path and the filters have no flags of their own and are told by their place after the kind
 * of dialog, so the order matters. Filters go into one argument, a line for each, and a folder
 * dialog gets none.
 */
function kdialogArgs({ kind, title, path, filters, multi }: FileDialog): string[] {
  const how = { open: '--getopenfilename', save: '--getsavefilename', folder: '--getexistingdirectory' }[kind];
  const types = filters.map(filter => `${filter.name} (${patterns(filter).join(' ')})`).join('\n');
  return [
    '--title',
    title,
    ...(multi ? ['--multiple', '--separate-output'] : []),
    how,
    path,
    ...(types && kind !== 'folder' ? [types] : []),
  ];
}

/** How the script ends when the user cancels; any failure ends it with 1. */
const CANCELLED = 2;

/**
 * The request comes as JSON in an environment variable, so quotes or `$` in a title or file name
 * are never read as part of the script. The invisible topmost form owns the dialog, to keep it in
 * front of other windows. Several chosen files are printed one to a line.
 */
const WINDOWS_DIALOG = `
Add-Type -AssemblyName System.Windows.Forms
$asked = $env:ORVANDEL_DIALOG | ConvertFrom-Json
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
if ($asked.kind -eq 'folder') {
  $box = New-Object System.Windows.Forms.FolderBrowserDialog
  $box.Description = $asked.title
  $box.SelectedPath = $asked.folder
} else {
  if ($asked.kind -eq 'save') { $box = New-Object System.Windows.Forms.SaveFileDialog }
  else { $box = New-Object System.Windows.Forms.OpenFileDialog; $box.Multiselect = [bool]$asked.multi }
  $box.Title = $asked.title
  $box.InitialDirectory = $asked.folder
  $box.FileName = $asked.name
  $box.Filter = $asked.filter
}
if ($box.ShowDialog($owner) -ne 'OK') { exit ${CANCELLED} }
if ($asked.kind -eq 'folder') { $box.SelectedPath } else { $box.FileNames }
exit 0
`;

async function windowsDialog(dialog: FileDialog): Promise<string[] | undefined> {
  const { kind, title, filters, multi } = dialog;
  // The filter alternates names and patterns: "Drawings|*.vsdx;*.svg|All|*.*" offers two types.
  // One spelling of an extension is enough here, as Windows ignores case in file names.
  const asked = {
    kind,
    title,
    multi,
    ...beginning(dialog),
    filter: filters.map(({ name, extensions }) => `${name}|${extensions.map(one => `*.${one}`).join(';')}`).join('|'),
  };
  const { code, output } = await powershell(WINDOWS_DIALOG, { ORVANDEL_DIALOG: JSON.stringify(asked) });
  if (code === 0) return output.split(/\r?\n/).filter(Boolean);
  return code === CANCELLED ? [] : undefined;
}

/**
 * Gets its request as the one argument after the script, so nothing has to be quoted into the
 * code. Error -128 gives empty text, which `macDialog` reads as no paths; any other error is
 * thrown on and makes osascript fail. `concat` puts a single file and a list of them into the same
 * form.
 */
const MAC_DIALOG = `function run([text]) {
  const asked = JSON.parse(text);
  const app = Application.currentApplication();
  app.includeStandardAdditions = true;
  app.activate();
  const options = { withPrompt: asked.title, defaultLocation: Path(asked.folder) };
  try {
    if (asked.kind === 'folder') return app.chooseFolder(options).toString();
    if (asked.kind === 'save') return app.chooseFileName({ ...options, defaultName: asked.name }).toString();
    if (asked.types.length) options.ofType = asked.types;
    const found = app.chooseFile({ ...options, multipleSelectionsAllowed: Boolean(asked.multi) });
    return [].concat(found).map(String).join('\\n');
  } catch (error) {
    if (error.errorNumber === -128) return '';
    throw error;
  }
}`;

async function macDialog(dialog: FileDialog): Promise<string[] | undefined> {
  const { kind, title, filters, multi } = dialog;
  const types = filters.flatMap(({ extensions }) => extensions);
  // One filter with "*" lifts the limit on types for the whole dialog: an empty list leaves
  // `ofType` unset, so that every file can be chosen.
  const asked = {
    kind,
    title,
    multi,
    ...beginning(dialog),
    types: types.includes('*') ? [] : types,
  };
  const { code, output } = await run('osascript', ['-l', 'JavaScript', '-e', MAC_DIALOG, JSON.stringify(asked)]);
  return code === 0 ? output.split('\n').filter(Boolean) : undefined;
}
