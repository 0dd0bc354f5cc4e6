import { activeLayers } from '../core/model/active-layers.ts';
import { nextShapeId } from '../core/model/shape-id.ts';
import type { Doc, Page, Point, Shape } from '../core/types/index.ts';
import { plain } from '../core/update.ts';
import { newId } from '../lib/ids.ts';

/** Stores a picture in a draft document, once however often it comes; gives the id of its asset. */
export function keepPicture(doc: Doc, dataUrl: string, mime: string, fileName: string): string {
  const known = Object.entries(plain(doc.assets)).find(([, stored]) => stored.data === dataUrl);
  if (known) return known[0];
  const asset = newId('img');
  doc.assets[asset] = { mime, data: dataUrl, name: fileName };
  return asset;
}

/**
 * Puts a picture on a draft page, its middle at a point, in front of everything or at the end of a group whose members
 * the caller keeps. The picture itself is stored once in the document, however often it is shown.
 */
export function addPicture(
  doc: Doc,
  page: Page,
  dataUrl: string,
  mime: string,
  fileName: string,
  at: Point,
  w: number,
  h: number,
  parent?: string,
): Shape {
  const asset = keepPicture(doc, dataUrl, mime, fileName);
  const id = nextShapeId(doc);
  const layers = activeLayers({ layers: plain(page.layers) });
  page.shapes[id] = {
    id,
    kind: 'image',
    name: fileName.replace(/\.[^.]*$/, '') || 'Picture',
    x: at.x,
    y: at.y,
    w,
    h,
    geom: { t: 'none' },
    image: { asset },
    style: { fill: { type: 'none' }, line: { pattern: 0 } },
    // A name stands below it, where it can be read.
    ...(parent === undefined ? { textBlock: { x: -0.1, y: 1, w: 1.2, h: 0.3 / Math.max(h, 0.1) } } : { parent }),
    ...(layers.length > 0 && { layers }),
  };
  if (parent === undefined) page.root.push(id);
  return page.shapes[id]!;
}
