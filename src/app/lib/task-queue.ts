/** Gives a function that runs tasks one after the other, each when the one before has ended, well or badly. */
export function taskQueue(): <T>(task: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return task => {
    const mine = last.then(task);
    last = mine.catch(() => {});
    return mine;
  };
}
