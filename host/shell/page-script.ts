import type { MadeContent, WindowLook } from '../bridge.ts';
import type { Packed } from './wire.ts';

export interface PageScriptOptions {
  origin: string;
  /** Name of the global function that carries texts to the host. */
  binding: string;
  /** Names of requests and events by method of the bridge; "a.b" is method b of its part a. */
  requests: Record<string, string>;
  events: Record<string, string>;
  /** Bytes or letters above which something is kept for the host to fetch, and not sent. */
  large: number;
}

/**
 * What the host says to a page: the answer to a call, or an event with its values. What is too large to be sent waits
 * at an address.
 */
export type ToPage =
  | { id: number; packed: Packed }
  | { id: number; error: string }
  | { id: number; at: string }
  | { event: string; packed: Packed[] }
  | { event: string; at: string };

/** What the host reaches in a page, under the global symbol "orvandel". */
export interface PageSide {
  /** Takes a `ToPage` as JSON; gives whether anybody listens, if it is an event. */
  receive(text: string): boolean;
  /** Files whose place on the disk is being asked for. */
  files: Map<number, File>;
  /** Where the browser puts large files that the page reads. */
  inputs: Map<number, HTMLInputElement>;
  /** Gives some of the bytes that the host was told to fetch. */
  take(name: number, at: number, length: number): Blob;
}

type Clipboard = typeof import('./page-clipboard.ts').pageClipboard;

/**
 * Runs in each window before the page does, and puts the bridge there. It is sent as text: it can use nothing from
 * outside itself.
 */
export function pageScript(
  options: PageScriptOptions,
  pack: typeof import('./wire.ts').pack,
  fetchPieces: typeof import('./page-pieces.ts').fetchPieces,
  clipboard: Clipboard,
) {
  const scope = globalThis as unknown as Record<string | symbol, unknown>;
  const sendText = scope[options.binding] as (text: string) => void;
  delete scope[options.binding];
  const editor = location.origin === options.origin && /^\/(index\.html)?$/.test(location.pathname);
  if (self !== top || !editor) return;

  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<(...values: unknown[]) => void>>();
  const files = new Map<number, File>();
  const inputs = new Map<number, HTMLInputElement>();
  /** What the host fetches for a request, by name, until it has answered that. */
  const kept = new Map<number, { content: MadeContent; request: number }>();
  let lastId = 0;
  /** Events are told in the order in which the host sent them, and before later answers, however long one takes to fetch. */
  let events: Promise<void> = Promise.resolve();

  const toBase64 = (bytes: Uint8Array) => {
    const made = (bytes as { toBase64?(): string }).toBase64?.();
    if (made !== undefined) return made;
    let text = '';
    for (let at = 0; at < bytes.length; at += 32768) text += String.fromCharCode(...bytes.subarray(at, at + 32768));
    return btoa(text);
  };
  const fromBase64 = async (text: string) => {
    if (text[0] === '@') return fetchPieces(text.slice(1));
    const quick = (Uint8Array as unknown as { fromBase64?(text: string): Uint8Array }).fromBase64;
    return quick ? quick(text) : Uint8Array.from(atob(text), letter => letter.charCodeAt(0));
  };
  const textAt = async (place: string) =>
    new TextDecoder('utf-8', { ignoreBOM: true }).decode(await fetchPieces(place));
  const unpack = async (packed: Packed) => {
    if (packed.text !== undefined) return textAt(packed.text.slice(1));
    if (packed.bytes !== undefined) return fromBase64(packed.bytes);
    for (const [name, text] of Object.entries(packed.fields ?? {}))
      (packed.value as Record<string, unknown>)[name] = await fromBase64(text);
    return packed.value;
  };

  /** Large files stay in the page until they are fetched: the browser has little room for copies. */
  const keep = (given: MadeContent | string, request: number) => {
    const content = typeof given === 'string' ? new TextEncoder().encode(given) : given;
    kept.set(++lastId, { content, request });
    return `@${lastId} ${content.length}`;
  };
  const post = (id: number, channel: string, values: unknown[]) => {
    const encode = (content: Uint8Array | string) =>
      typeof content === 'string' || content.length > options.large ? keep(content, id) : toBase64(content);
    const isMade = (value: unknown): value is MadeContent =>
      typeof (value as MadeContent | null)?.subarray === 'function' && !(value instanceof Uint8Array);
    const packed = values.map(value =>
      isMade(value) ? { made: keep(value, id), known: value.known } : pack(value, encode, options.large),
    );
    const text = JSON.stringify(packed);
    sendText(`${id} ${channel}\n${text.length > options.large ? keep(text, id) : text}`);
  };
  const request = (channel: string, ...values: unknown[]) =>
    new Promise<unknown>((resolve, reject) => {
      const id = ++lastId;
      post(id, channel, values);
      waiting.set(id, { resolve, reject });
    });

  const packedIn = async (message: ToPage) =>
    'at' in message ? JSON.parse(await textAt(message.at)) : 'packed' in message ? message.packed : {};

  const answer = async (message: ToPage & { id: number }) => {
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    for (const [name, { request }] of kept) if (request === message.id) kept.delete(name);
    if ('error' in message) call?.reject(new Error(message.error));
    else await packedIn(message).then(unpack).then(call?.resolve, call?.reject);
  };
  const tell = async (message: ToPage & { event: string }) => {
    const values = await Promise.all(((await packedIn(message)) as Packed[]).map(unpack));
    for (const listener of [...(listeners.get(message.event) ?? [])]) {
      try {
        listener(...values);
      } catch (error) {
        reportError(error);
      }
    }
  };
  /** Reads a file in pieces, so that it is never there twice. */
  const content = async (file: File) => {
    const bytes = new Uint8Array(file.size);
    const piece = 16 << 20;
    for (let at = 0; at < file.size; at += piece)
      bytes.set(new Uint8Array(await file.slice(at, at + piece).arrayBuffer()), at);
    return bytes;
  };
  const side: PageSide = {
    files,
    inputs,
    take(name, at, length) {
      const { content } = kept.get(name)!;
      const end = Math.min(at + length, content.length);
      if (end === content.length) kept.delete(name);
      return new Blob([content.subarray(at, end) as BlobPart]);
    },
    receive(text) {
      const message = JSON.parse(text) as ToPage;
      if ('id' in message) {
        events.then(() => answer(message));
        return true;
      }
      events = events.then(() => tell(message)).catch(reportError);
      return (listeners.get(message.event)?.size ?? 0) > 0;
    },
  };
  Object.defineProperty(scope, Symbol.for('orvandel'), { value: side });

  const bridge: Record<string, unknown> = {
    setTitle: async (title: string) => {
      document.title = title;
    },
    setLook: async (look: WindowLook) => {
      let meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
      if (!meta) {
        meta = document.createElement('meta');
        meta.name = 'theme-color';
        document.head.append(meta);
      }
      if (meta.content !== look.titleBar) meta.content = look.titleBar;
      await request('win:look', look);
    },
    pathFor: async (file: File) => {
      const id = ++lastId;
      files.set(id, file);
      try {
        return await request('file:pathFor', id);
      } finally {
        files.delete(id);
      }
    },
    closeMessage: async (name: string) => {
      for (const box of document.querySelectorAll<HTMLDialogElement>('.host-message'))
        if (box.dataset.name === name) box.close();
    },
    readFile: async (path: string) => {
      const id = ++lastId;
      const input = document.createElement('input');
      input.type = 'file';
      inputs.set(id, input);
      try {
        return (await request('file:read', path, id)) ?? (await content(input.files![0]!));
      } catch {
        // Some browsers may not read all that the user may.
        return request('file:read', path);
      } finally {
        inputs.delete(id);
      }
    },
    ...clipboard(request, toBase64, fromBase64),
  };
  const place = (path: string, method: unknown) => {
    const names = path.split('.');
    const name = names.pop() as string;
    let part = bridge;
    for (const inner of names) {
      part[inner] ??= {};
      part = part[inner] as Record<string, unknown>;
    }
    part[name] = method;
  };
  for (const [path, channel] of Object.entries(options.requests))
    place(path, (...values: unknown[]) => request(channel, ...values));
  for (const [path, event] of Object.entries(options.events))
    place(path, (listener: (...values: unknown[]) => void) => {
      const own = (...values: unknown[]) => listener(...values);
      const all = listeners.get(event) ?? new Set();
      listeners.set(event, all.add(own));
      return () => {
        all.delete(own);
      };
    });
  scope.orvandel = bridge;

  // Without this question there would be no chance to keep the window open; the host answers it before it shows.
  addEventListener('beforeunload', event => event.preventDefault());

  // Addresses of the web are for the system's browser.
  const openOutside = (address: string) => void request('shell:open', address).catch(reportError);
  globalThis.open = address => {
    openOutside(String(address));
    return null;
  };
  addEventListener('click', event => {
    const link = (event.target as Element | null)?.closest?.('a[href]') as HTMLAnchorElement | null;
    if (!link || link.origin === options.origin || /^(blob|data|javascript):/.test(link.protocol)) return;
    event.preventDefault();
    openOutside(link.href);
  });

  matchMedia('(display-mode: browser)').addEventListener('change', ({ matches }) => matches && post(0, 'win:tab', []));

  // The browser says nothing when a window moves.
  let bounds = '';
  const lookAtBounds = () => {
    const now = [screenX, screenY, outerWidth, outerHeight].join();
    if (now !== bounds) post(0, 'win:moved', []);
    bounds = now;
  };
  addEventListener('resize', lookAtBounds);
  addEventListener('blur', lookAtBounds);
  setInterval(lookAtBounds, 1000);
}
