import type { ServedFile } from './files.ts';

/** Bytes that cross to a page or from one at a time. */
export const PIECE = 4 << 20;

const FOLDER = '/.parked/';

interface Parked {
  content: Buffer;
  /** The window that is to fetch it. */
  owner: number;
  /** How many pieces have not been fetched. */
  left: number;
  /** Bytes of each piece but the last. */
  piece: number;
}

/** What is too large for a message to a page, which fetches it in pieces instead. */
export interface Parking {
  /** Keeps something for a window to fetch once. Gives its address, the number of its pieces and its size, with blanks. */
  park(owner: number, content: Buffer): string;
  /** The piece at an address below that one, or nothing. */
  take(address: string): ServedFile | undefined;
  /** Forgets what the window has not fetched. */
  clear(owner: number): void;
}

export function parking(): Parking {
  const parked = new Map<string, Parked>();
  let last = 0;
  return {
    park(owner, content) {
      const address = `${FOLDER}${++last}`;
      const left = Math.max(1, Math.ceil(content.length / PIECE));
      parked.set(address, { content, owner, left, piece: Math.ceil(content.length / left) });
      return `${address} ${left} ${content.length}`;
    },
    take(address) {
      const [, place = '', number] = /^(.*)\/(\d+)$/.exec(address) ?? [];
      const found = parked.get(place);
      if (!found) return undefined;
      const { content, piece } = found;
      if (--found.left === 0) parked.delete(place);
      const start = Number(number) * piece;
      return { type: 'application/octet-stream', body: content.subarray(start, start + piece).toString('base64') };
    },
    clear(owner) {
      for (const [address, one] of parked) if (one.owner === owner) parked.delete(address);
    },
  };
}
