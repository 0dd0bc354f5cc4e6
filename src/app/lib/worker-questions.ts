/** What a worker answers, by the number of the question. */
type Answer = { id: number; given: unknown } | { id: number; error: unknown };

interface Waiting {
  done(given: unknown): void;
  fail(error: unknown): void;
}

/**
 * Gives what puts a question to a worker, which is started with the first one and works beside the window. All that wait
 * fail, with the given reason unless there is a better one, when it can't be started or runs out of memory.
 */
export function questionsTo<Question>(start: () => Worker, whyLost: string): (question: Question) => Promise<unknown> {
  let worker: Worker | undefined;
  let lastId = 0;
  const waiting = new Map<number, Waiting>();

  const started = (): Worker => {
    const next = start();
    next.onmessage = ({ data }: MessageEvent<Answer>) => {
      const { done, fail } = waiting.get(data.id)!;
      waiting.delete(data.id);
      if ('given' in data) done(data.given);
      else fail(data.error);
    };
    next.onerror = event => {
      worker = undefined;
      const all = [...waiting.values()];
      waiting.clear();
      for (const { fail } of all) fail(new Error(event.message || whyLost));
    };
    return next;
  };

  return question =>
    new Promise((done, fail) => {
      worker ??= started();
      const id = ++lastId;
      worker.postMessage({ id, question });
      waiting.set(id, { done, fail });
    });
}

/** In a worker: answers the questions one after the other. What `transfer` names is handed over and not copied. */
export function answerQuestions<Question, Given>(
  answer: (question: Question) => Given | Promise<Given>,
  transfer: (given: Given) => Transferable[] = () => [],
): void {
  let last: Promise<void> = Promise.resolve();
  addEventListener('message', ({ data: { id, question } }: MessageEvent<{ id: number; question: Question }>) => {
    last = last.then(async () => {
      try {
        const given = await answer(question);
        postMessage({ id, given } satisfies Answer, { transfer: transfer(given) });
      } catch (error) {
        postMessage({ id, error } satisfies Answer);
      }
    });
  });
}
