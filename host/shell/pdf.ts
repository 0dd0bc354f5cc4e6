import { type Browser, startBrowser } from './browser.ts';
import type { BrowserEvent } from './connection.ts';
import type { ServedFile } from './files.ts';
import { ORIGIN, type Paused, respond } from './origin.ts';
import { fetchPieces } from './page-pieces.ts';
import { parking } from './parking.ts';
import { joined, readStream } from './stream.ts';

/** The helper stays this long after its last job, in milliseconds: starting it takes a second. */
const HELPER_LIFETIME = 180_000;

/** Each job begins with this page, and is then written into it. */
const EMPTY = '/.print';
const BLANK: ServedFile = { type: 'text/html; charset=utf-8', body: '' };

/** Pages are drawn from what they hold and the editor's own files: nobody else learns that they are printed. */
const HEADERS = {
  'Content-Security-Policy':
    "default-src 'none'; img-src 'self' data: blob:; style-src 'self' 'unsafe-inline'; font-src 'self' data:; connect-src 'self'",
};

export interface PdfOptions {
  css?: string;
  outline?: boolean;
  landscape?: boolean;
}

export interface PdfMaker {
  /** `html` is the body of a page; its addresses are those of the editor's files. Scripts do not run. */
  make(html: string, options: PdfOptions): Promise<Buffer>;
  quit(): Promise<void>;
}

/** Nobody sees the page: laying it out for a screen first would only take time. */
const UNSEEN = '@media screen { body { display: none } }';

/** Runs in the page, and can use nothing from outside itself. */
function writePage(html: Uint8Array<ArrayBuffer>): void {
  document.open();
  document.write(new TextDecoder().decode(html));
  document.close();
}

/** Runs in the page, too. What is unseen asks for no fonts by itself, and printing doesn't wait for them. */
const loadFonts = () => Promise.allSettled(Array.from(document.fonts, font => font.load())).then(() => 0);

/**
 * Turns pages into PDF with a second browser that shows nothing; the windows' own browser cannot do that unseen.
 * `folder` is what that browser keeps.
 */
export function pdfMaker(
  browserPath: string,
  folder: string,
  files: (address: string) => Promise<ServedFile | undefined>,
): PdfMaker {
  const loaded = new Map<string, () => void>();
  const parked = parking();
  let helper: Promise<Browser> | undefined;
  let jobs = 0;
  let leaving: NodeJS.Timeout | undefined;

  async function start(): Promise<Browser> {
    const browser = await startBrowser(browserPath, folder, ['--headless=new', '--no-startup-window'], onEvent);
    await browser.send('Fetch.enable', { patterns: [{ urlPattern: `${ORIGIN}/*` }] });
    return browser;

    function onEvent({ method, params, sessionId }: BrowserEvent) {
      if (method === 'Page.loadEventFired') loaded.get(sessionId ?? '')?.();
      else if (method === 'Fetch.requestPaused') serve(params as unknown as Paused).catch(() => {});
    }
    async function serve({ requestId, request }: Paused) {
      const address = new URL(request.url).pathname;
      const file = address === EMPTY ? BLANK : (parked.take(address) ?? (await files(address)));
      await respond(browser, requestId, file, HEADERS);
    }
  }

  /** Starts a helper that stays until it ends, for whatever reason. */
  function newHelper(): Promise<Browser> {
    const mine = start();
    const forget = () => {
      if (helper === mine) helper = undefined;
    };
    mine.then(browser => browser.exited).then(forget, forget);
    return mine;
  }

  async function quit() {
    clearTimeout(leaving);
    const old = helper;
    helper = undefined;
    await old?.then(browser => browser.quit()).catch(() => {});
  }

  async function print(browser: Browser, html: string, options: PdfOptions) {
    const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', { url: 'about:blank' });
    let session: string | undefined;
    try {
      const { sessionId } = await browser.send<{ sessionId: string }>('Target.attachToTarget', {
        targetId,
        flatten: true,
      });
      session = sessionId;
      const send = <Result>(method: string, params?: object) => browser.send<Result>(method, params, sessionId);
      await send('Page.enable');
      const whole = () => {
        const all = new Promise<void>((done, fail) => {
          loaded.set(sessionId, done);
          browser.exited.then(() => fail(new Error('The page could not be printed.')));
        });
        all.catch(() => {});
        return all;
      };
      const run = async (expression: string) => {
        const { exceptionDetails } = await send<{ exceptionDetails?: { text: string } }>('Runtime.evaluate', {
          expression,
          awaitPromise: true,
        });
        if (exceptionDetails) throw new Error(`The page could not be printed: ${exceptionDetails.text}`);
      };
      const blank = whole();
      const { errorText } = await send<{ errorText?: string }>('Page.navigate', { url: ORIGIN + EMPTY });
      if (errorText) throw new Error(errorText);
      await blank;
      const written = whole();
      const start = `<!doctype html><meta charset="utf-8"><style>${options.css ?? ''}${UNSEEN}</style><body>`;
      const place = parked.park(0, Buffer.from(`${start}${html}`));
      await run(`(${fetchPieces})(${JSON.stringify(place)}).then(${writePage})`);
      await written;
      await run(`(${loadFonts})()`);
      const { stream } = await send<{ stream: string }>('Page.printToPDF', {
        printBackground: true,
        preferCSSPageSize: true,
        landscape: options.landscape ?? false,
        marginTop: 0,
        marginBottom: 0,
        marginLeft: 0,
        marginRight: 0,
        generateDocumentOutline: options.outline ?? false,
        generateTaggedPDF: options.outline ?? false,
        transferMode: 'ReturnAsStream',
      });
      return await joined(readStream(send, stream));
    } finally {
      if (session) loaded.delete(session);
      await browser.send('Target.closeTarget', { targetId }).catch(() => {});
    }
  }

  return {
    quit,
    async make(html, options) {
      clearTimeout(leaving);
      jobs++;
      try {
        helper ??= newHelper();
        return await print(await helper, html, options);
      } finally {
        if (--jobs === 0) leaving = setTimeout(quit, HELPER_LIFETIME).unref();
      }
    },
  };
}
