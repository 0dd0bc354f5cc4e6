import { PPI } from '../core/view/units.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';
import { isEndless, svgPicture } from '../lib/svg-picture.ts';
import { svgSize } from '../lib/svg-size.ts';

export interface Size {
  w: number;
  h: number;
}

/** The natural size of a picture in pixels. Rejects when it can't be shown: the user would get a shape without a look. */
export async function imageSize(address: string, name = ''): Promise<Size> {
  const svg = svgPicture(address);
  const unreadable = new Error(name ? `The picture "${name}" could not be read.` : 'This picture could not be read.');
  if (isEndless(address)) throw unreadable;
  const image = new Image();
  // Browsers stand still for seconds over the address of a photo.
  const content = svg ? null : dataUrlToBytes(address);
  const place = content ? URL.createObjectURL(new Blob([content.bytes], { type: content.mime })) : address;
  await new Promise((done, fail) => {
    image.onload = done;
    image.onerror = () => fail(unreadable);
    image.src = place;
  }).finally(() => URL.revokeObjectURL(place));
  if (!svg) return { w: image.naturalWidth || 200, h: image.naturalHeight || 150 };
  // The web engine makes up a size where the picture has only a view box.
  const { w, h } = svgSize(svg);
  return { w: w * PPI, h: h * PPI };
}

/** The size in inches at which a picture fits a part of a box; it is never enlarged. */
export function fitPictureSize(pixels: Size, box: Size, fraction = 0.8): Size {
  const w = pixels.w / PPI;
  const h = pixels.h / PPI;
  const scale = Math.min(1, (box.w * fraction) / w, (box.h * fraction) / h);
  return { w: Math.max(0.1, w * scale), h: Math.max(0.1, h * scale) };
}
