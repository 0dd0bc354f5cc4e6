import { newDoc } from '../core/model/create.ts';
import type { Doc, Shape } from '../core/types/index.ts';
import { PPI } from '../core/view/units.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { decodeText } from '../lib/decode-text.ts';
import { rounded } from '../lib/round.ts';
import { svgSize } from '../lib/svg-size.ts';
import { parseXml } from '../lib/xml.ts';
import { addPicture } from '../ui/add-picture.ts';

/** The longest side of a picture in inches; a larger one is made smaller. */
const LARGEST = 40;

async function naturalSize(bytes: Uint8Array, mime: string): Promise<{ w: number; h: number }> {
  if (mime === 'image/svg+xml') {
    try {
      return svgSize(parseXml(decodeText(bytes)).documentElement);
    } catch {
      return { w: 4, h: 3 };
    }
  }
  try {
    const picture = await createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: mime }));
    const { width, height } = picture;
    picture.close();
    return { w: width / PPI, h: height / PPI };
  } catch {
    throw new Error('This picture could not be read.');
  }
}

/** A new drawing that shows a picture in its own size, with some room around. */
export async function pictureAsDrawing(bytes: Uint8Array, mime: string, name: string): Promise<Doc> {
  const natural = await naturalSize(bytes, mime);
  const scale = Math.min(1, LARGEST / Math.max(natural.w, natural.h));
  const w = Math.max(0.25, natural.w * scale);
  const h = Math.max(0.25, natural.h * scale);
  const doc = newDoc({ pageW: rounded(w + 1, 3), pageH: rounded(h + 1, 3) });
  placePicture(doc, bytes, mime, name, w, h);
  return doc;
}

/** Puts a first picture into the middle of a new document's page. */
export function placePicture(doc: Doc, bytes: Uint8Array, mime: string, name: string, w: number, h: number): Shape {
  const page = doc.pages[0]!;
  const data = bytesToDataUrl(bytes, mime);
  doc.assets.img1 = { mime, data, name };
  return addPicture(doc, page, data, mime, name, { x: page.w / 2, y: page.h / 2 }, w, h);
}
