import { spawn } from 'node:child_process';
import type { KnownPart } from './bridge.ts';
import { converse } from './conversation.ts';
import { finder } from './known-parts.ts';

const MARK = '--disk';

/** Whether this process is the one that works with the user's files. */
export const isDiskProcess = process.argv[2] === MARK;

/** Each disk that doesn't answer holds a thread for every file that is asked of it. */
const THREADS = '64';

interface Question {
  id: number;
  task: string;
  values: unknown[];
  /** Bytes belong to it, which are asked for piece by piece. */
  hasContent?: boolean;
}

/** With the next piece of a question's content, or where that may be found, or with neither when there is none left. */
interface Piece {
  id: number;
  known?: KnownPart;
  error?: string;
}

interface Answer {
  id: number;
  value?: unknown;
  error?: string;
  /** There is no answer yet: the next piece of the content is wanted. */
  wantsPiece?: boolean;
  /** What was to be found in a file was there. */
  isFound?: boolean;
}

/** What can be done with files, by name; each takes the content that belongs to it, if there is some, as its last value. */
export type DiskTasks = Record<string, (...values: never[]) => Promise<unknown>>;

/**
 * Bytes piece by piece. In place of some there may be where files have them: the next piece is then asked for with whether
 * they were found.
 */
export type Content = Iterable<Uint8Array> | AsyncIterable<Uint8Array | KnownPart, void, boolean>;

type Pieces = Iterator<Uint8Array> | AsyncIterator<Uint8Array | KnownPart, void, boolean>;

export interface Disk {
  /** Has the other process do a task. Never settles when the disk doesn't answer. */
  ask(task: string, values: unknown[], content?: Content): Promise<unknown>;
  /** Settles when nothing is being done any more, or when it takes too long. */
  idle(milliseconds: number): Promise<void>;
}

/**
 * Works with the user's files in a process of its own: a network drive that doesn't answer would hold threads of this
 * one, until it could do nothing and not even end.
 */
export function diskProcess(): Disk {
  const waiting = new Map<number, { done(value: unknown): void; fail(error: Error): void; pieces?: Pieces }>();
  let quiet = () => {};
  let last = 0;

  const settled = (id: number) => {
    const question = waiting.get(id);
    waiting.delete(id);
    if (waiting.size === 0) quiet();
    return question;
  };
  const giveNext = async (id: number, isFound: boolean) => {
    try {
      const { value } = await waiting.get(id)!.pieces!.next(isFound);
      if (value instanceof Uint8Array) tell?.({ id }, value);
      else tell?.({ id, known: value || undefined });
    } catch (error) {
      tell?.({ id, error: (error as Error).message });
    }
  };
  const hear = ({ id, value, error, wantsPiece, isFound = false }: Answer, content?: Buffer) => {
    if (wantsPiece) return void giveNext(id, isFound);
    const question = settled(id);
    if (error === undefined) question?.done(content ?? value);
    else question?.fail(new Error(error));
  };

  let tell: ((message: Question | Piece, content?: Uint8Array) => void) | undefined;
  const start = () => {
    const child = spawn(process.execPath, [...process.execArgv, import.meta.filename, MARK], {
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
      env: { ...process.env, UV_THREADPOOL_SIZE: THREADS },
    });
    const ended = () => {
      tell = undefined;
      for (const id of [...waiting.keys()]) settled(id)?.fail(new Error('The file could not be reached.'));
    };
    child.once('error', ended);
    child.once('exit', ended);
    return converse(child.stdout, child.stdin, hear);
  };
  // The program starts its browser first.
  setImmediate(() => {
    tell ??= start();
  });

  return {
    ask(task, values, content) {
      const id = ++last;
      return new Promise((done, fail) => {
        const pieces =
          content && (Symbol.iterator in content ? content[Symbol.iterator]() : content[Symbol.asyncIterator]());
        waiting.set(id, { done, fail, pieces });
        tell ??= start();
        tell({ id, task, values, hasContent: pieces !== undefined });
      });
    },
    async idle(milliseconds) {
      if (waiting.size === 0) return;
      await new Promise<void>(done => {
        quiet = done;
        setTimeout(done, milliseconds);
      });
    },
  };
}

/** What the other process does, as long as the one that started it is there. */
export function serveDisk(tasks: DiskTasks): void {
  // Only this ends a process that waits for a disk.
  process.stdin.once('end', () => process.kill(process.pid, 'SIGKILL'));
  // In a terminal they are for both, and the other one still has drawings to save.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => {});

  const wanted = new Map<number, (piece: Piece, content?: Buffer) => void>();
  async function* pieces(id: number) {
    const find = finder();
    for (let isFound = false; ; ) {
      const next = await new Promise<Buffer | KnownPart | undefined>((done, fail) => {
        const hear = ({ known, error }: Piece, content?: Buffer) =>
          error === undefined ? done(content ?? known) : fail(new Error(error));
        wanted.set(id, hear);
        tell({ id, wantsPiece: true, isFound });
      });
      if (!next) return;
      const bytes = next instanceof Uint8Array ? next : await find(next);
      isFound = bytes !== undefined;
      if (bytes) yield bytes;
    }
  }
  const answer = async ({ id, task, values, hasContent }: Question) => {
    try {
      const value = await tasks[task]!(...([...values, ...(hasContent ? [pieces(id)] : [])] as never[]));
      if (value instanceof Uint8Array) tell({ id }, value);
      else tell({ id, value });
    } catch (error) {
      tell({ id, error: (error as Error).message });
    }
    wanted.delete(id);
  };
  const tell = converse<Question | Piece, Answer>(process.stdin, process.stdout, (message, content) => {
    if ('task' in message) answer(message);
    else wanted.get(message.id)?.(message, content);
  });
}
