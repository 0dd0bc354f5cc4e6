/** Long work that stops after each of its small pieces, so that a window can draw and answer meanwhile. */
export type Pieces<T> = Generator<unknown, T, undefined>;

/** Milliseconds that work may hold up a window at a time. */
const TURN = 16;

/** Does the work without stopping. */
export function atOnce<T>(work: Pieces<T>): T {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

/** Does the work in turns with everything else that the window does. */
export async function inTurns<T>(work: Pieces<T>): Promise<T> {
  const turn = turns();
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
    const others = turn();
    if (others) await others;
  }
}

/** Gives what tells long work, asked after each piece, to wait while others have their turn. */
export function turns(): () => Promise<void> | undefined {
  let end = performance.now() + TURN;
  return () => {
    if (performance.now() < end) return undefined;
    return othersTurn().then(() => {
      end = performance.now() + TURN;
    });
  };
}

/** Unlike a timer, a message comes at once, in hidden windows too. */
function othersTurn(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
