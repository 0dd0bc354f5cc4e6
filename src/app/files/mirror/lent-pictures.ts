import { newId } from '../../lib/ids.ts';

/** Letters above which a picture goes from window to window by itself: no message could hold all of them. */
const LARGE = 1 << 20;

/** Milliseconds after which a window that says nothing has gone. */
const PATIENCE = 30_000;

/** What stands in place of a large picture: its number. */
interface Lent {
  lent: number;
}

type Records = Record<string, unknown>;

const isLarge = (record: unknown) => {
  const { data = '', source = '' } = record as { data?: string; source?: string };
  return data.length + source.length > LARGE;
};

const isLent = (record: unknown): record is Lent => (record as Partial<Lent>).lent !== undefined;

/** The records with numbers in place of large pictures, which join `pictures`. */
export function withoutLarge(records: Readonly<Records>, pictures: unknown[]): Records {
  const light = (record: unknown) => (isLarge(record) ? { lent: pictures.push(record) - 1 } : record);
  return Object.fromEntries(Object.entries(records).map(([id, record]) => [id, light(record)]));
}

const lending = new Set<Promise<void>>();

/** Settles when no other window waits for pictures of this one. */
export const allLent = (): Promise<unknown> => Promise.all(lending);

/** Has the pictures ready for another window, which gets them by the name that this gives. */
export function lend(pictures: readonly unknown[]): string {
  const name = newId('lent');
  const channel = new BroadcastChannel(name);
  let late: ReturnType<typeof setTimeout>;
  const ended = new Promise<void>(end => {
    const wait = () => {
      clearTimeout(late);
      late = setTimeout(end, PATIENCE);
    };
    channel.onmessage = ({ data: wanted }: MessageEvent<number | 'all there'>) => {
      if (wanted === 'all there') return end();
      wait();
      channel.postMessage(pictures[wanted]);
    };
    wait();
  });
  lending.add(ended);
  ended.then(() => {
    clearTimeout(late);
    channel.close();
    lending.delete(ended);
  });
  return name;
}

/** Puts the pictures back into the records; rejects when the window that has them is gone. */
export async function borrow(name: string, ...all: Records[]): Promise<void> {
  const channel = new BroadcastChannel(name);
  const ask = (number: number) =>
    new Promise((done, fail) => {
      const late = setTimeout(() => fail(new Error('The window with its pictures has closed.')), PATIENCE);
      channel.onmessage = ({ data }) => {
        clearTimeout(late);
        done(data);
      };
      channel.postMessage(number);
    });
  try {
    for (const records of all)
      for (const [id, record] of Object.entries(records)) if (isLent(record)) records[id] = await ask(record.lent);
  } finally {
    channel.postMessage('all there');
    channel.close();
  }
}
