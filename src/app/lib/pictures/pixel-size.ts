import { photoTurn } from './photo-turn.ts';
import { pictureType } from './picture-type.ts';

export interface PixelSize {
  w: number;
  h: number;
}

/** The size at which a PNG, GIF or JPEG picture is shown, by its first bytes; nothing for any other. */
export function pixelSize(bytes: Uint8Array): PixelSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  try {
    switch (pictureType(bytes)) {
      case 'image/png':
        return { w: view.getUint32(16), h: view.getUint32(20) };
      case 'image/gif':
        return { w: view.getUint16(6, true), h: view.getUint16(8, true) };
      case 'image/jpeg':
        return jpegSize(view, photoTurn(bytes) > 4);
      default:
        return undefined;
    }
  } catch {
    // The file ends too early.
    return undefined;
  }
}

/** Segments between C0 and CF that don't begin a picture. */
const NO_FRAMES = [0xc4, 0xc8, 0xcc];

function jpegSize(view: DataView, isOnSide: boolean): PixelSize | undefined {
  for (let at = 2; view.getUint8(at) === 0xff; at += 2 + view.getUint16(at + 2)) {
    const kind = view.getUint8(at + 1);
    if (kind < 0xc0 || kind > 0xcf || NO_FRAMES.includes(kind)) continue;
    const [h, w] = [view.getUint16(at + 5), view.getUint16(at + 7)];
    return isOnSide ? { w: h, h: w } : { w, h };
  }
  return undefined;
}
