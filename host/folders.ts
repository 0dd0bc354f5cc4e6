import { accessSync, chmodSync, constants, existsSync, mkdirSync, statfsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { powershell, run } from './shell/run.ts';

/** Installed for a person, and not run from its sources: whoever makes a package puts this file beside the host. */
export const isPackaged = existsSync(join(import.meta.dirname, 'packaged'));

/** Automation mode: no single instance, no visible windows, dialogs answered by the test. */
export const isTest = !isPackaged && !!process.env.ORVANDEL_TEST;

export const isStoreCopy = process.platform === 'win32' && /\\WindowsApps\\/i.test(import.meta.dirname);

function applicationData(): string {
  if (process.platform === 'win32') return process.env.APPDATA || join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

export const settingsFolder = process.env.ORVANDEL_USERDATA || join(applicationData(), 'Quendrix', 'Orvandel');

/** Why the program can't start without its folder, and what helps. */
function cantWrite(folder: string, code = ''): string {
  const help =
    code === 'ENOSPC'
      ? 'The disk is full. Free some space, and start Orvandel again.'
      : 'Allow yourself to write there, or have whoever looks after this computer do so, and start Orvandel again.';
  return `Orvandel can't write to the folder for its settings, "${folder}". ${help}`;
}

/** Makes the settings folder, which holds copies of unsaved drawings: other users of the machine have no business there. */
export function keepPrivate(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
  } catch (error) {
    throw new Error(cantWrite(folder, (error as NodeJS.ErrnoException).code));
  }
  try {
    chmodSync(folder, 0o700);
  } catch {
    // It belongs to somebody else, or its disk knows no rights.
  }
}

/** What to do when the program fails to start since the disk with its folder is full; else nothing. */
export function fullDiskNote(folder: string): string {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize < LEAST_ROOM ? ' The disk is full. Free some space, and start Orvandel again.' : '';
  } catch {
    return '';
  }
}

/** Bytes that the browser needs to start. */
const LEAST_ROOM = 5_000_000;

let documents: Promise<string> | undefined;

/** The user's own folder for documents, which may have been moved or have a name in another language. */
export function systemDocuments(): Promise<string> {
  documents ??= askForDocuments(process.platform).then(folder => folder || join(homedir(), 'Documents'));
  return documents;
}

/** Milliseconds that a system may take to say where the documents are; PowerShell takes a second to start. */
const PATIENCE = 15_000;

async function askForDocuments(system: NodeJS.Platform): Promise<string> {
  if (system === 'win32') {
    const { code, output } = await powershell("[Environment]::GetFolderPath('MyDocuments')", {}, PATIENCE);
    return code === 0 ? output.trim() : '';
  }
  if (system !== 'linux') return '';
  const folder = (await run('xdg-user-dir', ['DOCUMENTS'], { timeout: PATIENCE })).output.trim();
  // Without a folder of its own for documents the system names the home folder.
  return folder === homedir() ? '' : folder;
}

export const documentsFolder = async () => join(await systemDocuments(), 'Orvandel');
