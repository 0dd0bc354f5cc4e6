import { PPI } from '../core/view/units.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';
import { decodeText } from '../lib/decode-text.ts';
import { shownElements } from '../lib/svg-copies.ts';
import { svgSize } from '../lib/svg-size.ts';
import { parseXml } from '../lib/xml.ts';

export interface Size {
  w: number;
  h: number;
}

/** The natural size of a picture in pixels. Rejects when it can't be shown: the user would get a shape without a look. */
export async function imageSize(address: string, name = ''): Promise<Size> {
  const svg = svgIn(address);
  const unreadable = new Error(name ? `The picture "${name}" could not be read.` : 'This picture could not be read.');
  if (svg && shownElements(svg) > MOST) throw unreadable;
  const image = new Image();
  await new Promise((done, fail) => {
    image.onload = done;
    image.onerror = () => fail(unreadable);
    image.src = address;
  });
  if (!svg) return { w: image.naturalWidth || 200, h: image.naturalHeight || 150 };
  // The web engine makes up a size where the picture has only a view box.
  const { w, h } = svgSize(svg);
  return { w: w * PPI, h: h * PPI };
}

/** Elements of an SVG picture that can still be drawn; more would hang the window. */
const MOST = 1_000_000;

function svgIn(address: string): Element | undefined {
  if (!address.startsWith('data:image/svg+xml')) return undefined;
  try {
    return parseXml(decodeText(dataUrlToBytes(address)!.bytes)).documentElement;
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
