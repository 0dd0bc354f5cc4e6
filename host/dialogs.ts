/*
 * Answers requests to open, save, pick a folder or ask the user something. Those for a path first
 * work out where to begin, then go through choose, which asks the test if there is one, else the
 * system's dialog, and the program's own where that gives nothing. Without a first path in the
 * answer the page gets null. Opening and saving keep the folder they used in the settings, for the
 * next dialog to begin in. Questions go through ask, also the one before a file is replaced.
 */
import { homedir } from 'node:os';
import { basename, dirname, extname, join, sep } from 'node:path';
import type { Automation } from './automation.ts';
import type { FileFilter, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from './bridge.ts';
import { soon } from './disk.ts';
import type { Disk } from './disk-process.ts';
import { systemDocuments } from './folders.ts';
import type { Handle } from './requests.ts';
import type { Settings } from './settings.ts';
import { type FileDialog, systemFileDialog } from './shell/file-dialogs.ts';
import { ownFileDialog } from './shell/folder-dialog.ts';
import { holdPage, showMessage } from './shell/page-message.ts';
import type { ShellWindow } from './shell/window.ts';

const filter = (name: string, extensions: string): FileFilter => ({ name, extensions: extensions.split(' ') });

const OPEN_FILTERS = [
  filter('All Drawings', 'orvandel vsdx vsdm vdx vssx vssm vstx vstm vsd vss vst vsx vtx svg svgz dxf bpmn'),
  filter('Orvandel Drawing', 'orvandel'),
  filter('Visio Drawing', 'vsdx vsdm vdx vsd'),
  filter('Visio Stencil and Template', 'vssx vssm vstx vstm vss vst vsx vtx'),
  filter('Scalable Vector Graphics', 'svg svgz'),
  filter('AutoCAD Interchange', 'dxf'),
  filter('BPMN 2.0 XML', 'bpmn'),
  filter('Pictures', 'png jpg jpeg gif bmp webp emf wmf'),
  filter('All Files', '*'),
];

const SHORTER = new Map([
  ['jpeg', 'jpg'],
  ['tiff', 'tif'],
  ['html', 'htm'],
]);

/** The one way in which an extension is compared, given with a dot or without. */
function typeOf(extension: string): string {
  // Only the first dot goes: ".JPEG" becomes "jpeg" and then "jpg", the same as "JPG" does.
  const plain = extension.toLowerCase().replace('.', '');
  return SHORTER.get(plain) ?? plain;
}

/** File dialogs and message boxes. With `automation` the test answers them. */
export function handleDialogs(handle: Handle, settings: Settings, disk: Disk, automation?: Automation): void {
  const { data } = settings;
  // A disk that says nothing in time gives undefined, which counts as no folder.
  const isFolder = (path: unknown) => soon<boolean>(disk, 'folder:exists', path);
  /** Where the user was last, if that is still there. */
  const lastFolder = async (): Promise<string> => {
    for (const folder of [data.lastDir, data.app?.defaultFolder])
      if (typeof folder === 'string' && folder && (await isFolder(folder))) return folder;
    const documents = await systemDocuments();
    return (await isFolder(documents)) ? documents : homedir();
  };
  /** Dialogs take a path that ends in a slash for the folder to begin in. */
  const asProposal = async (path: string) => (!path.endsWith(sep) && (await isFolder(path)) ? path + sep : path);
  const usedFolder = (path: string) => {
    data.lastDir = dirname(path);
    settings.save();
  };

  const choose = async (window: ShellWindow, dialog: FileDialog): Promise<string[]> => {
    if (automation) {
      automation.report('dialog', dialog);
      const { answer } = automation.next();
      return answer ? [answer].flat().map(String) : [];
    }
    // A page that can't be held or released doesn't keep the dialog from the user, so failures are
    // dropped.
    await window.run(holdPage, true).catch(() => {});
    const chosen = await systemFileDialog(dialog);
    await window.run(holdPage, false).catch(() => {});
    // An empty list counts as an answer here; only null or undefined leads to the program's own
    // dialog.
    return chosen ?? ownFileDialog(window, dialog, await systemDocuments(), disk, path => mayReplace(window, path));
  };

  const message = (window: ShellWindow, options: MessageBoxOptions): Promise<number> => {
    const buttons = options.buttons?.length ? options.buttons : ['OK'];
    const defaultId = options.defaultId ?? 0;
    // As systems do it: Escape gives the button that says so, else the first.
    const says = buttons.findIndex(label => /^(cancel|no)$/i.test(label));
    // Buttons "Save", "No" and "Cancel" give 1; a lone "OK", where findIndex says -1, gives 0.
    const cancelId = options.cancelId ?? Math.max(0, says);
    const { type = 'question', detail = '', name = '' } = options;
    return window.run(showMessage, { type, message: options.message, detail, buttons, defaultId, cancelId, name });
  };

  /** A test's answer, or that of a box which the test can also click. */
  const ask = async (window: ShellWindow, options: MessageBoxOptions): Promise<number> => {
    // An answer counts only if one was given; 0 is a button like the others, so the value itself
    // can't tell.
    const queued = automation?.next();
    if (!queued?.given) return message(window, options);
    automation?.report('message', options);
    return Number(queued.answer);
  };
  // True at once where no file is; else only button 0, Replace, allows it, and Escape gives 1.
  const mayReplace = async (window: ShellWindow, path: string) =>
    !(await disk.ask('file:exists', [path])) ||
    (await ask(window, {
      type: 'warning',
      message: `"${basename(path)}" already exists. Do you want to replace it?`,
      buttons: ['Replace', 'Cancel'],
      defaultId: 1,
      cancelId: 1,
    })) === 0;

  handle('dialog:open', async (window, options?: OpenDialogOptions | null) => {
    const { title = 'Open', defaultPath, filters = OPEN_FILTERS, multi = false } = options ?? {};
    const path = await asProposal(defaultPath || (await lastFolder()));
    const paths = await choose(window, { kind: 'open', title, path, filters, multi });
    const [first] = paths;
    if (first === undefined) return null;
    usedFolder(first);
    return multi ? paths : first;
  });
  handle('dialog:save', async (window, options?: SaveDialogOptions | null) => {
    const { title = 'Save As', name = 'Drawing1', dir, filters = [] } = options ?? {};
    // Of the name only its last part is used: "a/b.svg" is proposed as "b.svg" in the folder.
    const proposed = join(dir || (await lastFolder()), basename(name));
    let [path] = await choose(window, { kind: 'save', title, path: proposed, filters });
    if (!path) return null;
    // "plan.svg" asks for svg; "Drawing1" has no extension and takes the first of the first
    // filter, or none without filters.
    const extension = extname(name).slice(1) || filters[0]?.extensions[0];
    // What stands behind the dot in "Dr. Smith" is none, and a web page is no picture, though it be called "plan.png".
    const offered = [extension, ...(filters.length ? filters : OPEN_FILTERS).flatMap(({ extensions }) => extensions)];
    const type = typeOf(extname(path));
    // With svg wanted, "Dr. Smith" becomes "Dr. Smith.svg", while "plan.jpeg" stays if jpg is
    // offered. A "*" is never added.
    if (extension && extension !== '*' && !offered.some(one => one && typeOf(one) === type)) {
      path += `.${extension}`;
      // The longer path is not the one that was chosen, so a file there has not been asked about
      // yet. A no ends in null and leaves the last folder as it was.
      if (!(await mayReplace(window, path))) return null;
    }
    usedFolder(path);
    return path;
  });
  handle('dialog:folder', async window => {
    const path = await asProposal(await lastFolder());
    const [folder] = await choose(window, { kind: 'folder', title: 'Select Folder', path, filters: [] });
    return folder ?? null;
  });

  handle('dialog:message', ask);
}
