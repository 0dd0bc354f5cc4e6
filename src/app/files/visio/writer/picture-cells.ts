/*
 * Writes the cells that place a picture behind its box, cut by the crop, and returns the element
 * that refers to its media part. Each call adds a relationship to the job, so it should run once
 * per picture shown.
 */
import type { ImageSpec } from '../../../core/types/index.ts';
import type { PageJob } from './page-job.ts';
import type { WrittenPicture } from './pictures.tsx';
import { attributes, type Sheet } from './sheet.ts';
import { setPart } from './ties.ts';

const TYPES: Record<string, Record<string, string>> = {
  'image/emf': { ForeignType: 'EnhMetaFile' },
  'image/wmf': { ForeignType: 'MetaFile' },
  'image/jpeg': { ForeignType: 'Bitmap', CompressionType: 'JPEG' },
  'image/gif': { ForeignType: 'Bitmap', CompressionType: 'GIF' },
  'image/bmp': { ForeignType: 'Bitmap', CompressionType: 'BMP' },
};

/** Places a picture in a box of w by h; gives the element that names it. */
export function pictureCells(
  job: PageJob,
  sheet: Sheet,
  { shown }: WrittenPicture,
  crop: ImageSpec['crop'],
  w: number,
  h: number,
): string {
  const { l = 0, t = 0, r = 0, b = 0 } = crop ?? {};
  // Crops are shares of the whole picture, so the whole is larger than the box: w 4 with l and r
  // 0.25 gives a width of 8 and an offset of -2. Where the cuts leave nothing, 1 avoids dividing
  // by zero.
  const [width, height] = [w / (1 - l - r || 1), h / (1 - t - b || 1)];
  setPart(sheet, 'ImgWidth', width, 'Width', w);
  setPart(sheet, 'ImgHeight', height, 'Height', h);
  setPart(sheet, 'ImgOffsetX', -l * width, 'ImgWidth', width);
  setPart(sheet, 'ImgOffsetY', -b * height, 'ImgHeight', height);
  const type = TYPES[shown.mime] ?? { ForeignType: 'Bitmap', CompressionType: 'PNG' };
  return `<ForeignData${attributes(type)}><Rel r:id='${job.picture(shown)}'/></ForeignData>`;
}
