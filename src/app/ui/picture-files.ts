import { bridge } from '../lib/bridge.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { base, extOf } from '../lib/file-name.ts';
import { isEmf, metafileToSvg } from '../lib/metafile/metafile.ts';
import { tiffToPng } from '../lib/pictures/tiff.ts';

/** Extensions of the pictures that the web engine shows as they are. */
export const IMAGE_EXTS: readonly string[] = ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'svg', 'webp', 'ico'];

const MIMES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  ico: 'image/x-icon',
};

/** The type of a picture file by its extension. */
export const mimeOf = (name: string): string => MIMES[extOf(name)] ?? 'image/png';

export interface PictureFile {
  name: string;
  mime: string;
  /** A data address. */
  data: string;
}

const startsWith = (bytes: Uint8Array, ...wanted: number[]) => wanted.every((byte, at) => bytes[at] === byte);

const isMetafile = (bytes: Uint8Array) =>
  isEmf(bytes) || startsWith(bytes, 0xd7, 0xcd, 0xc6, 0x9a) || startsWith(bytes, 1, 0, 9, 0);

const isTiff = (bytes: Uint8Array) => startsWith(bytes, 0x49, 0x49, 42, 0) || startsWith(bytes, 0x4d, 0x4d, 0, 42);

/** How files of pictures begin: the type, where the text stands, and the text. */
const BEGINNINGS: readonly [mime: string, at: number, text: string][] = [
  ['image/png', 0, '\x89PNG'],
  ['image/jpeg', 0, '\xff\xd8\xff'],
  ['image/gif', 0, 'GIF8'],
  ['image/bmp', 0, 'BM'],
  ['image/webp', 8, 'WEBP'],
  ['image/x-icon', 0, '\0\0\x01\0'],
  ['image/avif', 4, 'ftypavif'],
];

/** The type of a file whose name tells none that is known. */
function typeOf(bytes: Uint8Array): string | undefined {
  const beginning = String.fromCharCode(...bytes.subarray(0, 1024));
  const found = BEGINNINGS.find(([, at, text]) => beginning.startsWith(text, at));
  return found?.[0] ?? (/<svg[\s>]/.test(beginning) ? 'image/svg+xml' : undefined);
}

/**
 * A picture file as the document keeps it. What the web engine can't show (EMF, WMF and TIFF, whatever the file is
 * called) is converted; throws when that fails, and for a file that is no picture.
 */
export function pictureFile(name: string, bytes: Uint8Array): PictureFile {
  if (isMetafile(bytes)) {
    const svg = metafileToSvg(bytes);
    if (!svg) throw new Error(`The picture "${name}" can't be read.`);
    return { name, mime: 'image/svg+xml', data: bytesToDataUrl(new TextEncoder().encode(svg), 'image/svg+xml') };
  }
  if (isTiff(bytes)) {
    const png = tiffToPng(bytes);
    if (!png) throw new Error(`The picture "${name}" can't be read.`);
    return { name, mime: 'image/png', data: bytesToDataUrl(png, 'image/png') };
  }
  const mime = IMAGE_EXTS.includes(extOf(name)) ? mimeOf(name) : typeOf(bytes);
  if (!mime) throw new Error(`"${name}" is no picture.`);
  return { name, mime, data: bytesToDataUrl(bytes, mime) };
}

/** Lets the user choose picture files; none when cancelled. Rejects when one can't be read. */
export async function pickPictures(multi = true): Promise<PictureFile[]> {
  if (!bridge) return [];
  const options = {
    title: 'Insert Picture',
    filters: [
      { name: 'All Pictures', extensions: [...IMAGE_EXTS] },
      { name: 'All Files', extensions: ['*'] },
    ],
  };
  const chosen = multi
    ? await bridge.openDialog({ ...options, multi: true })
    : await bridge.openDialog({ ...options, multi: false });
  const pictures: PictureFile[] = [];
  for (const path of [chosen ?? []].flat()) {
    pictures.push(pictureFile(base(path), await bridge.readFile(path)));
  }
  return pictures;
}
