import { clamp } from '../../core/geometry/rect.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { type ExportArea, pageSvg } from '../../render/page-svg.tsx';
import { canvasFile, LARGEST_PICTURE } from '../../render/picture-file.ts';
import { PICTURE_FAILED, svgImage } from '../../render/svg-image.ts';
import type { PictureOptions } from '../export/export-options.ts';
import { encodeRaster } from './encode-raster.ts';
import { withResolution } from './resolution.ts';

export type PictureType = 'png' | 'jpg' | 'gif' | 'bmp' | 'tiff';

/** Pixels per inch when nothing else is said. */
export const USUAL_DPI = 192;

/** A page, or an area of it, as the bytes of a picture file; one too large is made smaller as a whole. */
export async function exportPicture(
  doc: Doc,
  page: Page,
  type: PictureType,
  options: PictureOptions & Pick<ExportArea, 'area' | 'ids' | 'margin'> = {},
): Promise<Uint8Array> {
  const { dpi = USUAL_DPI, w: wide, h: high, background, quality, rotate = 0, flipH, flipV, ...area } = options;
  const transparent = background === null && type === 'png';
  const { svg, bounds } = pageSvg(doc, page, { ...area, background: transparent ? null : (background ?? undefined) });
  const [w, h] = [wide ?? bounds.w * dpi, high ?? bounds.h * dpi];
  const scale = Math.min(1, LARGEST_PICTURE / Math.max(1, w, h));
  const [across, down] = [w, h].map(side => Math.max(1, Math.round(side * scale))) as [number, number];

  const image = await svgImage(svg);
  const canvas = document.createElement('canvas');
  const isOnSide = rotate % 180 !== 0;
  canvas.width = isOnSide ? down : across;
  canvas.height = isOnSide ? across : down;
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error(PICTURE_FAILED);
  if (!transparent) {
    // The colour once more: the drawing's own may end within the last pixel. White is behind one that lets it through.
    for (const color of ['#ffffff', resolveColor(background || page.fill || '#ffffff', themeOf(doc, page))]) {
      surface.fillStyle = color;
      surface.fillRect(0, 0, canvas.width, canvas.height);
    }
  }
  surface.translate(canvas.width / 2, canvas.height / 2);
  surface.rotate((rotate * Math.PI) / 180);
  surface.scale(flipH ? -1 : 1, flipV ? -1 : 1);
  surface.drawImage(image, -across / 2, -down / 2, across, down);

  const resolution = dpi * scale;
  if (type === 'png') return withResolution(await canvasFile(canvas), resolution);
  if (type === 'jpg')
    return withResolution(await canvasFile(canvas, 'image/jpeg', clamp(quality ?? 0.92, 0.1, 1)), resolution);
  const { data } = surface.getImageData(0, 0, canvas.width, canvas.height);
  return encodeRaster({ w: canvas.width, h: canvas.height, rgba: data }, resolution, type);
}
