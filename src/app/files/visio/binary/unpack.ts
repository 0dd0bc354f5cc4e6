/**
 * Works in groups: a flag byte covers up to eight items, lowest bit first, a set bit standing for
 * one plain byte and a clear one for a two-byte copy.
 */
const RING = 4096;

/** Unpacks a sub-stream: bytes as they are, and copies from the last 4,096 bytes written. */
export function unpackVisio(packed: Uint8Array): Uint8Array {
  const ring = new Uint8Array(RING);
  let out = new Uint8Array(4 * packed.length + 64);
  let size = 0;
  let place = 0;
  let at = 0;
  const write = (byte: number) => {
    if (size === out.length) {
      const larger = new Uint8Array(2 * size);
      larger.set(out);
      out = larger;
    }
    out[size++] = byte;
    ring[place] = byte;
    place = (place + 1) % RING;
  };

  while (at < packed.length) {
    const flags = packed[at++]!;
    for (let bit = 0; bit < 8 && at < packed.length; bit++) {
      if (flags & (1 << bit)) {
        write(packed[at++]!);
        continue;
      }
      if (at + 2 > packed.length) return out.subarray(0, size);
      const low = packed[at++]!;
      const high = packed[at++]!;
      const stored = low + (high >> 4) * 256;
      // Stored places lie 18 behind the ring: 4078 gives 4096, which wraps to 0, and 4079 gives 1.
      const from = stored > 4078 ? stored - 4078 : stored + 18;
      // One byte at a time, because a copy may run into bytes that it has just written.
      for (let k = 0; k < (high & 15) + 3; k++) write(ring[(from + k) % RING]!);
    }
  }
  return out.subarray(0, size);
}
