import type { MadeContent } from '../../../../host/bridge.ts';
import { fromBase64 } from '../../lib/base64.ts';

/** The bytes in a Base64 data address, each made when it is asked for; nothing when the address is of another kind. */
export function addressContent(address: string): MadeContent | undefined {
  const start = /^data:[\w/.+-]*;base64,/i.exec(address.slice(0, 100))?.[0].length;
  if (start === undefined || (address.length - start) % 4 !== 0) return undefined;
  const padding = /=*$/.exec(address.slice(-2))![0].length;
  return {
    length: ((address.length - start) / 4) * 3 - padding,
    subarray(from, to) {
      const first = Math.floor(from / 3);
      const bytes = fromBase64(address.slice(start + 4 * first, start + 4 * Math.ceil(to / 3)));
      return bytes.subarray(from - 3 * first, to - 3 * first);
    },
  };
}

/** One after the other. */
export function joinedContent(parts: readonly MadeContent[]): MadeContent {
  return {
    length: parts.reduce((length, part) => length + part.length, 0),
    subarray(from, to) {
      const bytes = new Uint8Array(to - from);
      let start = 0;
      for (const part of parts) {
        const [first, last] = [Math.max(from, start), Math.min(to, start + part.length)];
        if (first < last) bytes.set(part.subarray(first - start, last - start), first - from);
        start += part.length;
      }
      return bytes;
    },
  };
}
