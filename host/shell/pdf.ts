import { type Browser, startBrowser } from './browser.ts';
import type { BrowserEvent } from './connection.ts';
import type { ServedFile } from './files.ts';
import { ORIGIN, type Paused, respond } from './origin.ts';

/** The helper stays this long after its last job, in milliseconds: starting it takes a second. */
const HELPER_LIFETIME = 180_000;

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

/**
 * Turns pages into PDF with a second browser that shows nothing; the windows' own browser cannot do that unseen.
 * `folder` is what that browser keeps.
 */
export function pdfMaker(
  browserPath: string,
  folder: string,
  files: (address: string) => Promise<ServedFile | undefined>,
): PdfMaker {
  const pages = new Map<string, ServedFile>();
  const loaded = new Map<string, () => void>();
  let helper: Promise<Browser> | undefined;
  let jobs = 0;
  let lastJob = 0;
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
      const headers = { 'Content-Security-Policy': "script-src 'none'" };
      await respond(browser, requestId, pages.get(address) ?? (await files(address)), headers);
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
    const address = `/.print/${++lastJob}`;
    const page = `<!doctype html><meta charset="utf-8"><style>${options.css ?? ''}</style><body>${html}`;
    pages.set(address, { type: 'text/html; charset=utf-8', body: Buffer.from(page).toString('base64') });
    const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', { url: 'about:blank' });
    try {
      const { sessionId } = await browser.send<{ sessionId: string }>('Target.attachToTarget', {
        targetId,
        flatten: true,
      });
      const send = <Result>(method: string, params?: object) => browser.send<Result>(method, params, sessionId);
      await send('Page.enable');
      const whole = new Promise<void>((done, fail) => {
        loaded.set(sessionId, done);
        browser.exited.then(() => fail(new Error('The page could not be printed.')));
      });
      whole.catch(() => {});
      const { errorText } = await send<{ errorText?: string }>('Page.navigate', { url: ORIGIN + address });
      if (errorText) throw new Error(errorText);
      await whole;
      loaded.delete(sessionId);
      await send('Runtime.evaluate', { expression: 'document.fonts.ready.then(() => 0)', awaitPromise: true });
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
      const parts: Buffer[] = [];
      for (let eof = false; !eof; ) {
        const part = await send<{ data: string; base64Encoded?: boolean; eof: boolean }>('IO.read', { handle: stream });
        parts.push(Buffer.from(part.data, part.base64Encoded ? 'base64' : 'utf8'));
        eof = part.eof;
      }
      return Buffer.concat(parts);
    } finally {
      pages.delete(address);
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
