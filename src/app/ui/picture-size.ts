import { PPI } from '../core/view/units.ts';

export interface Size {
  w: number;
  h: number;
}

/** The natural size of a picture in pixels; 200 by 150 for one that can't be shown. */
export function imageSize(address: string): Promise<Size> {
  return new Promise(done => {
    const image = new Image();
    image.onload = () => done({ w: image.naturalWidth || 200, h: image.naturalHeight || 150 });
    image.onerror = () => done({ w: 200, h: 150 });
    image.src = address;
  });
}

/** The size in inches at which a picture fits a part of a box; it is never enlarged. */
export function fitPictureSize(pixels: Size, box: Size, fraction = 0.8): Size {
  const w = pixels.w / PPI;
  const h = pixels.h / PPI;
  const scale = Math.min(1, (box.w * fraction) / w, (box.h * fraction) / h);
  return { w: Math.max(0.1, w * scale), h: Math.max(0.1, h * scale) };
}
