import { COLOR_INDEX } from '../../../core/formula/color.ts';
import { ByteReader } from '../../../lib/byte-reader.ts';
import { rgbHex } from '../../../lib/color.ts';
import { RECORD } from './record-types.ts';
import type { VisioRecord } from './records.ts';

/** Characters of texts and curves that much of a drawing shares, counted each time one of them is shown. */
const MAX_SHARED = 100_000_000;

/** What all sheets of a binary drawing share: colours, fonts, names, and the warnings met so far. */
export class DocumentTables {
  readonly v: number;
  /** Up to version 5. */
  readonly old: boolean;
  /** Texts are UTF-16. */
  readonly wide: boolean;
  colors: string[] = [...COLOR_INDEX];
  readonly fonts = new Map<number, string>();
  readonly names = new Map<number, string>();
  readonly warnings = new Set<string>();
  /** True while a master is read. */
  inMaster = false;
  /** Formulas made of the points in a shape data record, which many shapes may share. */
  readonly pointFormulas = new WeakMap<VisioRecord, string>();
  private sharedSize = 0;

  constructor(version: number) {
    this.v = version;
    this.old = version <= 5;
    this.wide = version === 11;
  }

  warn(text: string) {
    this.warnings.add(text);
  }

  /** A text that may stand in any number of places; without end, a small file would fill the memory. */
  shared(text: string): string {
    return this.hasRoom(text.length) ? text : '';
  }

  /** Whether so many characters may be shown once more. */
  hasRoom(size: number): boolean {
    this.sharedSize += size;
    return this.sharedSize <= MAX_SHARED;
  }

  /** The colour of a palette entry. */
  pal(index: number): string {
    return this.colors[index] ?? '#000000';
  }

  /** The colour whose four bytes stand at one offset, or the palette entry that the byte at another one names. */
  rgba(reader: ByteReader, indexAt: number, colorAt: number): { color: string; alpha: number } {
    const [r, g, b, alpha] = [0, 1, 2, 3].map(i => reader.u8(colorAt + i)) as [number, number, number, number];
    const index = reader.u8(indexAt);
    if (!r && !g && !b && !alpha && index > 0 && index < this.colors.length) return { color: this.pal(index), alpha };
    return { color: rgbHex(r, g, b), alpha };
  }

  /** Names by the id of what they name, from the name lists among the records. */
  nameIndex(records: readonly VisioRecord[]): Map<number, { name: string; nameU: string }> {
    const index = new Map<number, { name: string; nameU: string }>();
    const add = (id: number, universalId: number, target: number) => {
      const name = this.names.get(id);
      if (name === undefined) return;
      index.set(target, { name: this.shared(name), nameU: this.shared(this.names.get(universalId) ?? name) });
    };
    for (const { type, data } of records) {
      const reader = new ByteReader(data);
      const size = this.old ? 2 : 4;
      const number = (at: number) => (this.old ? reader.u16(at) : reader.u32(at));
      if (type === RECORD.NAMEIDX) {
        const entry = this.old ? 4 : 13;
        const count = number(0);
        for (let i = 0, at = size; i < count && reader.ok(at, entry); i++, at += entry) {
          if (this.old) add(number(at), number(at), number(at + 2));
          else add(number(at), number(at + 4), number(at + 8));
        }
      } else if (type === RECORD.NAMEIDX123) {
        for (let at = 0; reader.ok(at, 2 * size); at += 2 * size) add(number(at), number(at), number(at + size));
      }
    }
    return index;
  }
}
