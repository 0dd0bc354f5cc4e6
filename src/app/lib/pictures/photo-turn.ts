const EXIF = 0x45786966;
const ORIENTATION = 0x0112;
const UPRIGHT = 1;

/**
 * How a JPEG photo is to be turned or mirrored, by what the camera says of how it was held: 1 is not at all, and above 4
 * width and height change places. Throws when the file ends too early.
 */
export function photoTurn(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const isAbout = (at: number) => (view.getUint16(at) & 0xfff0) === 0xffe0;
  for (let at = 2; isAbout(at); at += 2 + view.getUint16(at + 2)) {
    if (view.getUint32(at + 4) !== EXIF) continue;
    const start = at + 10;
    const little = view.getUint16(start) === 0x4949;
    const list = start + view.getUint32(start + 4, little);
    for (let i = 0; i < view.getUint16(list, little); i++) {
      const entry = list + 2 + 12 * i;
      if (view.getUint16(entry, little) === ORIENTATION) return view.getUint16(entry + 8, little);
    }
  }
  return UPRIGHT;
}
