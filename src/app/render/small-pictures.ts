import type { Asset, Doc, Page } from '../core/types/index.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';

/** Letters up to which a picture is used as it is. */
const LIGHT = 1 << 18;

/** Pixels of what is made of the others. */
const SIZE = 256;

const made = new WeakMap<Asset, Promise<Asset>>();

/** A photo in a size that does for a thumbnail; what can't be made smaller stays as it is. */
async function smaller(asset: Asset): Promise<Asset> {
  const content = dataUrlToBytes(asset.data);
  if (!content || /svg/i.test(content.mime)) return asset;
  const options = { resizeWidth: SIZE, resizeQuality: 'medium' } as const;
  const picture = await createImageBitmap(new Blob([content.bytes], { type: content.mime }), options).catch(() => null);
  if (!picture) return asset;
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  picture.close();
  return { ...asset, data: canvas.toDataURL() };
}

/** The document with small versions of the large pictures on a page; they are made once. */
export async function withSmallPictures(doc: Doc, page: Page): Promise<Doc> {
  const assets = { ...doc.assets };
  for (const { image } of Object.values(page.shapes)) {
    const asset = image && Object.hasOwn(doc.assets, image.asset) ? doc.assets[image.asset] : undefined;
    if (!asset || asset.data.length <= LIGHT) continue;
    if (!made.has(asset)) made.set(asset, smaller(asset));
    assets[image!.asset] = await made.get(asset)!;
  }
  return { ...doc, assets };
}
