/**
 * What a test decides in place of a person: each dialog takes the next answer that the test has sent. The test starts
 * the host as its child process and speaks to it over Node's own channel between the two.
 */
export interface Automation {
  /** The next answer, and whether there was one. */
  next(): { given: boolean; answer?: unknown };
  /** Tells the test what would have happened outside the program, such as an address that was opened. */
  report(what: string, detail: unknown): void;
}

export function automation(): Automation {
  const answers: unknown[] = [];
  const report = (what: string, detail: unknown) => void process.send?.({ what, detail });
  process.on('message', (message: { answers: unknown[] }) => {
    answers.push(...message.answers);
    report('answers', message.answers);
  });
  process.channel?.unref();
  return {
    next: () => (answers.length > 0 ? { given: true, answer: answers.shift() } : { given: false }),
    report,
  };
}
