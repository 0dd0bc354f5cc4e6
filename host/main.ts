import { homedir, userInfo } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type Automation, automation } from './automation.ts';
import type { AppInfo } from './bridge.ts';
import { EVENTS, REQUESTS } from './channels.ts';
import { handleClipboard } from './clipboard.ts';
import { comebacks } from './comebacks.ts';
import { handleDialogs } from './dialogs.ts';
import { DISK_TASKS, handleDisk } from './disk.ts';
import { type Disk, diskProcess, isDiskProcess, serveDisk } from './disk-process.ts';
import { dressed, lookOf } from './first-look.ts';
import {
  documentsFolder,
  fullDiskNote,
  isPackaged,
  isStoreCopy,
  isTest,
  keepPrivate,
  settingsFolder,
} from './folders.ts';
import { becomeOnlyInstance } from './instance.ts';
import { correctMenuEntry } from './menu-entry.ts';
import { handleNetwork, network } from './net.ts';
import { openAtEnd } from './open-at-end.ts';
import { openFiles } from './open-files.ts';
import { handlePrinting } from './printing.ts';
import { STORE_PAGE, VERSION, WEBSITE } from './product.ts';
import { handleProofing } from './proofing/proofing.ts';
import { handleRecover } from './recover.ts';
import { requestTable } from './requests.ts';
import { sessions } from './sessions.ts';
import { handleSettings, loadSettings } from './settings.ts';
import { browserFolder } from './shell/browser-folder.ts';
import { fileServer, readAhead } from './shell/files.ts';
import icon from './shell/icon.png?inline';
import { type PdfMaker, pdfMaker } from './shell/pdf.ts';
import { type Shell, startShell } from './shell/shell.ts';
import { addToSystemRecent, openWithSystem, showInFolder, tellWithSystem } from './shell/system.ts';
import type { ShellWindow } from './shell/window.ts';
import { checkForUpdate } from './update.ts';
import { allWritten } from './whole-file.ts';
import { type EditorWindows, editorWindows, handleWindows } from './windows.ts';

const PAGE_CSP =
  "default-src 'self'; img-src 'self' data: blob:; style-src 'self' 'unsafe-inline'; font-src 'self' data:; script-src 'self' 'wasm-unsafe-eval'; connect-src 'self' data: blob:; frame-src 'self' blob:";

/** Milliseconds after the start. */
const UPDATE_CHECK_DELAY = 8000;

/** Milliseconds in which a window that is to be closed may still be starting. */
const START_PATIENCE = 15_000;

/** Milliseconds. A browser that ends sooner is not started again. */
const SHORT_LIFE = 5000;

/** Milliseconds in which the system that has ended the browser ends this process too, if it means to. */
const FAREWELL = 500;

/** Milliseconds that windows have to keep their drawings when the program must end; a large one takes seconds. */
const LAST_WORDS = 15_000;

/** Milliseconds that a slow disk has to take what was saved last. Windows have waited for it before, unless told not to. */
const LAST_WRITES = 4000;

/** The files among a program's arguments, as absolute paths. Its window says why one can't be opened. */
const filesFromArgv = (argv: string[]): string[] =>
  argv
    .slice(2)
    .filter(word => word && !word.startsWith('-'))
    .map(word => resolve(word));

/** Shortcuts can set no variables. */
const BROWSER_OPTION = '--browser=';
const browserPath =
  process.argv.find(word => word.startsWith(BROWSER_OPTION))?.slice(BROWSER_OPTION.length) ||
  process.env.ORVANDEL_BROWSER ||
  'chromium';
const folderFor = (name: string) => browserFolder(browserPath, join(settingsFolder, name), homedir());
const profileDir = folderFor('Browser');

const shared = sessions((window, others) => void window.send('win:peers', others));
let shell: Shell | undefined;
let windows: EditorWindows | undefined;
let pdf: PdfMaker | undefined;
let disk: Disk | undefined;
/** Settles when the browser shows its first windows. */
let ready: Promise<void> | undefined;
let quitting = false;
/** The system has asked the program to end. */
let leaving = false;

/** The browser makes its entry a little after the first start, which may be a short one. */
const correctEntry = async () => (isTest ? undefined : correctMenuEntry(profileDir, browserPath));

/** Ends the program once everything that was to be written is on the disk. */
async function quit(code = 0): Promise<void> {
  if (quitting) return;
  quitting = true;
  await Promise.all([shell?.quit(), pdf?.quit(), allWritten(), disk?.idle(LAST_WRITES), correctEntry()]);
  process.exit(code);
}

/** The system ends the program, or somebody in a terminal: the windows first keep what is unsaved. */
async function leave(): Promise<void> {
  leaving = true;
  setTimeout(quit, LAST_WORDS);
  const windows = shell?.windows ?? [];
  if (windows.length === 0) return quit();
  for (const window of windows) askToClose(window, 'ending');
}

/** Tells a window that it is to close; the page does the rest, once it listens. */
async function askToClose(window: ShellWindow, event: 'request-close' | 'ending'): Promise<void> {
  await shared.closing(window);
  const patience = performance.now() + START_PATIENCE;
  while (!(await window.send(event))) {
    // A page that is not listening yet, or no longer, has nothing to lose but what others left to it.
    if (!shared.inherits(window) || performance.now() > patience) return window.close();
    await pause(100);
  }
}

/** Opens web and mail addresses with the system, and nothing else. */
function externalOpener(test: Automation | undefined): (address: string) => void {
  return address => {
    if (!URL.canParse(address)) return;
    const { protocol, href } = new URL(address);
    if (!/^(https?|mailto):$/.test(protocol)) return;
    if (test) test.report('open', address);
    else openWithSystem(href);
  };
}

/** Prepares all that windows can ask for. Gives what starts the browser that shows them. */
function prepareHost(): () => Promise<void> {
  const settings = loadSettings(settingsFolder);
  const test = isTest ? automation() : undefined;
  const openExternal = externalOpener(test);
  const net = network({ onlineOff: () => settings.data.app?.onlineFeatures === false, isTest });
  const served = fileServer(join(import.meta.dirname, 'page'));
  // The browser takes its time to start.
  setImmediate(() => readAhead(served, '/index.html').catch(console.error));
  pdf = pdfMaker(browserPath, folderFor('Printing'), served);

  const { handle, answer } = requestTable();
  handleSettings(handle, settings, path => addToSystemRecent(path).catch(() => {}));
  disk = diskProcess();
  handleDialogs(handle, settings, disk, test);
  handleDisk(handle, disk);
  const lastOpen = openAtEnd(disk, join(settingsFolder, 'open-drawings.json'), () => copies.areMissed());
  const noteOpen = () => quitting || leaving || lastOpen.note(filesOfWindows.all());
  const filesOfWindows = openFiles(handle, disk, shared, () => shell?.windows ?? [], noteOpen);
  const copies = handleRecover(handle, disk, join(settingsFolder, 'AutoRecover'), lastOpen.before);
  const crashed = comebacks(handle, shared, copies);
  handlePrinting(handle, pdf);
  handleClipboard(handle);
  handleNetwork(handle, net);
  handleProofing(handle, {
    folder: settingsFolder,
    windows: () => shell?.windows ?? [],
    fetchBytes: net.fetchBytes,
    place: () => settings.data.packages,
  });
  handle('win:look', async (_window, look: unknown) => {
    if (JSON.stringify(look) === JSON.stringify(settings.data.look)) return;
    settings.data.look = look;
    await settings.save();
  });
  handle('shell:open', (_window, address: string) => openExternal(address));
  handle('shell:showItem', (_window, path: string) => (test ? test.report('show', path) : showInFolder(path)));
  handle('shell:openPath', (_window, path: string) => {
    if (!test) return openWithSystem(resolve(path));
    test.report('openPath', path);
    return '';
  });
  handle('update:open', () => {
    if (isStoreCopy) openWithSystem(STORE_PAGE);
    else openExternal(`${WEBSITE}/download`);
  });
  handle('app:info', async (): Promise<AppInfo> => {
    const documents = await documentsFolder();
    return {
      version: VERSION,
      platform: process.platform,
      store: isStoreCopy,
      packaged: isPackaged,
      userData: settingsFolder,
      documents,
      myShapes: join(documents, 'My Shapes'),
      templates: join(documents, 'Templates'),
      website: WEBSITE,
      test: isTest,
      user: userName(),
      shellVersion: process.versions.node,
      engineVersion: shell?.engine ?? '',
    };
  });

  if (!isTest) {
    setTimeout(async () => {
      correctEntry();
      const notice = isStoreCopy ? undefined : await checkForUpdate(settings);
      if (notice) for (const window of shell?.windows ?? []) window.send('update-available', notice);
    }, UPDATE_CHECK_DELAY);
  }

  const startBrowser = async () => {
    const began = performance.now();
    const started = await startShell({
      browserPath,
      profileDir,
      icon: icon.slice(icon.indexOf(',') + 1),
      files: async address => {
        const file = await served(address);
        return file && address === '/index.html' ? dressed(file, lookOf(settings.data.look)) : file;
      },
      look: () => lookOf(settings.data.look),
      headers: { 'Content-Security-Policy': PAGE_CSP },
      requests: REQUESTS,
      events: EVENTS,
      headless: isTest && process.env.ORVANDEL_TEST !== 'visible',
      debugPort: isTest,
      onRequest: answer,
      onMoved: window => windows?.moved(window),
      onPutBack: window => void windows?.putBack(window).catch(console.error),
      onCloseRequest: window => void askToClose(window, 'request-close'),
      onClosed(window) {
        const isLost = !window.isClosing && !leaving && !quitting && copies.has(window);
        if (isLost) console.error('A window has ended; its unsaved drawing is in the AutoRecover folder.');
        windows?.closed(window, isLost ? () => copies.lost([window]) : undefined);
        if (window.isClosing) noteOpen();
      },
      onShortcut: () => void windows?.open().catch(console.error),
      onCrashed: crashed,
      onExternal: openExternal,
      onEnd() {
        if (shell === started) shell = undefined;
        if (quitting) return;
        console.error('The browser has ended; unsaved drawings are in the AutoRecover folder.');
        // One that ends again and again can't show anything.
        if (leaving || performance.now() - began < SHORT_LIFE) quit(1);
        else ready = startAgain(started.windows).catch(giveUp);
      },
    });
    shell = started;
    windows = editorWindows(started, settings, shared, {
      isTest,
      openFiles: filesOfWindows,
      onEmpty: () => shell === started && quit(),
    });
    handleWindows(handle, started, windows, shared);
  };

  /**
   * Starts the browser again after it has ended unasked, with a window for each that had something unsaved or showed a file.
   */
  const startAgain = async (lost: readonly ShellWindow[]) => {
    for (const window of lost) shared.closed(window);
    // The system may be ending both, one after the other.
    await pause(FAREWELL);
    if (leaving) return quit();
    await startBrowser();
    const shown = lost.filter(window => copies.has(window) || filesOfWindows.of(window));
    for (const window of shown.length > 0 ? shown : [undefined]) {
      copies.lost(window ? [window] : []);
      await windows?.open(window && !copies.has(window) ? filesOfWindows.of(window) : undefined);
    }
  };
  return startBrowser;
}

function userName(): string {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
}

async function start(): Promise<void> {
  keepPrivate(settingsFolder);
  const files = filesFromArgv(process.argv);
  const open = async (more: string[]) => {
    await ready;
    if (more.length > 0) for (const file of more) await windows?.open(file);
    else if (shell?.windows[0]) await shell.windows[0].focus();
    else await windows?.open();
  };
  let turn = Promise.resolve();
  const secondStart = (more: string[]) => {
    // One after the other: each finds the windows of those before.
    if (!quitting) turn = turn.then(() => open(more)).catch(console.error);
    return !quitting;
  };
  if (!isTest && !(await becomeOnlyInstance(settingsFolder, files, secondStart))) return process.exit(0);
  const startBrowser = prepareHost();
  ready = (async () => {
    await startBrowser();
    for (const file of files.length > 0 ? files : [undefined]) await windows?.open(file);
  })();
  // Asked for before the first window needs it: some systems take their time.
  documentsFolder();
  await ready;
}

/** Tells the user why there is no window, and ends. */
async function giveUp(error: Error): Promise<void> {
  const message = error.message + (error.message.includes('disk is full') ? '' : fullDiskNote(settingsFolder));
  console.error(message);
  if (!isTest && !process.stderr.isTTY) await tellWithSystem(message);
  quit(1);
}

// One request that goes wrong must not take the user's windows with it.
process.on('uncaughtException', error => console.error(error));
process.on('unhandledRejection', error => console.error(error));

if (isDiskProcess) serveDisk(DISK_TASKS);
else {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, leave).on(signal, () => {});
  // The test that started this has ended, perhaps while this was being loaded.
  if (isTest) {
    process.once('disconnect', () => quit());
    if (process.connected === false) quit();
  }
  start().catch(giveUp);
}
