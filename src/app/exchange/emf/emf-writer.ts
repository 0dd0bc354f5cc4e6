/** Builds an enhanced metafile record by record; coordinates are whole numbers of its reference device. */
export class EmfWriter {
  private readonly records: Uint8Array[] = [];
  private length = HEADER_SIZE;

  /** Adds a record of its type and 32-bit values, followed by further bytes. */
  add(type: number, values: readonly number[] = [], more: Uint8Array = new Uint8Array()): void {
    const size = 8 + 4 * values.length + Math.ceil(more.length / 4) * 4;
    const record = new Uint8Array(size);
    const view = new DataView(record.buffer);
    view.setUint32(0, type, true);
    view.setUint32(4, size, true);
    // Whole numbers only: a fraction would be cut off, and so move everything to one side.
    for (const [i, value] of values.entries()) view.setInt32(8 + 4 * i, Math.round(value), true);
    record.set(more, 8 + 4 * values.length);
    this.records.push(record);
    this.length += size;
  }

  /** The whole file, for a picture of the given size in inches. */
  file(w: number, h: number, unitsPerInch: number): Uint8Array {
    this.add(EOF, [0, 16, 20]);
    const file = new Uint8Array(this.length);
    const view = new DataView(file.buffer);
    const [across, down] = [w * unitsPerInch, h * unitsPerInch];
    const header = [
      [0, 1],
      [4, HEADER_SIZE],
      [16, across - 1],
      [20, down - 1],
      [32, w * 2540 - 1],
      [36, h * 2540 - 1],
      [40, 0x464d4520],
      [44, 0x10000],
      [48, this.length],
      [52, this.records.length + 1],
      [72, across],
      [76, down],
      [80, w * 25.4],
      [84, h * 25.4],
      [100, w * 25_400],
      [104, h * 25_400],
    ] as const;
    for (const [at, value] of header) view.setInt32(at, Math.round(value), true);
    view.setUint16(56, HANDLES, true);
    let at = HEADER_SIZE;
    for (const record of this.records) {
      file.set(record, at);
      at += record.length;
    }
    return file;
  }
}

const HEADER_SIZE = 108;
const EOF = 14;
/** The objects that a file has at a time, and one that stands for none. */
const HANDLES = 4;
