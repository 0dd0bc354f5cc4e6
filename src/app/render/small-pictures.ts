import type { Asset, Doc, Page } from '../core/types/index.ts';
import { shownPicture } from './shown-picture.ts';

/** Letters up to which a picture is used as it is. */
const LIGHT = 1 << 18;

/** Pixels of what is made of the others. */
const SIZE = 256;

/** Milliseconds after which no further photo is begun: many together keep a window busy for a minute. */
const PATIENCE = 300;

const made = new WeakMap<Asset, Promise<Asset>>();

/** A photo in a size that does for a thumbnail; what can't be made smaller stays as it is. */
async function smaller(asset: Asset): Promise<Asset> {
  if (/^data:image\/svg/i.test(asset.data)) return asset;
  // The page may show it already, and the browser has room for few more.
  const picture = new Image();
  picture.src = shownPicture(asset);
  try {
    await picture.decode();
  } catch {
    return asset;
  }
  const canvas = document.createElement('canvas');
  canvas.width = SIZE;
  canvas.height = Math.max(1, Math.round((SIZE * picture.naturalHeight) / picture.naturalWidth));
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return { ...asset, data: canvas.toDataURL() };
}

/** The document with small versions of the large pictures on a page, or none yet where time is short; they are made once. */
export async function withSmallPictures(doc: Doc, page: Page): Promise<Doc> {
  const assets = { ...doc.assets };
  const end = performance.now() + PATIENCE;
  for (const { image } of Object.values(page.shapes)) {
    const asset = image && Object.hasOwn(doc.assets, image.asset) ? doc.assets[image.asset] : undefined;
    if (!asset || asset.data.length <= LIGHT) continue;
    if (!made.has(asset) && performance.now() < end) made.set(asset, smaller(asset));
    assets[image!.asset] = (await made.get(asset)) ?? { ...asset, data: '' };
  }
  return { ...doc, assets };
}
