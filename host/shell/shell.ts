import { spawn } from 'node:child_process';
import type { KnownPart, WindowLook } from '../bridge.ts';
import { ROOT_FLAGS, startBrowser } from './browser.ts';
import type { BrowserEvent } from './connection.ts';
import type { ServedFile } from './files.ts';
import { ORIGIN, type Paused, respond } from './origin.ts';
import { pageClipboard } from './page-clipboard.ts';
import { fetchPieces } from './page-pieces.ts';
import { type PageScriptOptions, pageScript } from './page-script.ts';
import { parking } from './parking.ts';
import { disarmMenu } from './preferences.ts';
import { LARGE, type OwnedWindow, type ShellWindow, shellWindow } from './window.ts';
import { type Packed, pack, unpack } from './wire.ts';

const MANIFEST_ID = `${ORIGIN}/`;
const INSTALL_PAGE = `${ORIGIN}/install.html`;
const BINDING = 'orvandelSend';
const EDITOR = ['/', '/index.html'];
/** Milliseconds between a page's wish to go elsewhere and the browser's question whether it may. */
const WISH_AGE = 5000;
/** Milliseconds. A page that crashes again so soon does so because of what it opens. */
const CRASH_AGE = 60_000;
/**
 * Pages have 16 MB from the beginning for objects that are soon forgotten. By itself the browser begins with one, and tidies
 * up again and again while the first drawing opens and the first large edits are made.
 */
const YOUNG_MEMORY = '--js-flags=--min-semi-space-size=16';
/** Milliseconds in which the browser has to open a window. */
const PATIENCE = 30_000;
/** The same for all that it does once, at the first start, which takes it long on a busy machine. */
const FIRST_PATIENCE = 60_000;

export interface ShellOptions extends Pick<PageScriptOptions, 'requests' | 'events'> {
  browserPath: string;
  /** The browser's own folder; holds the pages' local storage. */
  profileDir: string;
  /** The application's icon, a PNG picture of 512 pixels in Base64. */
  icon: string;
  /** How windows are to begin. */
  look(): WindowLook;
  /** A file of the editor page; the address begins with a slash. */
  files(address: string): Promise<ServedFile | undefined>;
  /** Sent with every file. */
  headers: Record<string, string>;
  headless?: boolean;
  /** Opens a port for tests, named in the file DevToolsActivePort of `profileDir`. */
  debugPort?: boolean;
  /** Gives the answer to a page's request, or fails with a message for the page. */
  onRequest(window: ShellWindow, channel: string, values: unknown[]): unknown;
  /** The user or the system moved the window. */
  onMoved(window: ShellWindow): void;
  /** The window is one of its own again after the user has made it a page of the browser's; it may have another place. */
  onPutBack(window: ShellWindow): void;
  /** The user wants to close the window, which stays for now. */
  onCloseRequest(window: ShellWindow): void;
  onClosed(window: ShellWindow): void;
  /** The user has started the program by a shortcut of the browser's own. */
  onShortcut(): void;
  /** The window's page has crashed; it is loaded again now. */
  onCrashed(window: ShellWindow): void;
  /** A page wants to go to an address that is not the editor's. */
  onExternal(address: string): void;
  /** The browser has ended, asked or not. */
  onEnd(): void;
}

export interface Shell {
  /** Every open window, in the order of opening. */
  windows: ShellWindow[];
  /**
   * Opens the editor page in a window of its own; `query` goes into its address. The page waits for `prepare`, which can
   * put the window in its place.
   */
  open(query: Record<string, string>, prepare: (window: ShellWindow) => Promise<unknown>): Promise<ShellWindow>;
  /** Name and version of the browser. */
  engine: string;
  /** Ends the browser. */
  quit(): Promise<void>;
}

interface Attached {
  sessionId: string;
  targetInfo: { targetId: string; type: string; url: string; openerId?: string };
  waitingForDebugger: boolean;
}

/** Settles as a promise does, or fails when that takes too long: on a full disk the browser leaves some questions open. */
async function inTime<T>(promise: Promise<T>, patience = PATIENCE): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('The browser did not answer.')), patience);
  });
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}

export async function startShell(options: ShellOptions): Promise<Shell> {
  const windows: OwnedWindow[] = [];
  const opening = new Map<
    number,
    { prepare(window: ShellWindow): Promise<unknown>; opened(window: ShellWindow): void }
  >();
  const parked = parking();
  /** When the requests of a window have all been read. */
  const turns = new WeakMap<OwnedWindow, Promise<unknown>>();
  /** When the page of a window crashed last. */
  const crashes = new WeakMap<OwnedWindow, number>();
  /** Where a page wanted to go last. */
  let wish: { sessionId?: string; url: string; time: number } | undefined;
  let lastWindow = 0;
  /** Whether the browser can show the editor as an application with a title bar of its own. */
  let installed = true;

  const flags = [
    '--no-startup-window',
    '--enable-features=DesktopPWAsWindowControlsOverlayWithNoToggle',
    YOUNG_MEMORY,
    ...(options.headless ? ['--headless=new', '--screen-info={1600x1000}'] : []),
    ...(options.debugPort ? ['--remote-debugging-port=0'] : []),
  ];
  disarmMenu(options.profileDir, INSTALL_PAGE);
  const browser = await startBrowser(options.browserPath, options.profileDir, flags, onEvent);
  browser.exited.then(options.onEnd);

  const script = `(${pageScript})(${JSON.stringify({
    origin: ORIGIN,
    binding: BINDING,
    requests: options.requests,
    events: options.events,
    large: LARGE,
  } satisfies PageScriptOptions)}, ${pack}, ${fetchPieces}, ${pageClipboard})`;

  function onEvent({ method, params, sessionId }: BrowserEvent) {
    const window = windows.find(one => one.sessionId === sessionId);
    if (method === 'Fetch.requestPaused') serve(params as unknown as Paused).catch(() => {});
    else if (method === 'Target.attachedToTarget') attach(params as unknown as Attached).catch(() => {});
    else if (method === 'Target.detachedFromTarget') closed(params.sessionId as string);
    else if (!window) return;
    else if (method === 'Runtime.bindingCalled' && params.name === BINDING)
      fromPage(window, params.payload as string, params.executionContextId as number);
    else if (method === 'Page.frameRequestedNavigation') {
      // A frame of the page, such as a preview, goes where it likes. The main frame has the id of its target.
      if (params.frameId === window.targetId) wish = { sessionId, url: params.url as string, time: performance.now() };
    } else if (method === 'Page.javascriptDialogOpening' && params.type === 'beforeunload') {
      browser.send('Page.handleJavaScriptDialog', { accept: false }, sessionId).catch(() => {});
      // The browser asks the same question when the page wants to go elsewhere.
      const isFresh = wish && wish.sessionId === sessionId && performance.now() - wish.time < WISH_AGE;
      const goes = isFresh ? wish?.url : undefined;
      wish = undefined;
      if (goes === undefined) options.onCloseRequest(window);
      else if (!goes.startsWith(MANIFEST_ID)) options.onExternal(goes);
    } else if (method === 'Page.loadEventFired') {
      // A page that the user never touched would be closed without a question.
      browser.send('Runtime.evaluate', { expression: '0', userGesture: true }, sessionId).catch(() => {});
    } else if (method === 'Inspector.targetCrashed') loadAgain(window).catch(() => {});
  }

  /** Loads the page of a window that has crashed; when it crashes at once, without what its address asks for. */
  async function loadAgain(window: OwnedWindow) {
    const now = performance.now();
    const isAtOnce = now - (crashes.get(window) ?? Number.NEGATIVE_INFINITY) < CRASH_AGE;
    crashes.set(window, now);
    parked.clear(window.id);
    options.onCrashed(window);
    const url = `${ORIGIN}/index.html?w=${window.id}`;
    await (isAtOnce
      ? browser.send('Page.navigate', { url }, window.sessionId)
      : browser.send('Page.reload', {}, window.sessionId));
  }

  async function serve({ requestId, request, resourceType }: Paused) {
    const url = new URL(request.url);
    const isPage = resourceType === 'Document';
    if (url.origin !== ORIGIN) {
      if (!isPage || !/^(https?|mailto|file):/.test(url.protocol))
        return browser.send('Fetch.continueRequest', { requestId });
      options.onExternal(request.url);
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    const address = url.pathname;
    const file =
      parked.take(address) ??
      ownFile(address, options) ??
      (isPage && !EDITOR.includes(address)
        ? undefined
        : await options.files(address === '/' ? '/index.html' : address));
    await respond(browser, requestId, file, options.headers);
  }

  async function attach({ sessionId, targetInfo, waitingForDebugger }: Attached) {
    const send = (method: string, params?: object) => browser.send(method, params, sessionId);
    const run = () => (waitingForDebugger ? send('Runtime.runIfWaitingForDebugger') : undefined);
    const url = URL.canParse(targetInfo.url) ? new URL(targetInfo.url) : undefined;
    const id = url?.origin === ORIGIN ? Number(url.searchParams.get('w')) : 0;
    const request = opening.get(id);
    if (targetInfo.type !== 'page' || !request) {
      await run();
      // The browser's shortcut to the editor knows nothing of this host: what is drawn there could never be saved.
      const { type, openerId } = targetInfo;
      const isAlone = type === 'page' && !openerId && url?.origin === ORIGIN && EDITOR.includes(url.pathname);
      if (isAlone && !url.searchParams.has('w')) options.onShortcut();
      // A window that a page opened by itself: the editor asks the host instead. And what the browser's own menu opens.
      const isOfBrowser = type === 'page' && url?.protocol === 'chrome:';
      if (isAlone || isOfBrowser || windows.some(one => one.targetId === openerId))
        await browser.send('Target.closeTarget', { targetId: targetInfo.targetId });
      return;
    }
    opening.delete(id);
    const park = (content: Buffer) => parked.park(id, content);
    const window = shellWindow(id, { connection: browser, targetId: targetInfo.targetId, sessionId, park });
    windows.push(window);
    const ready = Promise.all([
      granted,
      send('Page.enable'),
      send('Runtime.enable'),
      send('Inspector.enable'),
      send('Runtime.addBinding', { name: BINDING }),
      send('Page.addScriptToEvaluateOnNewDocument', { source: script }),
    ]);
    try {
      await request.prepare(window).catch(error => console.error(error));
      await ready;
      await run();
    } finally {
      // It may have closed meanwhile.
      request.opened(window);
    }
  }

  function closed(sessionId: string) {
    const at = windows.findIndex(one => one.sessionId === sessionId);
    const [window] = at < 0 ? [] : windows.splice(at, 1);
    if (!window) return;
    parked.clear(window.id);
    options.onClosed(window);
  }

  function fromPage(window: OwnedWindow, payload: string, contextId: number) {
    const [, id, channel = ''] = /^(\d+) (\S+)\n/.exec(payload) ?? [];
    const packed = payload.slice(payload.indexOf('\n') + 1);
    if (id === '0') return channel === 'win:tab' ? void putBack(window).catch(console.error) : options.onMoved(window);
    const fetched = async (text: string) =>
      text[0] === '@' ? window.fetch(text.slice(1), contextId) : Buffer.from(text, 'base64');
    const inPieces = (text: string, known?: readonly KnownPart[]) => window.content(text.slice(1), contextId, known);
    const read = async () => {
      const all = JSON.parse(packed[0] === '@' ? (await fetched(packed)).toString() : packed) as Packed[];
      const values: unknown[] = [];
      for (const one of all) values.push(await unpack(one, fetched, inPieces));
      return values;
    };
    // What a page asks for later waits while something large is fetched: of two writes the second has to win.
    const asked = (turns.get(window) ?? Promise.resolve()).then(read);
    const turn = asked.catch(() => {});
    turns.set(window, turn);
    asked
      .then(values => options.onRequest(window, channel, values))
      .then(
        value => window.answer(Number(id), { value }, contextId),
        error =>
          window.answer(Number(id), { error: error instanceof Error ? error.message : String(error) }, contextId),
      );
  }

  /** The browser's own menu can make a window a tab among its pages, with an address: makes it a window again. */
  async function putBack(window: OwnedWindow) {
    if (!installed) return;
    await browser.send('PWA.openCurrentPageInApp', { manifestId: MANIFEST_ID }, window.sessionId);
    options.onPutBack(window);
  }

  /** A second start of a browser hands its window to the running one, and ends. */
  function openPlainWindow(url: string) {
    const args = [...ROOT_FLAGS, `--user-data-dir=${options.profileDir}`, `--app=${url}`];
    spawn(options.browserPath, args, { stdio: 'ignore' }).on('error', console.error);
  }

  async function install() {
    const manifestId = MANIFEST_ID;
    // This also waits until the browser knows its applications; without it the first window fails at times.
    const known = await browser.send('PWA.getOsAppState', { manifestId }).then(
      () => true,
      () => false,
    );
    if (known) return;
    await browser.send('PWA.install', { manifestId, installUrlOrBundleUrl: INSTALL_PAGE });
    await browser.send('PWA.changeAppUserSettings', { manifestId, displayMode: 'standalone' });
  }

  const shell: Shell = {
    windows,
    async open(query, prepare) {
      const id = ++lastWindow;
      const url = `${ORIGIN}/index.html?${new URLSearchParams({ w: String(id), ...query })}`;
      const opened = new Promise<ShellWindow>((done, fail) => {
        opening.set(id, { prepare, opened: done });
        const late = () => opening.delete(id) && fail(new Error('The browser did not open a window.'));
        setTimeout(late, PATIENCE).unref();
      });
      opened.catch(() => {});
      const launch = () => inTime(browser.send('PWA.launch', { manifestId: MANIFEST_ID, url }));
      // Somebody may have uninstalled it meanwhile.
      if (installed) await launch().catch(() => install().then(launch));
      else openPlainWindow(url);
      return opened;
    },
    engine: browser.engine,
    quit: browser.quit,
  };

  // Pages wait for this; the browser takes longer over it than over opening the first window.
  const granted = inTime(
    browser.send('Browser.grantPermissions', {
      origin: ORIGIN,
      permissions: ['localFonts', 'clipboardReadWrite', 'clipboardSanitizedWrite'],
    }),
  ).catch(console.error);
  const patterns = [{ urlPattern: `${ORIGIN}/*` }, { urlPattern: '*', resourceType: 'Document' }];
  await Promise.all([
    browser.send('Fetch.enable', { patterns }),
    browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
  ]);
  await inTime(install(), FIRST_PATIENCE).catch(error => {
    installed = false;
    console.error(`The browser shows the editor in plain windows: ${error.message}`);
  });
  return shell;
}

/** What the browser needs to take the editor for an application. */
function ownFile(address: string, { icon, look }: Pick<ShellOptions, 'icon' | 'look'>): ServedFile | undefined {
  const text = (type: string, content: string) => ({ type, body: Buffer.from(content).toString('base64') });
  if (address === '/icon.png') return { type: 'image/png', body: icon };
  if (address === '/install.html')
    return text('text/html', '<!doctype html><title>Orvandel</title><link rel="manifest" href="/manifest.json">');
  if (address !== '/manifest.json') return undefined;
  const manifest = {
    id: '/',
    name: 'Orvandel',
    short_name: 'Orvandel',
    start_url: '/index.html',
    scope: '/',
    display: 'standalone',
    display_override: ['window-controls-overlay'],
    theme_color: look().titleBar,
    background_color: look().window,
    launch_handler: { client_mode: 'navigate-new' },
    icons: [{ src: '/icon.png', sizes: '512x512', type: 'image/png', purpose: 'any' }],
  };
  return text('application/manifest+json', JSON.stringify(manifest));
}
