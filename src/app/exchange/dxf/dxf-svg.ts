import { pathBounds } from '../../core/geometry/path.ts';
import { clamp, rectsIntersect } from '../../core/geometry/rect.ts';
import type { Rect, Segments } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { patternTile } from '../../render/pattern-tiles.ts';
import { whiteToBlack } from './colors.ts';
import { dxfDashes } from './dashes.ts';
import { type LayerChoices, layerView } from './layer-view.ts';
import type { DxfModel, DxfPath, DxfTextItem } from './model.ts';
import { cadTextOffset, pitchOf, readable, wrapCadText } from './text-lines.ts';

/** Letters of path data in one element at most. */
const LONGEST = 200_000;
/** Areas in one element at most. */
const MOST_AREAS = 64;
/** The web engine draws larger letters in this size. */
const LARGEST_LETTERS = 10_000;

const brief = (value: number, digits: number): string => String(Number(value.toPrecision(digits)));

/** The width of a line in millimetres, from hundredths of them. */
export const lineWidth = (lw: number): number => Math.max(0.13, lw > 0 ? lw / 100 : 0.25);

/**
 * A CAD drawing as an SVG text. `perInch` is how many drawing units one page inch shows. Places count from the lower left
 * corner of the drawing: the web engine has seven digits, of which survey coordinates leave none for the drawing.
 */
export function dxfSvg(model: DxfModel, choices: LayerChoices | undefined, perInch: number): string {
  const { x0, y0, x1, y1 } = model.ext;
  const [w, h] = [x1 - x0, y1 - y0];
  const view = layerView(model, choices);
  const paths = new Paths(model, perInch);
  const texts: string[] = [];
  for (const prim of model.prims) {
    const layer = view.get(prim.layer);
    if (layer && !layer.on) continue;
    const color = whiteToBlack(layer?.color ?? prim.color);
    if (prim.text) {
      const text = readable(prim.text);
      texts.push(textElement({ ...text, x: text.x - x0, y: text.y - y0 }, color, paths));
    } else paths.add(prim, color);
  }
  const [width, height] = [w, h].map(side => Math.max(1, Math.round((side / perInch) * PPI)));
  const box = [0, -h, w, h].map(value => paths.num(value)).join(' ');
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${box}">`,
    paths.patterns.length ? `<defs>${paths.patterns.join('')}</defs>` : '',
    `<g transform="${insetBy((EDGE / 25.4) * perInch, w, h)}">`,
    '<g transform="scale(1,-1)" stroke-linecap="round" stroke-linejoin="round">',
    ...paths.finish(),
    '</g><g font-family="Arial, sans-serif">',
    ...texts,
    '</g></g></svg>',
  ].join('');
}

/** Millimetres that a drawing keeps from the edge of its picture, so that lines round it aren't cut in half. */
const EDGE = 0.15;

/** Makes a drawing so much smaller that it keeps a distance from each edge, unless it is hardly more than that itself. */
function insetBy(edge: number, w: number, h: number): string {
  const [x, y] = [w, h].map(side => (side > 100 * edge ? side / (side + 2 * edge) : 1)) as [number, number];
  return `matrix(${[x, 0, 0, y, x < 1 ? edge * x : 0, y < 1 ? -edge * y : 0].map(value => brief(value, 7)).join(',')})`;
}

/** Collects paths, those of the same look in one element. */
class Paths {
  readonly patterns: string[] = [];
  private readonly patternIds = new Map<string, string>();
  private readonly elements: string[] = [];
  private readonly unit: number;
  private style = '';
  private data = '';
  /** Where areas of this element lie: one that is drawn twice in it would be a hole. */
  private areas: Rect[] = [];
  /** Attributes of lines by what they follow from. */
  private readonly strokes = new Map<string, string>();

  constructor(
    private readonly model: DxfModel,
    private readonly perInch: number,
  ) {
    const { x0, y0, x1, y1 } = model.ext;
    this.unit = 10 ** clamp(5 - Math.ceil(Math.log10(Math.max(x1 - x0, y1 - y0))), 0, 6);
  }

  /** A coordinate with as many decimals as can be seen. */
  num(value: number): number {
    return Math.round(value * this.unit) / this.unit + 0;
  }

  add(prim: DxfPath, color: string): void {
    const { segs, fill } = prim;
    const style = fill === undefined ? this.stroke(prim, color) : this.fill(fill, color);
    const area = fill === undefined ? null : pathBounds(segs);
    if (style !== this.style || this.data.length > LONGEST || (area && this.isTaken(area))) {
      this.close();
      this.style = style;
    }
    if (area) this.areas.push(area);
    this.data += this.pathData(segs);
  }

  finish(): string[] {
    this.close();
    return this.elements;
  }

  private isTaken(area: Rect): boolean {
    return this.areas.length >= MOST_AREAS || this.areas.some(other => rectsIntersect(other, area));
  }

  private close(): void {
    if (this.data) this.elements.push(`<path ${this.style} d="${this.data}"/>`);
    this.data = '';
    this.areas = [];
  }

  private pathData(segs: Segments): string {
    const { x0, y0 } = this.model.ext;
    let data = '';
    for (const seg of segs) {
      if (seg[0] === 3) data += 'Z';
      else if (seg[0] === 2) {
        data += `C${this.num(seg[1] - x0)} ${this.num(seg[2] - y0)} ${this.num(seg[3] - x0)} ${this.num(seg[4] - y0)} ${this.num(seg[5] - x0)} ${this.num(seg[6] - y0)}`;
      } else data += `${seg[0] ? 'L' : 'M'}${this.num(seg[1] - x0)} ${this.num(seg[2] - y0)}`;
    }
    return data;
  }

  private stroke(prim: DxfPath, color: string): string {
    const key = `${color} ${prim.width ?? `lw${prim.lw}`} ${prim.lts} ${prim.lt}`;
    let style = this.strokes.get(key);
    if (style === undefined) {
      const dashes = dxfDashes(this.model, prim);
      const width = prim.width ?? (lineWidth(prim.lw) / 25.4) * this.perInch;
      style = `fill="none" stroke="${color}" stroke-width="${brief(width, 3)}"`;
      if (prim.width) style += ' stroke-linecap="butt" stroke-linejoin="miter"';
      if (dashes) style += ` stroke-dasharray="${dashes.map(dash => brief(dash, 4)).join(' ')}"`;
      this.strokes.set(key, style);
    }
    return style;
  }

  private fill(fill: 'solid' | number, color: string): string {
    return `fill="${fill === 'solid' ? color : `url(#${this.pattern(fill, color)})`}" fill-rule="evenodd"`;
  }

  private pattern(pattern: number, color: string): string {
    const key = `${pattern} ${color}`;
    const known = this.patternIds.get(key);
    if (known) return known;
    const id = `hp${this.patterns.length}`;
    const { size, body } = patternTile(pattern);
    const scale = brief((0.08 * this.perInch) / size, 4);
    const tile = body.map(({ d, w = 1, fill }) =>
      fill ? `<path d="${d}" fill="${color}"/>` : `<path d="${d}" fill="none" stroke="${color}" stroke-width="${w}"/>`,
    );
    this.patterns.push(
      `<pattern id="${id}" width="${size}" height="${size}" patternUnits="userSpaceOnUse" patternTransform="scale(${scale},-${scale})">${tile.join('')}</pattern>`,
    );
    this.patternIds.set(key, id);
    return id;
  }
}

/** How much larger letters are than what CAD programs call the height of a text, which is that of its capitals. */
export const LETTER_SIZE = 1.4;

function textElement(item: DxfTextItem, color: string, paths: Paths): string {
  const { x, y, h, rot, wf = 1, span, halign, font } = item;
  const lines = wrapCadText(item);
  // Letters that are too large are drawn in a usual size and enlarged.
  const size = LETTER_SIZE * h;
  const scale = size > LARGEST_LETTERS ? size / 100 : 1;
  const length = (value: number) => brief(value / scale, 5);
  const moves = [`translate(${paths.num(x)},${paths.num(-y)})`];
  if (rounded(rot, 3)) moves.push(`rotate(${rounded(-rot, 3)})`);
  const isWide = Math.abs(wf - 1) > 0.001;
  if (isWide || scale !== 1) moves.push(`scale(${brief((isWide ? wf : 1) * scale, 5)},${brief(scale, 5)})`);
  const anchor = halign === 'left' ? '' : ` text-anchor="${halign === 'center' ? 'middle' : 'end'}"`;
  const fitted = span ? ` textLength="${length(span)}" lengthAdjust="spacingAndGlyphs"` : '';
  const family = font && font !== 'Arial' ? ` font-family="${xmlEscape(font)}"` : '';
  const [first = '', ...others] = lines.map(xmlEscape);
  const pitch = length(pitchOf(item));
  const further = others.map(line => `<tspan x="0" dy="${pitch}">${line || ' '}</tspan>`).join('');
  return `<text transform="${moves.join(' ')}" y="${length(-cadTextOffset(item, lines.length))}" font-size="${length(size)}"${fitted}${anchor}${family} fill="${color}">${first}${further}</text>`;
}
