import { PPI } from '../core/view/units.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';
import { decodeText } from '../lib/decode-text.ts';
import { svgSize } from '../lib/svg-size.ts';
import { parseXml } from '../lib/xml.ts';

export interface Size {
  w: number;
  h: number;
}

/** The natural size of a picture in pixels. Rejects when it can't be shown: the user would get a shape without a look. */
export function imageSize(address: string, name = ''): Promise<Size> {
  return new Promise((done, fail) => {
    const image = new Image();
    image.onload = () => done(sizeOfSvg(address) ?? { w: image.naturalWidth || 200, h: image.naturalHeight || 150 });
    image.onerror = () => fail(new Error(name ? `The picture "${name}" could not be read.` : UNREADABLE));
    image.src = address;
  });
}

const UNREADABLE = 'This picture could not be read.';

/** What an SVG picture says itself: the web engine makes up a size where it has only a view box. */
function sizeOfSvg(address: string): Size | undefined {
  if (!address.startsWith('data:image/svg+xml')) return undefined;
  try {
    const { w, h } = svgSize(parseXml(decodeText(dataUrlToBytes(address)!.bytes)).documentElement);
    return { w: w * PPI, h: h * PPI };
  } catch {
    return undefined;
  }
}

/** The size in inches at which a picture fits a part of a box; it is never enlarged. */
export function fitPictureSize(pixels: Size, box: Size, fraction = 0.8): Size {
  const w = pixels.w / PPI;
  const h = pixels.h / PPI;
  const scale = Math.min(1, (box.w * fraction) / w, (box.h * fraction) / h);
  return { w: Math.max(0.1, w * scale), h: Math.max(0.1, h * scale) };
}
