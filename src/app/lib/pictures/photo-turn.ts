const EXIF = 0x45786966;
const ORIENTATION = 0x0112;
const UPRIGHT = 1;

/** Where a JPEG photo says how the camera was held. Throws when the file ends too early. */
function turnPlace(bytes: Uint8Array): { view: DataView; at: number; little: boolean } | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const isAbout = (at: number) => (view.getUint16(at) & 0xfff0) === 0xffe0;
  for (let at = 2; isAbout(at); at += 2 + view.getUint16(at + 2)) {
    if (view.getUint32(at + 4) !== EXIF) continue;
    const start = at + 10;
    const little = view.getUint16(start) === 0x4949;
    const list = start + view.getUint32(start + 4, little);
    for (let i = 0; i < view.getUint16(list, little); i++) {
      const entry = list + 2 + 12 * i;
      if (view.getUint16(entry, little) === ORIENTATION) return { view, at: entry + 8, little };
    }
  }
  return undefined;
}

/**
 * How a JPEG photo is to be turned or mirrored: 1 is not at all, and above 4 width and height change places. Throws when
 * the file ends too early.
 */
export function photoTurn(bytes: Uint8Array): number {
  const place = turnPlace(bytes);
  return place ? place.view.getUint16(place.at, place.little) : UPRIGHT;
}

/** The same photo as it lies in the file, for all programs. */
export function unturned(bytes: Uint8Array): Uint8Array {
  const copy = bytes.slice();
  const place = turnPlace(copy);
  place?.view.setUint16(place.at, UPRIGHT, place.little);
  return copy;
}
