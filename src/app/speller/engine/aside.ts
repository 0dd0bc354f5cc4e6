import type { Dictionary } from './checker.ts';
import type { Hit, ScanOptions } from './scan-words.ts';

/** What the checker does beside the window, each with what it takes and gives. */
export interface Tasks {
  /** Takes the place of the dictionary before, unless it fails. */
  load(dictionary: Dictionary): void;
  check(texts: readonly string[], options: ScanOptions): Hit[][];
  suggest(word: string, most: number): string[];
  add(word: string): void;
  ignore(word: string): void;
}

type TaskName = keyof Tasks;

export type Question = { [Name in TaskName]: { id: number; name: Name; given: Parameters<Tasks[Name]> } }[TaskName];

export type Answer = { id: number; given: unknown } | { id: number; error: string };

interface Waiting {
  done(given: unknown): void;
  fail(error: Error): void;
}

let worker: Worker | undefined;
let lastId = 0;
const waiting = new Map<number, Waiting>();

function startWorker(): Worker {
  const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<Answer>) => {
    const { done, fail } = waiting.get(data.id)!;
    waiting.delete(data.id);
    if ('error' in data) fail(new Error(data.error));
    else done(data.given);
  };
  // It could not be started, or ran out of memory.
  started.onerror = event => {
    worker = undefined;
    const all = [...waiting.values()];
    waiting.clear();
    for (const { fail } of all) fail(new Error(event.message || 'The spelling checker could not be started.'));
  };
  return started;
}

/** Has something done by the checker, while the window goes on working. */
export function aside<Name extends TaskName>(
  name: Name,
  ...given: Parameters<Tasks[Name]>
): Promise<ReturnType<Tasks[Name]>> {
  return new Promise((done, fail) => {
    worker ??= startWorker();
    const id = ++lastId;
    waiting.set(id, { done: done as Waiting['done'], fail });
    worker.postMessage({ id, name, given });
  });
}
