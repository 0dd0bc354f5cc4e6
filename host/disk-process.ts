import { spawn } from 'node:child_process';
import { converse } from './conversation.ts';

const MARK = '--disk';

/** Whether this process is the one that works with the user's files. */
export const isDiskProcess = process.argv[2] === MARK;

/** Each disk that doesn't answer holds a thread for every file that is asked of it. */
const THREADS = '64';

interface Question {
  id: number;
  task: string;
  values: unknown[];
}

interface Answer {
  id: number;
  value?: unknown;
  error?: string;
}

/** What can be done with files, by name; each takes the bytes that belong to it, if there are some, as its last value. */
export type DiskTasks = Record<string, (...values: never[]) => Promise<unknown>>;

export interface Disk {
  /** Has the other process do a task. Never settles when the disk doesn't answer. */
  ask(task: string, values: unknown[], content?: Uint8Array): Promise<unknown>;
  /** Settles when nothing is being done any more, or when it takes too long. */
  idle(milliseconds: number): Promise<void>;
}

/**
 * Works with the user's files in a process of its own: a network drive that doesn't answer would hold threads of this
 * one, until it could do nothing and not even end.
 */
export function diskProcess(): Disk {
  const waiting = new Map<number, { done(value: unknown): void; fail(error: Error): void }>();
  let quiet = () => {};
  let last = 0;

  const settled = (id: number) => {
    const question = waiting.get(id);
    waiting.delete(id);
    if (waiting.size === 0) quiet();
    return question;
  };
  const hear = ({ id, value, error }: Answer, content?: Buffer) => {
    const question = settled(id);
    if (error === undefined) question?.done(content ?? value);
    else question?.fail(new Error(error));
  };

  let tell: ((message: Question, content?: Uint8Array) => void) | undefined;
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
  tell = start();

  return {
    ask(task, values, content) {
      const id = ++last;
      return new Promise((done, fail) => {
        waiting.set(id, { done, fail });
        tell ??= start();
        tell({ id, task, values }, content);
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

  const tell = converse<Question, Answer>(process.stdin, process.stdout, async ({ id, task, values }, content) => {
    try {
      const value = await tasks[task]!(...([...values, ...(content ? [content] : [])] as never[]));
      if (value instanceof Uint8Array) tell({ id }, value);
      else tell({ id, value });
    } catch (error) {
      tell({ id, error: (error as Error).message });
    }
  });
}
