/*
 * Reads the title, author, creation time and similar texts from the two property set streams of a
 * compound file. Each stream is first decoded into a map from property number to text, from which
 * a table of names and numbers then picks the wanted ones. Values that are missing, blank or of
 * another type are simply absent from the result.
 */
import { ByteReader } from '../../../lib/byte-reader.ts';
import { utf16StringAt } from '../../../lib/byte-text.ts';
import { decodeCodePage } from '../../../lib/code-page.ts';
import type { CompoundFile } from './compound-file.ts';

/** What a file says of itself; empty values are left out. */
export interface SummaryInfo {
  title?: string;
  subject?: string;
  author?: string;
  keywords?: string;
  comments?: string;
  /** ISO 8601. */
  created?: string;
  category?: string;
  manager?: string;
  company?: string;
}

const SUMMARY: [keyof SummaryInfo, number][] = [
  ['title', 2],
  ['subject', 3],
  ['author', 4],
  ['keywords', 5],
  ['comments', 6],
  ['created', 12],
];
/**
 * Numbers have meaning only within their stream: 2 is the title in the other one and the category
 * here.
 */
const DOCUMENT_SUMMARY: [keyof SummaryInfo, number][] = [
  ['category', 2],
  ['manager', 14],
  ['company', 15],
];
const YEAR_2100 = 4_102_444_800_000;

/** The texts and times of a property set stream by property number; empty when it is none. */
function readPropertySet(bytes: Uint8Array): Map<number, string> {
  const values = new Map<number, string>();
  const reader = new ByteReader(bytes);
  const section = reader.u32(44);
  if (reader.n < 48 || reader.u16(0) !== 0xfffe || !reader.ok(section, 8)) return values;

  const places = new Map<number, number>();
  // The cap keeps a damaged count from causing a very long loop.
  const count = Math.min(reader.u32(section + 4), 512);
  for (let i = 0; i < count && reader.ok(section + 8 + 8 * i, 8); i++) {
    // Offsets count from the start of the section, not of the stream.
    places.set(reader.u32(section + 8 + 8 * i), section + reader.u32(section + 12 + 8 * i));
  }
  // The code page is a property itself, so it must be known before texts are decoded.
  const pageAt = places.get(1);
  const codePage = pageAt !== undefined && reader.u32(pageAt) === 2 ? reader.u16(pageAt + 4) : 1252;

  for (const [id, at] of places) {
    if (!reader.ok(at, 8)) continue;
    const value = readValue(reader, at, codePage);
    if (value !== null) values.set(id, value);
  }
  return values;
}

function readValue(reader: ByteReader, at: number, codePage: number): string | null {
  const type = reader.u16(at);
  const length = reader.u32(at + 4);
  if (type === 30) {
    const text = reader.d.subarray(at + 8, at + 8 + length);
    return codePage === 1200 ? utf16StringAt(text) : decodeCodePage(text, codePage).split('\0')[0]!;
  }
  // The length counts UTF-16 units here, so it is doubled to get bytes; for type 30 it is bytes
  // already.
  if (type === 31) return utf16StringAt(reader.d.subarray(at + 8, at + 8 + 2 * length));
  if (type === 64) {
    // The time counts 100-nanosecond steps from 1601, with its low half in `length`. It needs
    // BigInt as it exceeds what a number holds exactly. For 1970 it is 116444736000000000, which
    // gives 0 below and is refused.
    const intervals = (BigInt(reader.u32(at + 8)) << 32n) | BigInt(length);
    const time = Number(intervals / 10_000n) - 11_644_473_600_000;
    return time > 0 && time < YEAR_2100 ? new Date(time).toISOString() : null;
  }
  return null;
}

/** The properties that a file shows in its summary. */
export function readSummaryInfo(file: CompoundFile): SummaryInfo {
  const info: SummaryInfo = {};
  const take = (stream: string, names: [keyof SummaryInfo, number][]) => {
    const values = readPropertySet(file.stream(stream) ?? new Uint8Array(0));
    for (const [name, id] of names) {
      const value = values.get(id)?.trim();
      if (value) info[name] = value;
    }
  };
  take('\u0005SummaryInformation', SUMMARY);
  take('\u0005DocumentSummaryInformation', DOCUMENT_SUMMARY);
  return info;
}
