import { newId } from '../../lib/ids.ts';
import type { Change } from './change.ts';
import { withLargeParts } from './sent-once.ts';

/** Letters above which a picture goes from window to window by itself: no message could hold all of them. */
const LARGE = 1 << 16;

/** Milliseconds after which a window that says nothing has gone. */
const PATIENCE = 30_000;

/** What stands in place of a large picture: its number. */
interface Lent {
  lent: number;
}

/** A picture with its number. */
type Answer = [number: number, picture: unknown];

type Records = Record<string, unknown>;

const isLarge = (record: unknown) => {
  const { data = '', source = '' } = (record ?? {}) as { data?: string; source?: string };
  return data.length + source.length > LARGE;
};

const isLent = (record: unknown): record is Lent => (record as Partial<Lent> | null)?.lent !== undefined;

/** A record, or in place of a large picture its number; that joins `pictures`. */
const light = (record: unknown, pictures: unknown[]) =>
  isLarge(record) ? { lent: pictures.push(record) - 1 } : record;

/** The records with numbers in place of large pictures, which join `pictures`. */
export const withoutLarge = (records: Readonly<Records>, pictures: unknown[]): Records =>
  Object.fromEntries(Object.entries(records).map(([id, record]) => [id, light(record, pictures)]));

/** The same for the pictures that a change brings. */
export const changeWithoutLarge = (change: Change, pictures: unknown[]): Change =>
  withLargeParts(change, (_, part) => light(part, pictures));

const lending = new Set<Promise<void>>();

/** Settles when no other window waits for pictures of this one. */
export const allLent = (): Promise<unknown> => Promise.all(lending);

export interface Loan {
  /** By this other windows get the pictures. */
  name: string;
  /** Nobody is going to ask for them any more. */
  end(): void;
}

/** Has the pictures ready for so many other windows, and for one that is just being opened. */
export function lend(pictures: readonly unknown[], windows = 1): Loan {
  const name = newId('lent');
  const channel = new BroadcastChannel(name);
  let late: ReturnType<typeof setTimeout>;
  let left = windows;
  let end = () => {};
  const ended = new Promise<void>(done => {
    end = done;
  });
  const wait = () => {
    clearTimeout(late);
    late = setTimeout(end, PATIENCE);
  };
  channel.onmessage = ({ data: wanted }: MessageEvent<number | 'all there' | Answer>) => {
    if (Array.isArray(wanted)) return;
    lending.add(ended);
    wait();
    if (wanted !== 'all there') channel.postMessage([wanted, pictures[wanted]] satisfies Answer);
    else if (--left <= 0) end();
  };
  wait();
  if (windows > 0) lending.add(ended);
  ended.then(() => {
    clearTimeout(late);
    channel.close();
    lending.delete(ended);
  });
  return { name, end };
}

/** Puts the pictures back into the records; rejects when the window that has them is gone. */
export async function borrow(name: string, ...all: Records[]): Promise<void> {
  const channel = new BroadcastChannel(name);
  const ask = (number: number) =>
    new Promise((done, fail) => {
      const late = setTimeout(() => fail(new Error('The window with its pictures has closed.')), PATIENCE);
      channel.onmessage = ({ data }: MessageEvent<unknown>) => {
        // Other windows may be asking, too.
        if (!Array.isArray(data) || data[0] !== number) return;
        clearTimeout(late);
        done(data[1]);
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

/** Puts them back into a change. */
export async function borrowForChange(name: string, change: Change): Promise<Change> {
  const parts: Records = {};
  withLargeParts(change, (place, part) => {
    parts[place] = part;
  });
  await borrow(name, parts);
  return withLargeParts(change, place => parts[place]);
}
