import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { svgSize } from '../../lib/svg-size.ts';
import { parseXml } from '../../lib/xml.ts';
import { addPicture } from '../../ui/add-picture.ts';
import { fitPictureSize, imageSize, type Size } from '../../ui/picture-size.ts';
import { freePlace } from '../../ui/view-area.ts';

const NAME = 'Picture';

/** A pasted SVG drawing is no larger on either side, in inches. */
const LARGEST = 6;

function sizeOfSvg(svg: string): Size | undefined {
  try {
    const root = parseXml(svg).documentElement;
    if (root.localName !== 'svg') return undefined;
    const { w, h } = svgSize(root);
    const scale = Math.min(1, LARGEST / w, LARGEST / h);
    return { w: w * scale, h: h * scale };
  } catch {
    return undefined;
  }
}

/** Puts an SVG drawing on the page, as shapes or as one picture; false when the text is none. */
export function pasteSvg(svg: string, asShapes: boolean, given?: Point): boolean {
  const size = sizeOfSvg(svg);
  if (!size) return false;
  const { w, h } = size;
  const { svgToShapes } = slots;
  const at = given ?? freePlace(size, true);
  store.exec('Paste', (doc, page) => {
    const ids = asShapes ? (svgToShapes?.(doc, page, svg, { x: at.x - w / 2, y: at.y - h / 2, w, h }) ?? []) : [];
    if (ids.length > 0) {
      page.root.push(...ids);
      return ids;
    }
    const data = bytesToDataUrl(new TextEncoder().encode(svg), 'image/svg+xml');
    return [addPicture(doc, page, data, 'image/svg+xml', NAME, at, w, h).id];
  });
  return true;
}

/** Puts a picture on the page in its own size, or smaller when the page is small. */
export async function pastePicture(address: string, given?: Point, pixelsPerInch: number = PPI): Promise<void> {
  const natural = await imageSize(address);
  const scale = PPI / pixelsPerInch;
  const pixels = { w: natural.w * scale, h: natural.h * scale };
  const mime = /^data:([^;,]+)/i.exec(address)?.[1] ?? 'image/png';
  store.exec('Paste', (doc, page) => {
    const { w, h } = fitPictureSize(pixels, page);
    const at = given ?? freePlace({ w, h }, true);
    return [addPicture(doc, page, address, mime, NAME, at, w, h).id];
  });
}
