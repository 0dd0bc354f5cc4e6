import { pngChunk } from '../../lib/pictures/png.ts';

/** Where the first chunk of a PNG file ends: its signature, and the header that comes first. */
const AFTER_HEADER = 33;

/** A PNG or JPEG file that says how many of its pixels make an inch, so that it is shown in its size everywhere. */
export function withResolution(file: Uint8Array<ArrayBuffer>, pixelsPerInch: number): Uint8Array<ArrayBuffer> {
  return file[0] === 0x89 ? pngWithResolution(file, pixelsPerInch) : jpegWithResolution(file, pixelsPerInch);
}

function pngWithResolution(file: Uint8Array<ArrayBuffer>, pixelsPerInch: number): Uint8Array<ArrayBuffer> {
  const data = new Uint8Array(9);
  const view = new DataView(data.buffer);
  const perMetre = Math.round(pixelsPerInch / 0.0254);
  view.setUint32(0, perMetre);
  view.setUint32(4, perMetre);
  data[8] = 1;
  const chunk = pngChunk('pHYs', data);
  const whole = new Uint8Array(file.length + chunk.length);
  whole.set(file.subarray(0, AFTER_HEADER));
  whole.set(chunk, AFTER_HEADER);
  whole.set(file.subarray(AFTER_HEADER), AFTER_HEADER + chunk.length);
  return whole;
}

/** The first segment of a JPEG file has a place for it; a file that begins otherwise stays as it is. */
function jpegWithResolution(file: Uint8Array<ArrayBuffer>, pixelsPerInch: number): Uint8Array<ArrayBuffer> {
  const view = new DataView(file.buffer, file.byteOffset);
  if (view.getUint32(0) !== 0xffd8ffe0 || view.getUint32(6) !== 0x4a464946) return file;
  const changed = file.slice();
  const density = new DataView(changed.buffer);
  changed[13] = 1;
  density.setUint16(14, Math.round(pixelsPerInch));
  density.setUint16(16, Math.round(pixelsPerInch));
  return changed;
}
