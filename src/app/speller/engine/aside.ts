import { questionsTo } from '../../lib/worker-questions.ts';
import type { Dictionary } from './checker.ts';
import type { Hit, ScanOptions } from './scan-words.ts';

/** What the checker does beside the window, each with what it takes and gives. */
export interface Tasks {
  /** Takes the place of the dictionary before, unless it fails. */
  load(dictionary: Dictionary): void;
  check(texts: readonly string[], options: ScanOptions): Hit[][];
  suggest(word: string, most: number): string[];
  add(word: string): void;
  /** Counts a word as right, or only that it is `repeat`ed. */
  ignore(word: string, repeat?: boolean): void;
}

export type TaskName = keyof Tasks;

export interface Task<Name extends TaskName = TaskName> {
  name: Name;
  given: Parameters<Tasks[Name]>;
}

const ask = questionsTo<Task>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  'The spelling checker could not be started.',
);

/** Has something done by the checker, while the window goes on working. */
export const aside = <Name extends TaskName>(name: Name, ...given: Parameters<Tasks[Name]>) =>
  ask({ name, given }) as Promise<ReturnType<Tasks[Name]>>;
