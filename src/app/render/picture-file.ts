import type { Doc, Page } from '../core/types/index.ts';
import { notBuilt } from '../lib/not-built.ts';
import type { ExportArea } from './page-svg.ts';

/** Turns an SVG text into a picture of the given size in pixels. */
export async function svgToImage(
  _svg: string,
  _width: number,
  _height: number,
  _mime = 'image/png',
  _quality = 0.92,
  _background?: string,
): Promise<Uint8Array<ArrayBuffer>> {
  return notBuilt('svgToImage');
}

export async function pagePng(
  _doc: Doc,
  _page: Page,
  _pixelsPerInch = 96,
  _area: ExportArea = {},
  _mime = 'image/png',
): Promise<Uint8Array<ArrayBuffer>> {
  return notBuilt('pagePng');
}

/** A small picture of the drawing's first page, 256 pixels on its longer side. */
export async function renderThumbnail(_doc: Doc): Promise<Uint8Array<ArrayBuffer>> {
  return notBuilt('renderThumbnail');
}
