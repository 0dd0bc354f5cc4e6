import { type HunspellFactory, loadModule } from 'hunspell-asm';
import type { Answer, Question, Tasks } from './aside.ts';
import { type Checker, createChecker, plainWord } from './checker.ts';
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
    const next = createChecker(factory!, dictionary, ignored);
    checker?.dispose();
    checker = next;
  },
  check: (texts, options) => texts.map(text => scanWords(text, options, loaded())),
  suggest: (word, most) => loaded().suggest(word, most),
  add: word => loaded().add(word),
  ignore(word) {
    ignored.add(plainWord(word));
    checker?.forget();
  },
};

/** One after the other, in the order asked. */
let last: Promise<void> = Promise.resolve();

addEventListener('message', ({ data: { id, name, given } }: MessageEvent<Question>) => {
  last = last.then(async () => {
    try {
      factory ??= await loadModule();
      const result = (tasks[name] as (...given: unknown[]) => unknown)(...given);
      postMessage({ id, given: result } satisfies Answer);
    } catch (error) {
      postMessage({ id, error: (error as Error).message } satisfies Answer);
    }
  });
});
