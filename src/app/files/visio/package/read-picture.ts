import type { Asset, ImageSpec, Shape } from '../../../core/types/index.ts';
import { fromBase64 } from '../../../lib/base64.ts';
import { bytesToDataUrl } from '../../../lib/data-url.ts';
import { newId } from '../../../lib/ids.ts';
import { dibToBmp } from '../../../lib/metafile/bitmap.ts';
import { metafileToSvg } from '../../../lib/metafile/metafile.ts';
import { photoTurn, unturned } from '../../../lib/pictures/photo-turn.ts';
import { pixelSize } from '../../../lib/pictures/pixel-size.ts';
import { tiffToPng } from '../../../lib/pictures/tiff.ts';
import { rounded } from '../../../lib/round.ts';
import { isCompoundFile } from '../binary/compound-file.ts';
import { NO_OBJECT_PICTURE, oleObjectPicture } from '../binary/ole-picture.ts';
import type { VisioImportContext } from './import-context.ts';
import type { Relationships } from './package-reader.ts';
import type { ForeignData } from './raw-shape.ts';
import type { ShapeCells } from './shape-cells.ts';

const TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  emf: 'image/emf',
  wmf: 'image/wmf',
  tif: 'image/tiff',
  tiff: 'image/tiff',
};

const unreadable = (pictures: string) =>
  `Some pictures are ${pictures} that Orvandel could not read; they are shown as gray boxes.`;

/** Stands for what can't be read, so that it isn't tried again for every shape that shows it. */
const NO_PICTURE = '';

const MISSING = 'Some pictures are missing in the file; they are shown as gray boxes.';

interface FoundPicture {
  mime?: string;
  bytes: Uint8Array;
}

/** The id of the document's picture for what a shape shows in a frame; nothing when it can't be read. */
export function importAsset(
  context: VisioImportContext,
  rels: Relationships,
  foreign: ForeignData,
  frame?: Frame,
): string | undefined {
  const { rel, type, compression, data } = foreign;
  const key = rel === undefined ? `data:${type}:${compression}:${data}` : `rel:${rels.get(rel)?.target ?? rel}`;
  const known = context.assetCache.get(key);
  if (known === NO_PICTURE) return undefined;
  if (known !== undefined && Object.hasOwn(context.doc.assets, known)) return known;
  const found = findPicture(context, rels, foreign);
  if (!found) context.warnings.add(MISSING);
  const asset = found && makeAsset(context, found, frame);
  if (!asset) {
    context.assetCache.set(key, NO_PICTURE);
    return undefined;
  }
  const id = newId('img');
  context.doc.assets[id] = asset;
  context.assetCache.set(key, id);
  return id;
}

function findPicture(
  context: VisioImportContext,
  rels: Relationships,
  { rel, type, compression, data }: ForeignData,
): FoundPicture | undefined {
  if (rel === undefined) {
    const bytes = decoded(data ?? '');
    const mime = inlineType(type.toLowerCase(), compression.toLowerCase());
    // A bitmap that isn't compressed begins with the 40 bytes about its pixels, and is no file yet.
    if (bytes?.[0] === 40 && mime === 'image/png') return { mime: 'image/bmp', bytes: dibToBmp(bytes) };
    return bytes?.length ? { mime, bytes } : undefined;
  }
  const target = rels.get(rel)?.target ?? '';
  const files = context.pkg?.files ?? {};
  if (!Object.hasOwn(files, target)) return undefined;
  return { mime: TYPES[target.slice(target.lastIndexOf('.') + 1).toLowerCase()], bytes: files[target]! };
}

/** The CAD drawing that a picture was made from, as a data address. */
export function cadSource({ pkg }: VisioImportContext, rels: Relationships, rel: string): string | undefined {
  const target = rels.get(rel)?.target ?? '';
  const files = pkg?.files ?? {};
  return /\.dxf$/i.test(target) && Object.hasOwn(files, target)
    ? bytesToDataUrl(files[target]!, 'application/dxf')
    : undefined;
}

function decoded(text: string): Uint8Array | undefined {
  try {
    return fromBase64(text.replace(/\s+/g, ''));
  } catch {
    return undefined;
  }
}

function inlineType(type: string, compression: string): string {
  if (type === 'enhmetafile' || compression === 'emf') return 'image/emf';
  if (type === 'metafile' || compression === 'wmf') return 'image/wmf';
  return TYPES[compression] ?? 'image/png';
}

/** The size at which a file shows a whole picture. */
type Frame = readonly [w: number, h: number];

/** A photo for which the camera was held upright, as the file shows it: not every program turns photos. */
function asFramed(photo: Uint8Array, [w, h]: Frame): Uint8Array {
  const size = pixelSize(photo);
  const isOnSide = size && photoTurn(photo) > 4 && (size.w - size.h) * (w - h) < 0;
  return isOnSide ? unturned(photo) : photo;
}

function makeAsset(context: VisioImportContext, { mime, bytes }: FoundPicture, frame?: Frame): Asset | undefined {
  // An embedded object keeps a picture of what it shows.
  if (isCompoundFile(bytes)) {
    const picture = oleObjectPicture(bytes);
    if (picture) {
      return makeAsset(context, {
        mime: inlineType(picture.type.toLowerCase(), picture.compression.toLowerCase()),
        bytes: picture.data,
      });
    }
    context.warnings.add(NO_OBJECT_PICTURE);
    return undefined;
  }
  if (mime === undefined) {
    context.warnings.add(NO_OBJECT_PICTURE);
    return undefined;
  }
  if (mime === 'image/emf' || mime === 'image/wmf') {
    const svg = metafileToSvg(bytes);
    if (svg !== null) {
      const data = bytesToDataUrl(new TextEncoder().encode(svg), 'image/svg+xml');
      return { mime: 'image/svg+xml', data, source: bytesToDataUrl(bytes, mime) };
    }
    context.warnings.add(unreadable('Windows metafiles (EMF/WMF)'));
    return undefined;
  }
  if (mime === 'image/tiff') {
    const png = tiffToPng(bytes);
    if (png) return { mime: 'image/png', data: bytesToDataUrl(png, 'image/png') };
    context.warnings.add(unreadable('TIFF images'));
    return undefined;
  }
  return { mime, data: bytesToDataUrl(frame && mime === 'image/jpeg' ? asFramed(bytes, frame) : bytes, mime) };
}

/** What the file does to the colours of a picture. */
function lookOf(cells: ShapeCells): Partial<ImageSpec> {
  const look: Partial<ImageSpec> = {};
  // Half is as the picture itself.
  for (const [key, name] of [
    ['brightness', 'Brightness'],
    ['contrast', 'Contrast'],
  ] as const) {
    const by = rounded(2 * cells.num(name, 0.5) - 1, 6);
    if (by) look[key] = by;
  }
  const transparency = cells.num('Transparency');
  if (transparency > 0) look.transparency = transparency;
  return look;
}

/** Makes the shape a picture when it shows one; `rels` are those of its part and of its master's. */
export function readPicture(
  context: VisioImportContext,
  cells: ShapeCells,
  shape: Shape,
  rels: Relationships,
  masterRels: Relationships | undefined,
): void {
  const own = cells.raw.foreign;
  const inherited = cells.chain.find(({ foreign }) => foreign)?.foreign;
  const { width, height } = cells.frame;
  const [w, h] = [cells.num('ImgWidth', width) || width, cells.num('ImgHeight', height) || height];
  const asset = own
    ? importAsset(context, rels, own, [w, h])
    : inherited && importAsset(context, masterRels ?? new Map(), inherited, [w, h]);
  if (asset === undefined) {
    // What can't be shown still has its place, whatever frame it has.
    if (own || inherited) {
      shape.geom = { t: 'preset', p: 'rect' };
      shape.style = { ...shape.style, fill: { type: 'solid', color: '#d9d9d9' } };
      delete shape.vgeom;
      delete shape.controls;
    }
    return;
  }
  shape.kind = 'image';
  shape.image = { asset, ...lookOf(cells) };
  const [x, y] = [cells.num('ImgOffsetX'), cells.num('ImgOffsetY')];
  if (w && h && (Math.abs(w - width) > 1e-4 || Math.abs(h - height) > 1e-4 || x || y)) {
    shape.image.crop = { l: -x / w + 0, r: (w + x - width) / w, b: -y / h + 0, t: (h + y - height) / h };
  }
  // Without an outline there is neither a border nor a fill, whatever the file says of them.
  if (shape.geom?.t !== 'path') {
    shape.style = { ...shape.style, fill: { type: 'none' }, line: { ...shape.style?.line, pattern: 0 } };
  }
  if (shape.geom?.t !== 'path' || cells.raw.type === 'Foreign') shape.geom = { t: 'none' };
}
