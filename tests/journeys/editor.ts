import { type ChildProcess, spawn } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { prepareProfile } from './profile.ts';
import { removeFolder } from './remove-folder.ts';

const BUILD = process.env.ORVANDEL_BUILD || join(import.meta.dirname, '..', '..', 'dist');
const ORIGIN = 'http://orvandel.localhost/';

export interface EditorOptions {
  /** Drawings to open, as words of the command line. */
  files?: string[];
  /** What settings.json holds at the start. */
  settings?: object;
  /** A page in place of the editor's, to try the host by itself. */
  html?: string;
  /** Further environment variables. */
  env?: Record<string, string>;
  /** A folder of an earlier editor, to start again with what that one left behind. */
  folder?: string;
}

/** A running editor with folders of its own. */
export interface Editor {
  /** Its first window. */
  page: Page;
  context: BrowserContext;
  host: ChildProcess;
  /** Holds "settings" and the user's "home". Free for the test's own files. */
  folder: string;
  /** The next answers to dialogs, in order: a path, a list of paths, a button's number, or null for Cancel. */
  answer(...answers: unknown[]): Promise<void>;
  /** What the host would have done outside the program, such as `['open', 'https://…']`. */
  reports: [what: string, detail: unknown][];
  /** Does something that opens a window, and gives its page. */
  opened(action: () => Promise<unknown>): Promise<Page>;
  /** Ends the host, as the system does when the user logs out. */
  stop(): Promise<void>;
}

function startHost(folder: string, { files = [], html, env }: EditorOptions) {
  const home = join(folder, 'home');
  mkdirSync(home, { recursive: true });
  const build = html === undefined ? BUILD : join(folder, 'build');
  if (html !== undefined) {
    mkdirSync(join(build, 'page'), { recursive: true });
    copyFileSync(join(BUILD, 'host.mjs'), join(build, 'host.mjs'));
    writeFileSync(join(build, 'page', 'index.html'), html);
  }
  const host = spawn(process.execPath, [join(build, 'host.mjs'), ...files], {
    cwd: folder,
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    env: {
      // Where no language is set, the browser takes file names for ASCII.
      LANG: 'C.UTF-8',
      ...process.env,
      HOME: home,
      USERPROFILE: home,
      XDG_CONFIG_HOME: '',
      ORVANDEL_TEST: '1',
      ORVANDEL_OFFLINE: '1',
      ORVANDEL_USERDATA: join(folder, 'settings'),
      ...env,
    },
  });
  const ended = new Promise(done => host.once('exit', done));
  return { process: host, ended };
}

async function debugPort(profile: string, host: ChildProcess): Promise<string> {
  while (host.exitCode === null) {
    try {
      const [port] = readFileSync(join(profile, 'DevToolsActivePort'), 'utf8').split('\n');
      if (port) return port;
    } catch {
      // Not yet.
    }
    await pause(20);
  }
  throw new Error('The host ended before it had a window.');
}

/** Milliseconds for one step. Only what hangs takes so long, however busy the machine is. */
const PATIENCE = 100_000;

/** Reaches the browser at a port. */
export async function reach(port: string, timeout = PATIENCE): Promise<Browser> {
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { timeout });
  browser.contexts()[0]!.setDefaultTimeout(PATIENCE);
  return browser;
}

/** Reaches the host's browser, and its first window. */
async function connect(profile: string, host: ChildProcess) {
  const browser = await reach(await debugPort(profile, host));
  const context = browser.contexts()[0]!;
  // The host answers the browser's question whether to leave a page; without a listener the test would answer it too.
  context.on('dialog', () => {});
  const page = context.pages().find(isEditor) ?? (await context.waitForEvent('page', isEditor));
  await page.waitForLoadState();
  return { browser, context, page };
}

const isEditor = (page: Page) => page.url().startsWith(ORIGIN);

export async function startEditor(options: EditorOptions = {}): Promise<Editor> {
  const folder = options.folder ?? mkdtempSync(join(tmpdir(), 'orvandel-test-'));
  const settings = join(folder, 'settings');
  const profile = join(settings, 'Browser');
  if (!options.folder) {
    mkdirSync(settings);
    await prepareProfile(profile, at => startHost(at, { env: { ORVANDEL_USERDATA: at } }));
  }
  rmSync(join(profile, 'DevToolsActivePort'), { force: true });
  if (options.settings) writeFileSync(join(settings, 'settings.json'), JSON.stringify(options.settings));

  const { process: host, ended } = startHost(folder, options);
  const reports: Editor['reports'] = [];
  let taken = () => {};
  host.on('message', ({ what, detail }: { what: string; detail: unknown }) => {
    if (what === 'answers') taken();
    else reports.push([what, detail]);
  });
  const { browser, context, page } = await connect(profile, host).catch(async error => {
    host.kill();
    await ended;
    if (!options.folder) await removeFolder(folder);
    throw error;
  });

  return {
    page,
    context,
    host,
    folder,
    reports,
    answer: (...answers) =>
      new Promise(done => {
        taken = done;
        host.send({ answers });
      }),
    async opened(action) {
      const [fresh] = await Promise.all([context.waitForEvent('page', isEditor), action()]);
      await fresh.waitForLoadState();
      return fresh;
    },
    async stop() {
      host.kill();
      await ended;
      await browser.close();
    },
  };
}
