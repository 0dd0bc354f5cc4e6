import type { KnownPart } from '../bridge.ts';
import type { Content } from '../disk-process.ts';
import type { Connection } from './connection.ts';
import { joined, readStream } from './stream.ts';
import { pack } from './wire.ts';

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type WindowState = 'normal' | 'maximized' | 'minimized' | 'fullscreen';

/** A page's window as the protocol knows it. */
interface Target {
  connection: Connection;
  targetId: string;
  sessionId: string;
  /** Keeps something for the page to fetch once, and gives its place. */
  park(content: Buffer): string;
}

/** More than this is not sent with a message: the other side fetches it in pieces. */
export const LARGE = 1 << 20;

/** Bytes that the browser holds for a page at a time. */
const HEAVY = 64 << 20;

/** Name and size of what a page keeps. */
const keptAt = (place: string): [name: number, size: number] => {
  const [name = 0, size = 0] = place.split(' ').map(Number);
  return [name, size];
};

const SIDE = "globalThis[Symbol.for('orvandel')]";

export interface ShellWindow {
  /** Unlike any other window's of this start. */
  id: number;
  /** Tells the page; gives whether anybody there listens. */
  send(event: string, ...values: unknown[]): Promise<boolean>;
  /**
   * Runs a function in the page and gives its answer. The function is sent as text: it can use nothing from outside
   * itself. Values travel as JSON.
   */
  run<Values extends unknown[], Result>(
    task: (...values: Values) => Result,
    ...values: Values
  ): Promise<Awaited<Result>>;
  title(): Promise<string>;
  /** The part of its screen that windows may fill. */
  workArea(): Promise<Bounds>;
  /** The same part of every screen, the main one first; only that of this window where the browser knows no more. */
  workAreas(): Promise<Bounds[]>;
  bounds(): Promise<Bounds & { state: WindowState }>;
  setBounds(bounds: Partial<Bounds>): Promise<void>;
  setState(state: WindowState): Promise<void>;
  /** Brings the window to the front, out of the task bar too. */
  focus(): Promise<void>;
  /** Closes without asking. */
  close(): Promise<void>;
  /** Whether the program closes it; one that goes by itself was closed behind its back. */
  isClosing: boolean;
  openDevTools(): Promise<void>;
  /** What shows before the page has drawn anything. */
  setBackground(red: number, green: number, blue: number): Promise<void>;
  /** Where a file that the page holds is on the disk; "" when it is not there. */
  filePath(ref: number): Promise<string>;
  /** Has the browser give the page a file to read. */
  giveFile(ref: number, path: string): Promise<void>;
}

/** A window, and what only the shell needs of it. */
export interface OwnedWindow extends ShellWindow {
  targetId: string;
  sessionId: string;
  /** Answers a call to the page that made it, and not to one loaded after it. */
  answer(id: number, result: { value: unknown } | { error: string }, contextId: number): void;
  /** Fetches what the page keeps since it is too large for a message; `place` is its name and size. */
  fetch(place: string, contextId: number): Promise<Buffer>;
  /** The same piece by piece, and in place of what a file may have the wish to look there. */
  content(place: string, contextId: number, known?: readonly KnownPart[]): Content;
}

export function shellWindow(id: number, { connection, targetId, sessionId, park }: Target): OwnedWindow {
  const call = <Result>(method: string, params?: object) => connection.send<Result>(method, params, sessionId);
  const encode = (content: Uint8Array | string) => {
    if (typeof content === 'string') return `@${park(Buffer.from(content))}`;
    const buffer = Buffer.from(content.buffer, content.byteOffset, content.byteLength);
    return buffer.length > LARGE ? `@${park(buffer)}` : buffer.toString('base64');
  };

  const evaluate = async (expression: string, contextId?: number) => {
    const { result, exceptionDetails } = await call<{
      result: { value?: unknown };
      exceptionDetails?: { text: string; exception?: { description?: string } };
    }>('Runtime.evaluate', { expression, contextId, awaitPromise: true, returnByValue: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  };
  const receive = (message: string, contextId?: number) =>
    evaluate(`${SIDE}?.receive(${JSON.stringify(message)})`, contextId);
  /** `head` is the message without its values. */
  const give = async (head: { id: number } | { event: string }, packed: string, contextId?: number) => {
    const at = packed.length > LARGE ? JSON.stringify(park(Buffer.from(packed))) : undefined;
    const rest = at ? `"at":${at}` : `"packed":${packed}`;
    return (await receive(`${JSON.stringify(head).slice(0, -1)},${rest}}`, contextId)) === true;
  };

  /** Does something to what the page holds for the host; nothing when it is not there. */
  const onObject = async <Result>(place: string, method: string, params?: object): Promise<Result> => {
    const { result } = await call<{ result: { objectId?: string } }>('Runtime.evaluate', {
      expression: `${SIDE}.${place}`,
    });
    const { objectId } = result;
    if (!objectId) return {} as Result;
    const answer = await call<Result>(method, { ...params, objectId });
    call('Runtime.releaseObject', { objectId }).catch(() => {});
    return answer;
  };

  /** Bytes that the browser may still hold for the page. */
  let held = 0;
  async function* pieces(name: number, from: number, to: number, contextId: number) {
    for (let at = from; at < to; at += HEAVY) {
      const length = Math.min(HEAVY, to - at);
      const expression = `${SIDE}.take(${name},${at},${length})`;
      const { result } = await call<{ result: { objectId: string } }>('Runtime.evaluate', { expression, contextId });
      const { uuid } = await call<{ uuid: string }>('IO.resolveBlob', { objectId: result.objectId });
      yield* readStream(call, `blob:${uuid}`);
      await call('Runtime.releaseObject', { objectId: result.objectId });
      held += length;
      if (held <= HEAVY) continue;
      // Pages don't tidy up by themselves for what lies in the browser.
      await call('HeapProfiler.collectGarbage');
      held = 0;
    }
  }

  const windowId = async () =>
    (await connection.send<{ windowId: number }>('Browser.getWindowForTarget', { targetId })).windowId;
  const setWindow = async (bounds: object) =>
    void (await connection.send('Browser.setWindowBounds', { windowId: await windowId(), bounds }));

  const self: OwnedWindow = {
    id,
    targetId,
    sessionId,
    send: (event, ...values) =>
      give({ event }, JSON.stringify(values.map(value => pack(value, encode, LARGE)))).catch(() => false),
    answer(callId, result, contextId) {
      const sent =
        'error' in result
          ? receive(JSON.stringify({ id: callId, error: result.error }), contextId)
          : give({ id: callId }, JSON.stringify(pack(result.value, encode, LARGE)), contextId);
      sent.catch(() => {}); // The page that asked has gone.
    },
    fetch(place, contextId) {
      const [name, size] = keptAt(place);
      return joined(pieces(name, 0, size, contextId));
    },
    async *content(place, contextId, known = []) {
      const [name, size] = keptAt(place);
      let at = 0;
      for (const part of known) {
        yield* pieces(name, at, part.at, contextId);
        at = part.at + part.length;
        const isFound = yield part;
        if (!isFound) yield* pieces(name, part.at, at, contextId);
      }
      yield* pieces(name, at, size, contextId);
    },
    run: async (task, ...values) =>
      (await evaluate(`(${task})(${values.map(value => JSON.stringify(value) ?? 'undefined').join()})`)) as never,
    title: async () =>
      (await connection.send<{ targetInfo: { title: string } }>('Target.getTargetInfo', { targetId })).targetInfo.title,
    workArea: () =>
      self.run(() => {
        const { availWidth, availHeight, availLeft, availTop } = screen as Screen &
          Record<'availLeft' | 'availTop', number>;
        return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
      }),
    async workAreas() {
      type Screen = Record<`avail${'Left' | 'Top' | 'Width' | 'Height'}`, number> & { isPrimary: boolean };
      const known = await call<{ screenInfos: Screen[] }>('Emulation.getScreenInfos').catch(() => undefined);
      const areas = (known?.screenInfos ?? [])
        .sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
        .map(one => ({ x: one.availLeft, y: one.availTop, width: one.availWidth, height: one.availHeight }));
      return areas.length > 0 ? areas : [await self.workArea()];
    },
    async bounds() {
      const { bounds } = await connection.send<{
        bounds: { left: number; top: number; width: number; height: number; windowState: WindowState };
      }>('Browser.getWindowForTarget', { targetId });
      return { x: bounds.left, y: bounds.top, width: bounds.width, height: bounds.height, state: bounds.windowState };
    },
    setBounds: ({ x, y, width, height }) => setWindow({ left: x, top: y, width, height }),
    async setState(state) {
      const now = (await self.bounds()).state;
      if (now === state) return;
      // The browser goes from one special state to another only by way of the normal one.
      if (now !== 'normal' && state !== 'normal') await setWindow({ windowState: 'normal' });
      await setWindow({ windowState: state });
    },
    async focus() {
      if ((await self.bounds()).state === 'minimized') await self.setState('normal');
      await connection.send('Target.activateTarget', { targetId });
    },
    isClosing: false,
    async close() {
      self.isClosing = true;
      await connection.send('Target.closeTarget', { targetId }).catch(() => {});
    },
    openDevTools: async () => void (await connection.send('Target.openDevTools', { targetId })),
    setBackground: async (r, g, b) =>
      void (await call('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } })),
    async filePath(ref) {
      const { path = '' } = await onObject<{ path?: string }>(`files.get(${Number(ref)})`, 'DOM.getFileInfo');
      return path;
    },
    giveFile: (ref, path) => onObject(`inputs.get(${Number(ref)})`, 'DOM.setFileInputFiles', { files: [path] }),
  };
  return self;
}
