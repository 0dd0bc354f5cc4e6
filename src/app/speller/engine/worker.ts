/*
 * Answers the spelling tasks sent to this worker, one handler for each task name. The Hunspell
 * module is loaded with the first task. `load` then sets the checker that the other tasks share,
 * and checking a text before that throws.
 */
import { type HunspellFactory, loadModule } from 'hunspell-asm';
import { answerQuestions } from '../../lib/worker-questions.ts';
import type { Task, Tasks } from './aside.ts';
import { type Checker, createChecker, plainWord, twice } from './checker.ts';
import { scanWords } from './scan-words.ts';

let factory: HunspellFactory | undefined;
let checker: Checker | undefined;
const ignored = new Set<string>();

const loaded = (): Checker => {
  if (!checker) throw new Error('No dictionary is loaded.');
  return checker;
};

const tasks: Tasks = {
  load(dictionary) {
    // The new checker is made first: if that throws, the one before stays in use, undisposed.
    const next = createChecker(factory!, dictionary, ignored);
    checker?.dispose();
    checker = next;
  },
  check: (texts, options) => texts.map(text => scanWords(text, options, loaded())),
  suggest: (word, most) => loaded().suggest(word, most),
  add: word => loaded().add(word),
  ignore(word, repeat) {
    ignored.add(repeat ? twice(word) : plainWord(word));
    checker?.forget();
  },
};

answerQuestions(async ({ name, given }: Task) => {
  factory ??= await loadModule();
  return (tasks[name] as (...given: unknown[]) => unknown)(...given);
});
