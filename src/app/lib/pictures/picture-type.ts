import { xmlRootName } from '../xml-root.ts';

/** How files of pictures begin: the type, where the text stands, and the text. */
const BEGINNINGS: readonly [mime: string, at: number, text: string][] = [
  ['image/png', 0, '\x89PNG'],
  ['image/jpeg', 0, '\xff\xd8\xff'],
  ['image/gif', 0, 'GIF8'],
  ['image/webp', 8, 'WEBP'],
  ['image/avif', 4, 'ftypavif'],
  ['image/x-icon', 0, '\0\0\x01\0'],
  ['image/tiff', 0, 'II*\0'],
  ['image/tiff', 0, 'MM\0*'],
  ['image/emf', 40, ' EMF'],
  ['image/wmf', 0, '\xd7\xcd\xc6\x9a'],
  ['image/wmf', 0, '\x01\0\x09\0'],
  ['image/bmp', 0, 'BM'],
];

/** The type of a picture by its first bytes; undefined for what is no picture that can be shown or converted. */
export function pictureType(bytes: Uint8Array): string | undefined {
  const beginning = String.fromCharCode(...bytes.subarray(0, 64));
  const found = BEGINNINGS.find(([, at, text]) => beginning.startsWith(text, at));
  if (found) return found[0];
  return xmlRootName(new TextDecoder().decode(bytes.subarray(0, XML_START))) === 'svg' ? 'image/svg+xml' : undefined;
}

/** Bytes within which an XML file's root element is looked for. */
export const XML_START = 1 << 16;
