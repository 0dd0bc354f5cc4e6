import type { Readable, Writable } from 'node:stream';

/** An event of the browser. `sessionId` names the page it comes from; the browser itself has none. */
export interface BrowserEvent {
  method: string;
  params: Record<string, unknown>;
  sessionId?: string;
}

interface Answer extends BrowserEvent {
  id?: number;
  result?: unknown;
  error?: { message: string };
}

/** A conversation with a browser over its private pipe: JSON messages, each ended by a NUL byte. */
export interface Connection {
  send<Result = unknown>(method: string, params?: object, sessionId?: string): Promise<Result>;
  /** Fails what is still waiting for an answer, and everything sent later. */
  end(reason: string): void;
}

/** Bytes. The browser ends the whole conversation at a message of 100 MB. */
const LONGEST = 90_000_000;

export function connect(to: Writable, from: Readable, onEvent: (event: BrowserEvent) => void): Connection {
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void; sessionId?: string }>();
  let lastId = 0;
  let ended = '';
  let parts: Buffer[] = [];

  /** The browser doesn't answer what was asked of a page that has closed. */
  const forget = (sessionId: unknown) => {
    for (const [id, call] of waiting) {
      if (call.sessionId !== sessionId) continue;
      waiting.delete(id);
      call.reject(new Error('The window has closed.'));
    }
  };

  const receive = (text: string) => {
    const message = JSON.parse(text) as Answer;
    if (message.method === 'Target.detachedFromTarget') forget(message.params.sessionId);
    if (message.id === undefined) return onEvent(message);
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) call?.reject(new Error(message.error.message));
    else call?.resolve(message.result);
  };

  const end = (reason: string) => {
    ended ||= reason;
    for (const call of waiting.values()) call.reject(new Error(ended));
    waiting.clear();
  };

  from.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let stop = chunk.indexOf(0); stop >= 0; stop = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, stop));
      const text = (parts.length === 1 ? parts[0]! : Buffer.concat(parts)).toString('utf8');
      parts = [];
      start = stop + 1;
      receive(text);
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  });
  from.on('close', () => end('The browser has closed.'));
  from.on('error', () => end('The browser has closed.'));
  to.on('error', () => end('The browser has closed.'));

  return {
    end,
    send<Result>(method: string, params: object = {}, sessionId?: string) {
      if (ended) return Promise.reject(new Error(ended));
      const id = ++lastId;
      const message = JSON.stringify({ id, method, params, sessionId });
      if (message.length > LONGEST / 3 && Buffer.byteLength(message) > LONGEST)
        return Promise.reject(new Error('This is too much for one message to the browser.'));
      to.write(`${message}\0`);
      return new Promise<Result>((resolve, reject) => {
        waiting.set(id, { resolve: resolve as (result: unknown) => void, reject, sessionId });
      });
    },
  };
}
