import { isForeground } from '../core/pages/page-list.ts';
import type { Doc, Page } from '../core/types/index.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';
import { type ExportArea, pageSvg } from './page-svg.tsx';
import { withSmallPictures } from './small-pictures.ts';
import { PICTURE_FAILED, svgImage } from './svg-image.ts';

/** Pixels that a picture has at most on each side. */
export const LARGEST_PICTURE = 16000;

/** Pixels of a picture that is written at once: the web engine puts others off while there is more to do, for a second. */
const SMALL = 1_000_000;

/**
 * Turns an SVG text into a picture of the given size in pixels. Without a background it stays transparent where nothing
 * is drawn, except as JPEG, which becomes white there.
 */
export async function svgToImage(
  svg: string,
  width: number,
  height: number,
  mime = 'image/png',
  quality = 0.92,
  background?: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const image = await svgImage(svg);
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error(PICTURE_FAILED);
  if (background || mime === 'image/jpeg') {
    surface.fillStyle = background || '#ffffff';
    surface.fillRect(0, 0, canvas.width, canvas.height);
  }
  surface.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvasFile(canvas, mime, quality);
}

/** The bytes of a PNG or JPEG file that shows what is on a canvas. */
export async function canvasFile(
  canvas: HTMLCanvasElement,
  mime = 'image/png',
  quality?: number,
): Promise<Uint8Array<ArrayBuffer>> {
  if (canvas.width * canvas.height <= SMALL) {
    const written = dataUrlToBytes(canvas.toDataURL(mime, quality));
    if (!written) throw new Error(PICTURE_FAILED);
    return written.bytes;
  }
  const blob = await new Promise<Blob | null>(done => canvas.toBlob(done, mime, quality));
  if (!blob) throw new Error(PICTURE_FAILED);
  return new Uint8Array(await blob.arrayBuffer());
}

/** A page, or an area of it, as a picture; one too large is made smaller as a whole. */
export async function pagePng(
  doc: Doc,
  page: Page,
  pixelsPerInch = 96,
  area: ExportArea = {},
  mime = 'image/png',
): Promise<Uint8Array<ArrayBuffer>> {
  const { svg, bounds } = pageSvg(doc, page, area);
  const scale = Math.min(pixelsPerInch, LARGEST_PICTURE / Math.max(bounds.w, bounds.h));
  return svgToImage(svg, bounds.w * scale, bounds.h * scale, mime);
}

/** Pages with more shapes have no texts in their small picture: they would be specks, and take most of the time. */
const READABLE = 1000;

/** A text that shows nothing, such as a tab, has no end tag. */
const TEXTS = /<text\b[^>]*?(?:\/>|>.*?<\/text>)/gs;

/** A small picture of the drawing's first page, 256 pixels on its longer side. */
export async function renderThumbnail(doc: Doc): Promise<Uint8Array<ArrayBuffer>> {
  const page = doc.pages.find(isForeground) ?? doc.pages[0]!;
  const { svg, bounds } = pageSvg(await withSmallPictures(doc, page), page);
  const shown = Object.keys(page.shapes).length > READABLE ? svg.replace(TEXTS, '') : svg;
  const scale = 256 / Math.max(page.w, page.h);
  return svgToImage(shown, bounds.w * scale, bounds.h * scale);
}
