import { lossNote } from '../../core/records/loss-note.ts';
import type { Asset, Doc } from '../../core/types/index.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../lib/data-url.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { bytesOfText, readZip, readZipText, writeZip, type ZipFiles, zipTexts } from '../../lib/zip.ts';
import { extensionOf, mimeOfPath } from './media.ts';
import { migrate } from './migrate.ts';
import { giveOwnNames } from './own-names.ts';

const NATIVE_MIME = 'application/x-orvandel';

/** The entry that holds the drawing without its pictures. */
export const DOCUMENT = 'document.json';

const THUMBNAIL = 'thumbnail.png';

/** The newest format that can be read, and the one that is written. */
const FORMAT = 1;

/** A picture as "document.json" names it: `data` and `source` are paths in the package. */
interface PackageAsset {
  mime: string;
  data: string;
  name?: string;
  source?: string;
  srcMime?: string;
}

const STORED = /^(mimetype|thumbnail\.png|media\/[^.]*\.(png|jpg|gif|webp))$/;

/** Whether a file of the package is small already, and not compressed. */
export const isStored = (path: string): boolean => STORED.test(path);

const pictureName = (id: string) => `media/${pathPart(id)}`;

/** Where the package has the picture of an asset. */
export const picturePath = (id: string, mime: string): string => `${pictureName(id)}.${extensionOf(mime)}`;

/** The drawing as a file; `thumbnail` is a PNG picture of it. Pictures without data are named there, and missing. */
export function saveOrvandel(doc: Doc, thumbnail?: Uint8Array): Uint8Array<ArrayBuffer> {
  const files: ZipFiles = {};
  /** Puts a picture into the package; gives its path and type. */
  const add = (name: string, address: string, type?: string) => {
    const content = dataUrlToBytes(address);
    const mime = type || content?.mime || 'application/octet-stream';
    const path = `${name}.${extensionOf(mime)}`;
    if (content) files[path] = content.bytes;
    return { path, mime };
  };
  const assets = Object.entries(doc.assets).map(([id, asset]): [string, PackageAsset] => {
    const name = pictureName(id);
    const { path, mime } = add(name, asset.data, asset.mime);
    const kept: PackageAsset = { mime, data: path, name: asset.name };
    if (asset.source) {
      const source = add(`${name}.src`, asset.source);
      kept.source = source.path;
      kept.srcMime = source.mime;
    }
    return [id, kept];
  });
  const record = { ...doc, assets: Object.fromEntries(assets), app: 'Orvandel', format: FORMAT };
  files[DOCUMENT] = bytesOfText(JSON.stringify(record));
  if (thumbnail) files[THUMBNAIL] = thumbnail;
  files.mimetype = bytesOfText(NATIVE_MIME);
  return writeZip(files, isStored);
}

export interface LoadedDrawing {
  doc: Doc;
  thumbnail?: Uint8Array;
  /** What could not be read and is left out, for the user. */
  warnings: string[];
}

/** Reads a drawing; throws with a message for the user when it is none, or one from the future. */
export function loadOrvandel(bytes: Uint8Array): LoadedDrawing {
  return drawingIn(bytes, readZipText(bytes, DOCUMENT));
}

/** The same with a large drawing in mind, which the web engine unpacks in less than half the time. */
export async function openOrvandel(bytes: Uint8Array): Promise<LoadedDrawing> {
  return drawingIn(bytes, await zipTexts(bytes)(DOCUMENT));
}

/** The drawing in the text of "document.json"; of the other files in its package only those are read that it names. */
function drawingIn(bytes: Uint8Array, text: string | undefined): LoadedDrawing {
  if (!text) throw new Error('This file is not an Orvandel drawing (document.json is missing).');
  const { app: _app, format = FORMAT, ...doc } = parsed(text) as Doc & { app?: string; format?: number };
  if (format > FORMAT)
    throw new Error('This drawing was made with a newer version of Orvandel. Update Orvandel to open it.');
  if (!Array.isArray(doc.pages) || !doc.pages.some(isRecord))
    throw new Error('This file is not an Orvandel drawing (it has no pages).');
  giveOwnNames(doc as object as Record<string, unknown>, text);
  const assets = Object.entries((doc.assets ?? {}) as unknown as Record<string, PackageAsset>).filter(
    ([, asset]) => typeof asset?.data === 'string',
  );
  const named = new Set([THUMBNAIL, ...assets.flatMap(([, { data, source }]) => [data, source])]);
  const files = readZip(bytes, path => named.has(path));
  doc.assets = Object.fromEntries(assets.map(([id, asset]) => [id, readAsset(asset, files)]));
  const lost: string[] = [];
  const read = migrate(doc, lost);
  return { doc: read, thumbnail: files[THUMBNAIL]?.slice(), warnings: lossNote(read, lost) };
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(`${DOCUMENT} is damaged`);
  }
}

function readAsset({ mime, data, name, source, srcMime }: PackageAsset, files: ZipFiles): Asset {
  const type = mime || mimeOfPath(data);
  const asset: Asset = { mime: type, data: files[data] ? bytesToDataUrl(files[data], type) : '' };
  if (name !== undefined) asset.name = name;
  if (source && files[source]) asset.source = bytesToDataUrl(files[source], srcMime || mimeOfPath(source));
  return asset;
}

/** An id as one part of a path, however odd: packages are also unpacked by other programs. */
const pathPart = (id: string) => encodeURIComponent(id).replaceAll('.', '%2E');
