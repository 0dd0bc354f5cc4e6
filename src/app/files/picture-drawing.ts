import { newDoc } from '../core/model/create.ts';
import type { Doc } from '../core/types/index.ts';
import { PPI } from '../core/view/units.ts';
import { rounded } from '../lib/round.ts';
import { addPicture } from '../ui/add-picture.ts';
import type { PictureFile } from '../ui/picture-files.ts';
import { imageSize } from '../ui/picture-size.ts';

/** The longest side of a picture in inches; a larger one is made smaller. */
const LARGEST = 40;

/** A new drawing that shows a picture in its own size, with some room around. Rejects when it can't be shown. */
export async function pictureAsDrawing({ data, mime, name }: PictureFile): Promise<Doc> {
  const pixels = await imageSize(data);
  const scale = Math.min(1 / PPI, LARGEST / Math.max(pixels.w, pixels.h));
  const w = Math.max(0.25, pixels.w * scale);
  const h = Math.max(0.25, pixels.h * scale);
  const doc = newDoc({ pageW: rounded(w + 1, 3), pageH: rounded(h + 1, 3) });
  const page = doc.pages[0]!;
  doc.assets.img1 = { mime, data, name };
  addPicture(doc, page, data, mime, name, { x: page.w / 2, y: page.h / 2 }, w, h);
  return doc;
}
