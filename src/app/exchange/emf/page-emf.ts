import { multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { parseHexColor, rgbHex } from '../../lib/color.ts';
import type { CssColor } from '../../lib/css-color.ts';
import type { Pixels } from '../../lib/pictures/png.ts';
import { parseXml } from '../../lib/xml.ts';
import { type ExportArea, pageSvg } from '../../render/page-svg.tsx';
import { layOutSvg } from '../svg/lay-out-svg.ts';
import { readSvg } from '../svg/read-svg.ts';
import { EmfWriter } from './emf-writer.ts';
import { drawPicture } from './picture-record.ts';
import { drawOutline, drawText } from './records.ts';

/** Units of the metafile in an inch. */
const UNITS = 960;

/** What a gradient is like in its middle: where there are too many for pictures, it is filled with that alone. */
function middleColor(colors: readonly CssColor[]): CssColor | undefined {
  const [before, behind] = [colors[(colors.length - 1) >> 1], colors[colors.length >> 1]];
  if (!before || !behind) return undefined;
  const [from, to] = [parseHexColor(before.hex), parseHexColor(behind.hex)];
  const [red, green, blue] = from.map((part, i) => (part + to[i]!) / 2);
  return { hex: rgbHex(red!, green!, blue!), alpha: (before.alpha + behind.alpha) / 2 };
}

/** A page, or an area of it, as an enhanced metafile: the vector picture of Windows programs. */
export async function pageEmf(doc: Doc, page: Page, area: ExportArea): Promise<Uint8Array> {
  const { svg, bounds } = pageSvg(doc, page, { ...area, prefix: 'emf-' });
  const [w, h] = [Math.max(0.01, bounds.w), Math.max(0.01, bounds.h)];
  const emf = new EmfWriter();
  emf.add(17, [1]);
  emf.add(18, [1]);
  emf.add(22, [24]);
  const toUnits = multiplyMatrix(scaleMatrix(UNITS), translateMatrix(-bounds.x, -bounds.y));
  const root = parseXml(svg).documentElement as unknown as SVGSVGElement;
  const known = new Map<string, Pixels>();
  const remove = layOutSvg(root, { w, h });
  try {
    await document.fonts.ready;
    for (const part of readSvg(root, { ofGradient: middleColor, asPictures: true })) {
      const matrix = multiplyMatrix(toUnits, part.matrix);
      if (part.kind === 'outline') drawOutline(emf, part, matrix);
      else if (part.kind === 'text') drawText(emf, part, matrix);
      else await drawPicture(emf, part, matrix, UNITS, known);
    }
  } finally {
    remove();
  }
  return emf.file(w, h, UNITS);
}
