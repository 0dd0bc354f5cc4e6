import { apply, svgMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import type { Matrix, Segments } from '../../core/types/index.ts';
import type { Pixels } from '../../lib/pictures/png.ts';
import { svgPicture } from '../../lib/svg-picture.ts';
import { svgImage } from '../../render/svg-image.ts';
import { bitmapParts } from '../pictures/encode-raster.ts';
import { namedBy } from '../svg/named-by.ts';
import type { SvgPicture } from '../svg/read-picture.ts';
import { blend } from './blend.ts';
import type { EmfWriter } from './emf-writer.ts';
import { drawPath } from './records.ts';

/** Pixels per inch that a picture has at most, and one that is drawn from its outlines at least. */
const [SHARPEST, OF_OUTLINES] = [300, 150];

/** Whether anything can be seen through a picture; its outermost pixels are never quite full. */
function shinesThrough({ w, h, rgba }: Pixels): boolean {
  for (let y = 1; y < h - 1; y++) {
    for (let x = 1; x < w - 1; x++) if (rgba[4 * (y * w + x) + 3]! < 250) return true;
  }
  return false;
}

/** Names in a drawing by their order, so that shapes which look the same are drawn the same. */
function withPlainIds(svg: string): string {
  const names = new Map<string, number>();
  return svg.replace(/(\bid="|url\((?:&quot;)?#|href="#)([^")&]+)/g, (_, before: string, name: string) => {
    if (!names.has(name)) names.set(name, names.size);
    return `${before}${names.get(name)}`;
  });
}

/** A drawing in pixels; nothing for one that can't be read. */
async function pixelsOf(svg: string, w: number, h: number): Promise<Pixels | undefined> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: w, height: h });
  const surface = canvas.getContext('2d', { willReadFrequently: true });
  try {
    surface?.drawImage(await svgImage(svg), 0, 0, w, h);
  } catch {
    return undefined;
  }
  return surface ? { w, h, rgba: surface.getImageData(0, 0, w, h).data } : undefined;
}

/**
 * Adds a picture as a bitmap, cut off, coloured and turned as it is shown; one that can't be read is left out. `known` keeps
 * those that were drawn: many shapes have the same look.
 */
export async function drawPicture(
  emf: EmfWriter,
  picture: SvgPicture,
  matrix: Matrix,
  units: number,
  known: Map<string, Pixels>,
): Promise<void> {
  const isDrawn = !(picture.element instanceof SVGImageElement);
  const image = new Image();
  try {
    if (!isDrawn) {
      image.src = picture.address;
      await image.decode();
    }
  } catch {
    return;
  }
  const { x, y, w, h } = (picture.clip && pathBounds(picture.clip)) || picture.box;
  const corners = [x, x + w].flatMap(x => [y, y + h].map(y => apply(matrix, { x, y })));
  const place = pointsBounds(corners);
  const [left, top] = [Math.round(place.x), Math.round(place.y)];
  const [across, down] = [Math.max(1, Math.round(place.w)), Math.max(1, Math.round(place.h))];
  const natural = (image.naturalWidth || across) / (picture.box.w * (across / w));
  const least = /^data:image\/svg/i.test(picture.address) ? OF_OUTLINES / units : 0;
  const sharpness = isDrawn ? least : Math.min(SHARPEST / units, Math.max(natural, least));
  const [wide, high] = [across, down].map(side => Math.max(1, Math.round(side * sharpness))) as [number, number];
  const [a, b, c, d, e, f] = matrix;
  const inPlace: Matrix = [a, b, c, d, Math.round(e - left), Math.round(f - top)];
  const drawing =
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="${wide}"` +
    ` height="${high}" viewBox="0 0 ${across} ${down}" preserveAspectRatio="none">` +
    `<g transform="${svgMatrix(inPlace)}" opacity="${picture.opacity}">${markupOf(picture)}</g></svg>`;
  const name = isDrawn ? withPlainIds(drawing) : '';
  const pixels = known.get(name) ?? (await pixelsOf(drawing, wide, high));
  if (!pixels) return;
  if (isDrawn) known.set(name, pixels);
  const corner = [
    [x, y],
    [x + w, y],
    [x + w, y + h],
    [x, y + h],
  ] as const;
  const frame: Segments = [...corner.map(([x, y], i): Segments[number] => [i ? 1 : 0, x, y]), [3]];
  // A turned or round picture doesn't fill its bitmap; what is behind its corners stays.
  emf.add(33);
  emf.add(59);
  drawPath(emf, transformSegs(picture.clip ?? frame, matrix));
  emf.add(60);
  emf.add(67, [5]);
  if (shinesThrough(pixels)) blend(emf, { x: left, y: top, w: across, h: down }, pixels);
  else {
    const { header, bits } = bitmapParts(pixels);
    const bitmap = new Uint8Array(header.length + bits.length);
    bitmap.set(header);
    bitmap.set(bits, header.length);
    emf.add(
      81,
      [
        ...[left, top, left + across - 1, top + down - 1],
        ...[left, top, 0, 0, wide, high],
        ...[80, header.length, 80 + header.length, bits.length, 0, 0x00cc0020, across, down],
      ],
      bitmap,
    );
  }
  emf.add(34, [-1]);
}

/** The element with what it is cut off and coloured by; its opacity and its place are counted already. */
function markupOf({ element, address, box: { x, y, w, h } }: SvgPicture): string {
  // What was drawn as a picture of its own has all of that in it.
  const drawn = element instanceof SVGImageElement ? undefined : svgPicture(address);
  if (drawn) {
    for (const [name, value] of Object.entries({ x, y, width: w, height: h, preserveAspectRatio: 'none' }))
      drawn.setAttribute(name, String(value));
    return drawn.outerHTML;
  }
  const { clipPath, filter } = getComputedStyle(element);
  const copy = element.cloneNode() as Element;
  copy.removeAttribute('opacity');
  copy.removeAttribute('transform');
  return [namedBy(element, clipPath), namedBy(element, filter), copy].map(part => part?.outerHTML ?? '').join('');
}
