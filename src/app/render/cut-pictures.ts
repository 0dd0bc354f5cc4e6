import { clamp } from '../core/geometry/rect.ts';
import { type Crop, UNCROPPED } from '../core/pages/crop-picture.ts';
import type { Asset, Doc, ImageSpec, Page, Rect, Shape } from '../core/types/index.ts';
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
  /** Where it was in the old picture: the parts of that which are gone. */
  gone: Crop;
}

/** A shape's picture without what it doesn't show, and what is still to be cut from it; nothing when it shows all. */
async function cutFor(shape: Shape, asset: Asset): Promise<(Pick<ImageSpec, 'crop'> & { asset: Asset }) | undefined> {
  const { crop, box } = shape.image!;
  if (!crop && !box) return undefined;
  const cut = await cutPicture(asset, box ? size => partInFrame(shape, size) : shownPart(crop));
  return cut && { asset: cut.asset, crop: box ? undefined : cropWithin(crop, cut.gone) };
}

type Size = Pick<Rect, 'w' | 'h'>;

/**
 * A picture without the parts that are cut away, which may depend on its size in pixels; nothing when that is all of it, or
 * it can't be read.
 */
export async function cutPicture(asset: Asset, part: Crop | ((size: Size) => Crop)): Promise<CutPicture | undefined> {
  // The file that the picture was made from would hold all of it.
  const { source: _, ...kept } = asset;
  const content = dataUrlToBytes(asset.data);
  if (!content) return undefined;
  if (/svg/i.test(content.mime)) {
    const data = typeof part === 'function' ? undefined : await cutSvg(asset.data, part);
    return data ? { asset: { ...kept, data }, gone: UNCROPPED } : undefined;
  }
  const picture = await createImageBitmap(new Blob([content.bytes], { type: content.mime })).catch(() => null);
  if (!picture) return undefined;
  const { width, height } = picture;
  const { l, t, r, b } = typeof part === 'function' ? part({ w: width, h: height }) : part;
  const [left, top] = [Math.floor(l * width + ALIKE), Math.floor(t * height + ALIKE)];
  const w = Math.max(1, Math.ceil((1 - r) * width - ALIKE) - left);
  const h = Math.max(1, Math.ceil((1 - b) * height - ALIKE) - top);
  if (w >= width && h >= height) return undefined;
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  canvas.getContext('2d')?.drawImage(picture, -left, -top);
  picture.close();
  const mime = /^image\/jpe?g$/i.test(content.mime) ? 'image/jpeg' : 'image/png';
  return {
    asset: { ...kept, mime, data: canvas.toDataURL(mime, QUALITY) },
    gone: { l: left / width, t: top / height, r: 1 - (left + w) / width, b: 1 - (top + h) / height },
  };
}

/** Parts of a pixel that are none. */
const ALIKE = 0.01;

/** Of a JPEG that is written again. */
const QUALITY = 0.92;

/** The same cut for a picture of which parts are gone already. */
export function cropWithin(crop: Crop = UNCROPPED, gone: Crop): Crop {
  const [w, h] = [1 - gone.l - gone.r, 1 - gone.t - gone.b];
  return { l: (crop.l - gone.l) / w, t: (crop.t - gone.t) / h, r: (crop.r - gone.r) / w, b: (crop.b - gone.b) / h };
}

/** What can be seen of a picture, which may also be cut so that there is room around it. */
export function shownPart({ l, t, r, b }: Crop = UNCROPPED): Crop {
  const side = (value: number) => clamp(value || 0, 0, 1);
  return { l: side(l), t: side(t), r: side(r), b: side(b) };
}

/** What a shape shows of a picture of that size in a frame of its own: the picture fills that, and the rest is cut away. */
function partInFrame(shape: Shape, size: Size): Crop {
  const { l, t, r, b } = shownPart(shape.image!.crop);
  const frame = pictureFrame(shape);
  const [w, h] = [frame.w / (1 - l - r || 1), frame.h / (1 - t - b || 1)];
  const scale = Math.max(w / size.w, h / size.h);
  const [across, down] = [w / (size.w * scale), h / (size.h * scale)];
  const [besides, above] = [(1 - across) / 2, (1 - down) / 2];
  return { l: besides + l * across, t: above + t * down, r: besides + r * across, b: above + b * down };
}
