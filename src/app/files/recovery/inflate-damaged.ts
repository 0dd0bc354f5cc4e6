/** A prefix code: how many codes there are of each length, and the symbols in their order. */
interface Code {
  counts: Uint16Array;
  symbols: Uint16Array;
}

const LONGEST_CODE = 15;

const LENGTHS = [3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 15, 17, 19, 23, 27, 31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163];
LENGTHS.push(195, 227, 258);
const LENGTH_BITS = [0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 0];
const DISTANCES = [1, 2, 3, 4, ...Array.from({ length: 26 }, (_, i) => (2 + (i % 2)) * 2 ** ((i >> 1) + 1) + 1)];
const DISTANCE_BITS = [0, 0, 0, 0, ...Array.from({ length: 26 }, (_, i) => (i >> 1) + 1)];
/** The order in which the lengths of the codes for code lengths stand. */
const ORDER = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];

/** A code from the length of each symbol; nothing when there can be none. */
function codeOf(lengths: readonly number[]): Code | undefined {
  const counts = new Uint16Array(LONGEST_CODE + 1);
  for (const length of lengths) counts[length]!++;
  let left = 1;
  for (let length = 1; length <= LONGEST_CODE; length++) {
    left = 2 * left - counts[length]!;
    if (left < 0) return undefined;
  }
  const order = lengths.flatMap((length, symbol) => (length ? [{ length, symbol }] : []));
  order.sort((a, b) => a.length - b.length || a.symbol - b.symbol);
  return { counts, symbols: Uint16Array.from(order, ({ symbol }) => symbol) };
}

const repeat = (count: number, length: number) => Array<number>(count).fill(length);
const FIXED = [repeat(144, 8), repeat(112, 9), repeat(24, 7), repeat(8, 8)].flat();

/** Bytes that are unpacked between two notes of how far the packed data was read. */
export const NOTED = 64;

/** The end of the data. */
class Ended extends Error {}

/**
 * Unpacks data that was packed with DEFLATE and has been damaged since. After a wrong bit most of what follows can be read
 * again: what makes no sense is passed over, and a block whose successor makes none is taken to go on. `notes` get the bit
 * that was read for every 64th byte.
 */
export function inflateDamaged(bytes: Uint8Array, limit: number, notes: number[] = []): Uint8Array {
  let out = new Uint8Array(Math.min(limit, 8 * bytes.length + 1024));
  let size = 0;
  let at = 0;

  const bits = (count: number): number => {
    let value = 0;
    for (let i = 0; i < count; i++, at++) {
      if (at >> 3 >= bytes.length) throw new Ended();
      value |= ((bytes[at >> 3]! >> (at & 7)) & 1) << i;
    }
    return value;
  };
  const put = (byte: number) => {
    if (size === limit) throw new Ended();
    if (size === out.length) {
      const more = new Uint8Array(Math.min(limit, 2 * size));
      more.set(out);
      out = more;
    }
    if (size % NOTED === 0) notes.push(at);
    out[size++] = byte;
  };
  const decode = ({ counts, symbols }: Code): number | undefined => {
    let code = 0;
    let first = 0;
    let index = 0;
    for (let length = 1; length <= LONGEST_CODE; length++) {
      code |= bits(1);
      const count = counts[length]!;
      if (code - count < first) return symbols[index + code - first];
      index += count;
      first = (first + count) << 1;
      code <<= 1;
    }
    return undefined;
  };

  /** The codes of the block that begins here; nothing when none does. */
  const codes = (): [Code, Code] | undefined => {
    const kind = bits(2);
    if (kind === 1) return [codeOf(FIXED)!, codeOf(repeat(30, 5))!];
    if (kind !== 2) return undefined;
    const [symbols, distances, given] = [bits(5) + 257, bits(5) + 1, bits(4) + 4];
    const short = repeat(19, 0);
    for (const place of ORDER.slice(0, given)) short[place] = bits(3);
    const code = codeOf(short);
    const lengths: number[] = [];
    while (code && lengths.length < symbols + distances) {
      const symbol = decode(code);
      if (symbol === undefined) return undefined;
      if (symbol < 16) lengths.push(symbol);
      else if (symbol === 16) lengths.push(...repeat(3 + bits(2), lengths.at(-1) ?? 0));
      else lengths.push(...repeat(symbol === 17 ? 3 + bits(3) : 11 + bits(7), 0));
    }
    const both = [codeOf(lengths.slice(0, symbols)), codeOf(lengths.slice(symbols, symbols + distances))];
    return lengths[256] && both[0] && both[1] ? [both[0], both[1]] : undefined;
  };

  /** Bytes that stand in the data as they are; gives whether there are some. */
  const stored = (): boolean => {
    if (bits(2) !== 0) return false;
    at = (at + 7) & ~7;
    const length = bits(16);
    if ((length ^ bits(16)) !== 0xffff) return false;
    for (let i = 0; i < length; i++) put(bits(8));
    return true;
  };

  const block = ([symbols, distances]: [Code, Code]) => {
    for (let symbol = decode(symbols); symbol !== 256; symbol = decode(symbols)) {
      if (symbol === undefined || symbol > 285) continue;
      if (symbol < 256) {
        put(symbol);
        continue;
      }
      const length = LENGTHS[symbol - 257]! + bits(LENGTH_BITS[symbol - 257]!);
      const far = decode(distances);
      if (far === undefined || far > 29) continue;
      const distance = DISTANCES[far]! + bits(DISTANCE_BITS[far]!);
      for (let i = 0; i < length; i++) put(out[size - distance] ?? 0);
    }
  };

  try {
    let open: [Code, Code] | undefined;
    for (;;) {
      const start = at;
      // Whether the last block is over says the end of the data.
      bits(1);
      const kindAt = at;
      if (stored()) continue;
      at = kindAt;
      const next = codes();
      if (next) open = next;
      else if (open) at = start;
      else return out.subarray(0, size);
      block(open!);
    }
  } catch (error) {
    if (!(error instanceof Ended)) throw error;
    return out.subarray(0, size);
  }
}
