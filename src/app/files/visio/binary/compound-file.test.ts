/*
 * Builds compound files in memory and reads them back, first as plain streams by name, then as the
 * property sets that readSummaryInfo takes from two of them. Damage is done by hand, to the header
 * bytes or to the links of an opened file.
 */
import { describe, expect, it } from 'vitest';
import { CompoundFile } from './compound-file.ts';
import { readSummaryInfo } from './property-set.ts';
import { compoundFile } from './testing/compound.ts';
import { body, join, wide } from './testing/drawing-file.ts';

/**
 * Values wrap at 256: 0, 7, 14 and so on to 252, then 3.
 */
const filled = (length: number) => Uint8Array.from({ length }, (_, i) => i * 7);

describe.each([512, 4096] as const)('a compound file with sectors of %i bytes', sectorSize => {
  it('hands out streams of every size by name', () => {
    // The sizes lie on both sides of 4096, the cutoff that CompoundFile falls back on: below it a
    // stream is read from the mini stream, from it on out of ordinary sectors.
    const sizes = { Small: 100, Almost: 4095, Just: 4096, Large: 70_000 };
    const streams = Object.fromEntries(Object.entries(sizes).map(([name, size]) => [name, filled(size)]));
    const file = new CompoundFile(compoundFile(streams, sectorSize));
    for (const [name, bytes] of Object.entries(streams)) {
      expect(Buffer.from(bytes).equals(file.stream(name.toLowerCase())!), name).toBe(true);
    }
    expect(file.stream('Other')).toBeNull();
    expect(file.childrenOf(0).map(({ name }) => name)).toEqual(Object.keys(sizes));
  });
});

it('refuses what is no compound file', () => {
  const file = compoundFile({ A: filled(9) });
  expect(() => new CompoundFile(file.subarray(0, 511))).toThrow('This is not an OLE compound file.');
  // This is the exponent of the sector size: 2 ** 10 is 1024, neither 512 nor 4096.
  file[30] = 10;
  expect(() => new CompoundFile(file)).toThrow('Unsupported compound file sector size.');
});

it('ends a chain that comes round again', () => {
  const bytes = compoundFile({ A: filled(5000) });
  const file = new CompoundFile(bytes);
  const entry = file.entries[1]!;
  // The second sector now leads back to the first, so reading ends after two sectors of 512 bytes,
  // short of the 5000 in the entry.
  file.fat[entry.start + 1] = entry.start;
  expect(file.read(entry)).toEqual(filled(5000).subarray(0, 1024));
});

it('reads the properties of a document in their code pages', () => {
  /** A property set of values given as type, number and bytes. */
  const set = (...values: [id: number, type: number, data: Uint8Array][]) => {
    // Offsets count from the start of the section: 8 bytes for its size and count, then 8 for each
    // pair of id and offset. With five values the first stands at 48. After the loop this is the
    // size of the section.
    let at = 8 + 8 * values.length;
    const places: number[] = [];
    for (const [id, , data] of values) {
      places.push(id, at);
      at += 4 + data.length;
    }
    const section = new Uint8Array(new Uint32Array([at, values.length, ...places]).buffer);
    const bodies = values.map(([, type, data]) => join(body(4, [0, 'u32', type]), data));
    return join(body(48, [0, 'u16', 0xfffe], [44, 'u32', 48]), section, ...bodies);
  };
  const bytes = (...list: number[]) => join(body(4, [0, 'u32', list.length]), list);
  const time = (year: number) => {
    // Milliseconds since 1970 become steps of 100 nanoseconds since 1601. BigInt keeps them exact,
    // as they exceed what a number can hold.
    const intervals = (BigInt(Date.UTC(year, 0, 2, 3, 4, 5, 678)) + 11_644_473_600_000n) * 10_000n;
    return new Uint8Array(new BigUint64Array([intervals]).buffer);
  };
  // Byte 0x92 is a curly apostrophe only in code page 1252, while type 31 is UTF-16 whatever the
  // code page. The value of a single space must give no field.
  const summary = set(
    [1, 2, body(2, [0, 'u16', 1252])],
    [2, 30, bytes(0x46, 0x69, 0x74, 0x92, 0x73, 0)],
    [4, 31, join(body(4, [0, 'u32', 4]), wide('Zoë\0'))],
    [5, 30, bytes(0x20, 0)],
    [12, 64, time(2004)],
  );
  const file = (first: Uint8Array, second: Uint8Array) =>
    new CompoundFile(compoundFile({ '\u0005SummaryInformation': first, '\u0005DocumentSummaryInformation': second }));
  // The text ends at its zero, so the x behind it must not show up in the company.
  const utf8 = set([1, 2, body(2, [0, 'u16', 65001])], [15, 30, bytes(...new TextEncoder().encode('Café\0x'))]);
  expect(readSummaryInfo(file(summary, utf8))).toEqual({
    title: 'Fit’s',
    author: 'Zoë',
    created: '2004-01-02T03:04:05.678Z',
    company: 'Café',
  });
  const russian = set([1, 2, body(2, [0, 'u16', 1251])], [2, 30, bytes(0xcf, 0xeb, 0xe0, 0xed, 0)]);
  expect(readSummaryInfo(file(russian, filled(60)))).toEqual({ title: 'План' });
  // A date in 2150 is left out, not reported.
  expect(readSummaryInfo(file(set([12, 64, time(2150)]), filled(60)))).toEqual({});
});
