import type { Rect } from '../../core/types/index.ts';
import type { Pixels } from '../../lib/pictures/png.ts';
import { blendedParts } from '../pictures/encode-raster.ts';
import type { EmfWriter } from './emf-writer.ts';

/** How a bitmap is blended with what is there: each of its pixels has its own opacity. */
const BY_PIXEL = 0x01ff0000;
/** The matrix that changes nothing, in the bits of its six numbers. */
const UNTURNED = [0x3f800000, 0, 0, 0x3f800000, 0, 0];

/** Lays a bitmap over a place, in whole units, so that what is there shines through as far as its pixels say. */
export function blend(emf: EmfWriter, { x, y, w, h }: Rect, pixels: Pixels): void {
  const { header, bits } = blendedParts(pixels);
  const bitmap = new Uint8Array(header.length + bits.length);
  bitmap.set(header);
  bitmap.set(bits, header.length);
  const parts = [HEAD, header.length, HEAD + header.length, bits.length, pixels.w, pixels.h];
  emf.add(114, [x, y, x + w - 1, y + h - 1, x, y, w, h, BY_PIXEL, 0, 0, ...UNTURNED, 0, 0, ...parts], bitmap);
}

/** Bytes of the record in front of the bitmap. */
const HEAD = 108;
