import { clamp } from '../core/geometry/rect.ts';
import { newDoc } from '../core/model/create.ts';
import { slots } from '../core/slots.ts';
import type { Doc } from '../core/types/index.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { decodeText } from '../lib/decode-text.ts';
import { rounded } from '../lib/round.ts';
import { svgSize } from '../lib/svg-size.ts';
import { parseXml } from '../lib/xml.ts';
import { pictureAsDrawing } from './picture-drawing.ts';

/** The longest side of an SVG drawing in inches, at least and at most: others are made larger or smaller as a whole. */
const [SMALLEST, LARGEST] = [1, 200];
/** Inches around it. */
const MARGIN = 0.5;

/** A new drawing of an SVG file's shapes, or of the file as one picture where it has none that can be read. */
export async function svgAsDrawing(bytes: Uint8Array, name: string): Promise<Doc> {
  const text = decodeText(bytes);
  try {
    const doc = shapesOf(text, name);
    if (doc) return doc;
  } catch (error) {
    console.warn('svg shapes', error);
  }
  return pictureAsDrawing({ data: bytesToDataUrl(bytes, 'image/svg+xml'), mime: 'image/svg+xml', name });
}

function shapesOf(text: string, name: string): Doc | undefined {
  if (!slots.svgToShapes) return undefined;
  const size = svgSize(parseXml(text).documentElement);
  const longest = Math.max(size.w, size.h);
  const scale = clamp(longest, SMALLEST, LARGEST) / longest;
  const [w, h] = [size.w * scale, size.h * scale];
  const doc = newDoc({
    pageW: rounded(Math.max(2, w + 2 * MARGIN), 3),
    pageH: rounded(Math.max(2, h + 2 * MARGIN), 3),
  });
  const page = doc.pages[0]!;
  const ids = slots.svgToShapes(doc, page, text, { x: MARGIN, y: MARGIN, w, h });
  if (ids.length === 0) return undefined;
  page.root.push(...ids);
  doc.props.title = name.replace(/\.svg$/i, '');
  return doc;
}
