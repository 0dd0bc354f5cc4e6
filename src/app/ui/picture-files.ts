import { bridge } from '../lib/bridge.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { base, extOf } from '../lib/file-name.ts';
import { metafileToSvg } from '../lib/metafile/metafile.ts';
import { pictureType } from '../lib/pictures/picture-type.ts';
import { noteSource } from '../lib/pictures/source-files.ts';
import { tiffToPng } from '../lib/pictures/tiff.ts';
import { fromDisk, readUserFile } from '../lib/user-files.ts';

/** Extensions of the pictures that the web engine shows as they are. */
const IMAGE_EXTS: readonly string[] = ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'svg', 'webp', 'ico'];
/** The same for those that are converted. */
const CONVERTED_EXTS: readonly string[] = ['emf', 'wmf', 'tif', 'tiff'];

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

/**
 * A picture file as the document keeps it. What the web engine can't show (EMF, WMF and TIFF, whatever the file is
 * called) is converted; throws when that fails, and for a file that is no picture.
 */
export function pictureFile(name: string, bytes: Uint8Array): PictureFile {
  const type = pictureType(bytes);
  if (type === 'image/emf' || type === 'image/wmf') {
    const svg = metafileToSvg(bytes);
    if (!svg) throw new Error(`The picture "${name}" can't be read.`);
    return { name, mime: 'image/svg+xml', data: bytesToDataUrl(new TextEncoder().encode(svg), 'image/svg+xml') };
  }
  if (type === 'image/tiff') {
    const png = tiffToPng(bytes);
    if (!png) throw new Error(`The picture "${name}" can't be read.`);
    return { name, mime: 'image/png', data: bytesToDataUrl(png, 'image/png') };
  }
  const mime = type ?? (IMAGE_EXTS.includes(extOf(name)) ? mimeOf(name) : undefined);
  if (!mime && /^hei[cf]$/.test(extOf(name))) throw new Error(`"${name}" is a HEIC photo. Save it as JPEG first.`);
  if (!mime) throw new Error(`"${name}" is no picture.`);
  return { name, mime, data: bytesToDataUrl(bytes, mime) };
}

/** Lets the user choose picture files; none when cancelled. Rejects when one can't be read. */
export async function pickPictures(multi = true): Promise<PictureFile[]> {
  if (!bridge) return [];
  const options = {
    title: 'Insert Picture',
    filters: [
      { name: 'All Pictures', extensions: [...IMAGE_EXTS, ...CONVERTED_EXTS] },
      { name: 'All Files', extensions: ['*'] },
    ],
  };
  const chosen = multi
    ? await bridge.openDialog({ ...options, multi: true })
    : await bridge.openDialog({ ...options, multi: false });
  const pictures: PictureFile[] = [];
  for (const path of [chosen ?? []].flat()) {
    const about = await fromDisk(path, bridge.stat(path));
    const picture = pictureFile(base(path), await readUserFile(path));
    if (about) noteSource(picture.data, { path, mtime: about.mtime });
    pictures.push(picture);
  }
  return pictures;
}
