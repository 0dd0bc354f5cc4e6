/** Little-endian values of a byte array. What does not fit reads as 0 (64-bit floats as NaN), never as an error. */
export class ByteReader {
  readonly d: Uint8Array;
  readonly n: number;
  private readonly view: DataView;

  constructor(bytes: Uint8Array) {
    this.d = bytes;
    this.n = bytes.length;
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  ok(offset: number, size: number): boolean {
    return offset >= 0 && offset + size <= this.n;
  }

  u8(offset: number): number {
    return this.ok(offset, 1) ? this.view.getUint8(offset) : 0;
  }

  u16(offset: number): number {
    return this.ok(offset, 2) ? this.view.getUint16(offset, true) : 0;
  }

  i16(offset: number): number {
    return this.ok(offset, 2) ? this.view.getInt16(offset, true) : 0;
  }

  u32(offset: number): number {
    return this.ok(offset, 4) ? this.view.getUint32(offset, true) : 0;
  }

  i32(offset: number): number {
    return this.ok(offset, 4) ? this.view.getInt32(offset, true) : 0;
  }

  f32(offset: number): number {
    return this.ok(offset, 4) ? this.view.getFloat32(offset, true) : 0;
  }

  f64(offset: number): number {
    return this.ok(offset, 8) ? this.view.getFloat64(offset, true) : Number.NaN;
  }

  /** The number of a stored cell: a unit byte, then a 64-bit float, or a whole number in the first half of its place. */
  cell(offset: number): number {
    const isWhole = this.ok(offset, 9) && this.u32(offset + 5) === 0 && this.u32(offset + 1) !== 0;
    return isWhole ? this.i32(offset + 1) : this.f64(offset + 1);
  }
}
