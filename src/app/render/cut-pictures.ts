import { clamp } from '../core/geometry/rect.ts';
import { type Crop, UNCROPPED } from '../core/pages/crop-picture.ts';
import type { Asset, Doc, ImageSpec, Page, Shape } from '../core/types/index.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';
import { backPages } from './back-pages.ts';
import { cutSvg } from './cut-svg.ts';
import { pictureFrame } from './picture-frame.ts';

/** Pages whose stored pictures hold no more than what their shapes show, with their drawing. */
export interface CutPages {
  doc: Doc;
  pages: Page[];
}

/**
 * The drawing for a file that leaves the program: what was cut away from its pictures doesn't go along. Pages with nothing
 * to cut stay the same records.
 */
export async function withCutPictures(doc: Doc, pages: readonly Page[]): Promise<CutPages> {
  const assets = { ...doc.assets };
  const changed = new Map<string, Page>();
  const written = new Set(pages.flatMap(page => [page, ...backPages(doc, page)]).map(({ id }) => id));
  for (const page of doc.pages) {
    if (!written.has(page.id)) continue;
    const shapes: Page['shapes'] = {};
    for (const shape of Object.values(page.shapes)) {
      const { image } = shape;
      const asset = image && Object.hasOwn(doc.assets, image.asset) ? doc.assets[image.asset] : undefined;
      const cut = asset && (await cutFor(shape, asset));
      if (!cut) continue;
      const id = `${image!.asset}-${shape.id}`;
      assets[id] = cut.asset;
      shapes[shape.id] = { ...shape, image: { ...image!, asset: id, crop: cut.crop } };
    }
    if (Object.keys(shapes).length > 0) changed.set(page.id, { ...page, shapes: { ...page.shapes, ...shapes } });
  }
  const now = (page: Page) => changed.get(page.id) ?? page;
  return changed.size
    ? { doc: { ...doc, assets, pages: doc.pages.map(now) }, pages: pages.map(now) }
    : { doc, pages: [...pages] };
}

export interface CutPicture {
  asset: Asset;
  /** What is still to be cut from it: fractions of its outermost pixels. */
  crop: ImageSpec['crop'];
}

/** A shape's picture without what it doesn't show; nothing when it shows all of it. */
async function cutFor(shape: Shape, asset: Asset): Promise<CutPicture | undefined> {
  const { crop, box } = shape.image!;
  if (!crop && !box) return undefined;
  if (/^data:image\/svg/i.test(asset.data)) {
    const data = crop && !box && (await cutSvg(asset.data, crop));
    return data ? { asset: { ...asset, data }, crop } : undefined;
  }
  return cutPicture(asset, size => shownPart(shape, size), !box);
}

/** A picture of pixels without what lies outside a part of it; nothing when that is all of it, or it can't be read. */
export async function cutPicture(
  asset: Asset,
  partOf: (size: { w: number; h: number }) => Crop,
  keepsRest = true,
): Promise<CutPicture | undefined> {
  const content = dataUrlToBytes(asset.data);
  const picture =
    content && (await createImageBitmap(new Blob([content.bytes], { type: content.mime })).catch(() => null));
  if (!picture) return undefined;
  const { width, height } = picture;
  const part = partOf({ w: width, h: height });
  const [left, top] = [Math.floor(part.l * width + ALIKE), Math.floor(part.t * height + ALIKE)];
  const [right, bottom] = [Math.ceil((1 - part.r) * width - ALIKE), Math.ceil((1 - part.b) * height - ALIKE)];
  const [w, h] = [Math.max(1, right - left), Math.max(1, bottom - top)];
  if (w >= width && h >= height) return undefined;
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  canvas.getContext('2d')?.drawImage(picture, -left, -top);
  picture.close();
  const mime = /^image\/jpe?g$/i.test(content.mime) ? 'image/jpeg' : 'image/png';
  const rest = {
    l: (part.l * width - left) / w,
    t: (part.t * height - top) / h,
    r: (right - (1 - part.r) * width) / w,
    b: (bottom - (1 - part.b) * height) / h,
  };
  return { asset: { ...asset, mime, data: canvas.toDataURL(mime, QUALITY) }, crop: keepsRest ? rest : undefined };
}

/** Parts of a pixel that are none. */
const ALIKE = 0.01;

/** Of a JPEG that is written again. */
const QUALITY = 0.92;

/** What a shape shows of a picture of that size: in a frame of its own a picture fills that, and the rest is cut away. */
export function shownPart(shape: Shape, size: { w: number; h: number }): Crop {
  const { crop = UNCROPPED, box } = shape.image!;
  const [l, t, r, b] = [crop.l, crop.t, crop.r, crop.b].map(side => clamp(side || 0, 0, 1)) as [
    number,
    number,
    number,
    number,
  ];
  if (!box) return { l, t, r, b };
  const frame = pictureFrame(shape);
  const [w, h] = [frame.w / (1 - l - r || 1), frame.h / (1 - t - b || 1)];
  const scale = Math.max(w / size.w, h / size.h);
  const [across, down] = [w / (size.w * scale), h / (size.h * scale)];
  const [besides, above] = [(1 - across) / 2, (1 - down) / 2];
  return { l: besides + l * across, t: above + t * down, r: besides + r * across, b: above + b * down };
}
