/** A task gets what lets the next one begin before it has ended itself. */
type Task<T> = (goOn: () => void) => Promise<T>;

/** Gives a function that runs tasks one after the other, each when the one before has ended, well or badly. */
export function taskQueue(): <T>(task: Task<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return task => {
    let goOn = () => {};
    const free = new Promise<void>(done => {
      goOn = done;
    });
    const mine = last.then(() => task(goOn));
    last = Promise.race([free, mine.catch(() => {})]);
    return mine;
  };
}
