import { ByteReader } from '../../../lib/byte-reader.ts';
import { ansiStringAt } from '../../../lib/byte-text.ts';
import { dibToBmp } from '../../../lib/metafile/bitmap.ts';
import { isEmf } from '../../../lib/metafile/metafile.ts';
import { CompoundFile } from './compound-file.ts';
import type { VsdPicture } from './model.ts';

/** For the user, when an embedded object keeps no picture of itself. */
export const NO_OBJECT_PICTURE = 'Some embedded objects (OLE) have no saved picture and are shown as empty boxes.';

/** Metafile bytes as a picture of the right kind. */
export function metafilePicture(data: Uint8Array, enhanced = isEmf(data)): VsdPicture {
  return enhanced ? { type: 'EnhMetaFile', compression: 'EMF', data } : { type: 'MetaFile', compression: 'WMF', data };
}

/** The picture that an embedded object keeps of itself; null when it has none that can be shown. */
export function oleObjectPicture(bytes: Uint8Array): VsdPicture | null {
  let file: CompoundFile;
  try {
    file = new CompoundFile(bytes);
  } catch {
    return null;
  }
  const streams = file.entries.filter(
    ({ type, name }) => type === 2 && name[0] === '\u0002' && /^OlePres\d{3}$/.test(name.slice(1)),
  );
  streams.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0));
  // Streams don't overlap in sound files.
  let left = bytes.length;
  for (const stream of streams) {
    const data = file.read(stream);
    left -= data.length;
    if (left < 0) break;
    const picture = presentedPicture(new ByteReader(data));
    if (picture) return picture;
  }
  return null;
}

/** The picture of one presentation stream: a clipboard format, sizes, and the data. */
function presentedPicture(reader: ByteReader): VsdPicture | null {
  const marker = reader.u32(0);
  let at = 4;
  let format: number | string = 0;
  if (marker >= 0xfffffffe) {
    format = reader.u32(4);
    at = 8;
  } else if (marker >= 1 && marker <= 1023) {
    format = ansiStringAt(reader.d, 4).toUpperCase();
    at = 4 + marker;
  }
  const target = reader.u32(at);
  at += 4 + (target >= 4 ? target - 4 : 0) + 24;
  const size = reader.u32(at);
  at += 4;
  if (!size || !reader.ok(at, size)) return null;
  const data = reader.d.subarray(at, at + size);

  if (format === 3 || format === 14) return metafilePicture(data, isEmf(data) && data[0] === 1);
  if (format === 8 || format === 17) return { type: 'Bitmap', compression: 'BMP', data: dibToBmp(data) };
  if (format === 'PNG') return { type: 'Bitmap', compression: 'PNG', data };
  if (format === 'JPEG' || (typeof format === 'string' && format.includes('JFIF'))) {
    return { type: 'Bitmap', compression: 'JPEG', data };
  }
  return null;
}
