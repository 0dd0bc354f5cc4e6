import { statSync } from 'node:fs';
import { extname, join, resolve } from 'node:path';
import { EVENTS, REQUESTS } from './channels.ts';
import { isPackaged, isTest, settingsFolder } from './folders.ts';
import { becomeOnlyInstance } from './instance.ts';
import { requestTable } from './requests.ts';
import { handleSettings, loadSettings } from './settings.ts';
import { fileServer } from './shell/files.ts';
import icon from './shell/icon.png?inline';
import { type Shell, startShell } from './shell/shell.ts';
import { allWritten } from './whole-file.ts';
import { type EditorWindows, editorWindows, handleWindows } from './windows.ts';

/** What the command line takes; the open dialog takes more. */
const FILE_EXTS = '.orvandel .vsdx .vsdm .vssx .vstx .vdx .vsd .vss .vst .svg .dxf .bpmn'.split(' ');

const PAGE_CSP =
  "default-src 'self'; img-src 'self' data: blob: https:; style-src 'self' 'unsafe-inline'; font-src 'self' data:; script-src 'self' 'wasm-unsafe-eval'; connect-src 'self' data: blob:";

/** The drawings among a program's arguments, as absolute paths. */
function filesFromArgv(argv: string[]): string[] {
  return argv
    .slice(2)
    .filter(word => !word.startsWith('-') && FILE_EXTS.includes(extname(word).toLowerCase()))
    .map(word => resolve(word))
    .filter(path => statSync(path, { throwIfNoEntry: false }));
}

let shell: Shell | undefined;
let windows: EditorWindows;

async function quit(code = 0): Promise<void> {
  await shell?.quit();
  await allWritten();
  process.exit(code);
}

async function secondStart(files: string[]): Promise<void> {
  if (files.length > 0) for (const file of files) await windows.open(file);
  else if (shell && shell.windows.length > 0) await shell.windows[0].focus();
  else await windows.open();
}

async function start(): Promise<void> {
  const files = filesFromArgv(process.argv);
  const settings = loadSettings(settingsFolder);
  if (!isTest && !(await becomeOnlyInstance(settingsFolder, files, secondStart))) return;

  const { handle, answer } = requestTable();
  handleSettings(handle, settings, () => {});

  shell = await startShell({
    browserPath: process.env.ORVANDEL_BROWSER ?? 'chromium',
    profileDir: join(settingsFolder, 'Browser'),
    icon: icon.slice(icon.indexOf(',') + 1),
    files: fileServer(join(import.meta.dirname, 'page')),
    headers: { 'Content-Security-Policy': PAGE_CSP },
    requests: REQUESTS,
    events: EVENTS,
    headless: isTest && process.env.ORVANDEL_TEST !== 'visible',
    debugPort: isTest,
    onRequest: answer,
    onMessage(window, channel) {
      if (channel === 'win:moved') windows.moved(window);
    },
    async onCloseRequest(window) {
      if (!(await window.send('request-close'))) window.close();
    },
    onClosed(window) {
      windows.closed(window);
      if (shell?.windows.length === 0) quit();
    },
    onExternal() {},
    onEnd: () => quit(),
  });
  windows = editorWindows(shell, settings, isTest);
  handleWindows(handle, shell, isPackaged);
  for (const file of files.length > 0 ? files : [undefined]) await windows.open(file);
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => quit());
start().catch(error => {
  console.error(error.message);
  quit(1);
});
