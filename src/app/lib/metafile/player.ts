import { toBase64 } from '../base64.ts';
import { xmlEscape } from '../xml.ts';
import { bmpDataUrl, bmpSize, inTwoColors } from './bitmap.ts';
import { type Clip, compose, type GraphicsObject, type Matrix, type MetafileDC, newDeviceState } from './device.ts';
import {
  type Arc,
  arcOf,
  type Box,
  boxText,
  curvesText,
  linesText,
  type PointText,
  roundBoxText,
  svgNumber,
} from './figures.ts';
import { seenLetters } from './letters.ts';

/**
 * Inches that a line is wide at least, like one without a width: half a point. Not a pixel at any scale: in other drawings
 * that may be a unit of theirs, such as an inch.
 */
const THINNEST = 1 / 144;
/** Characters of SVG that one metafile may become; repeated records could ask for any amount. */
const MAX_OUTPUT = 200_000_000;
const MAX_SAVED = 100_000;
/** Clips within clips; browsers draw them by recursion. */
const MAX_CLIPS = 64;

const GREY = '#9a9a9a';
const HATCHES: Record<number, string> = {
  0: 'M0 4H8',
  1: 'M4 0V8',
  2: 'M0 0L8 8',
  3: 'M0 8L8 0',
  4: 'M0 4H8M4 0V8',
  5: 'M0 0L8 8M0 8L8 0',
};
const DASHES: Record<number, number[]> = { 1: [3, 1], 2: [1, 1], 3: [3, 1, 1, 1], 4: [3, 1, 1, 1, 1, 1] };
const CAPS = new Map([
  [0x100, 'square'],
  [0x200, 'butt'],
]);
const JOINS = new Map([
  [0x1000, 'bevel'],
  [0x2000, 'miter'],
]);
/** Page scale over pixels per millimetre, by map mode. */
const FIXED_SCALES: Record<number, number> = { 2: 0.1, 3: 0.01, 4: 0.254, 5: 0.0254, 6: 25.4 / 1440 };

export interface TextRecord {
  x: number;
  y: number;
  text: string;
  /** Bit 2 fills the rectangle first. */
  options: number;
  rect?: Box;
  /** Distance from each character to the next. */
  advances?: number[];
}

/** What turns a picture whose axes run backwards: -1 on such an axis. */
export interface Mirror {
  x: 1 | -1;
  y: 1 | -1;
  /** Mirrors about the middle of the picture. */
  transform: string;
}

/** Plays the records of a metafile as SVG elements, keeping the state of the Windows graphics interface. */
export class MetafilePlayer {
  dc: MetafileDC = newDeviceState();
  /** Device pixels in a millimetre. */
  pixPerMm = 3.78;
  /** The picture's own units in an inch. */
  perInch = 96;
  /** Units that a line is wide at least, if not so many as belong to `THINNEST`. */
  thinnest?: number;

  /** WMF: coordinates stay the metafile's own units. */
  private readonly logical: boolean;
  private readonly mirror: Mirror | null;
  private readonly stack: MetafileDC[] = [];
  private readonly out: string[] = [];
  private readonly defs: string[] = [];
  private readonly patterns = new Map<string, string>();
  private readonly clips = new Map<string, Clip>();
  private path: string | null = null;
  private lastPath = '';
  /** The open path has no point to go on from. */
  private apart = true;
  private size = 0;

  constructor(options: { logical?: boolean; mirror?: Mirror | null } = {}) {
    this.logical = options.logical ?? false;
    this.mirror = options.mirror ?? null;
  }

  // State

  save() {
    if (this.stack.length >= MAX_SAVED) throw new Error('The metafile saves its state too often.');
    this.stack.push({ ...this.dc });
  }

  /** Back by -n states, or to the state that was saved as number n. */
  restore(n: number) {
    const keep = n < 0 ? this.stack.length + n : n - 1;
    if (n === 0 || !this.stack.length || keep >= this.stack.length) return;
    this.stack.length = Math.max(0, keep) + 1;
    this.dc = this.stack.pop()!;
  }

  select(object: GraphicsObject | undefined | null) {
    if (object?.type === 'pen') this.dc.pen = object;
    else if (object?.type === 'brush') this.dc.brush = object;
    else if (object?.type === 'font') this.dc.font = object;
  }

  // Transform

  private pageMatrix(): Matrix {
    const { mapMode, wOrg, wExt, vOrg, vExt } = this.dc;
    let sx = 1;
    let sy = 1;
    const fixed = FIXED_SCALES[mapMode];
    if (fixed) {
      sx = this.pixPerMm * fixed;
      sy = -sx;
    } else if (mapMode === 7 || mapMode === 8) {
      sx = wExt[0] ? vExt[0] / wExt[0] : 1;
      sy = wExt[1] ? vExt[1] / wExt[1] : 1;
      if (mapMode === 7) {
        const size = Math.min(Math.abs(sx), Math.abs(sy));
        sx = Math.sign(sx) * size;
        sy = Math.sign(sy) * size;
      }
    }
    return [sx, 0, 0, sy, vOrg[0] - wOrg[0] * sx, vOrg[1] - wOrg[1] * sy];
  }

  private matrix(): Matrix {
    return this.logical ? this.dc.world : compose(this.dc.world, this.pageMatrix());
  }

  private points(): PointText {
    const [a, b, c, d, e, f] = this.matrix();
    return (x, y) => `${svgNumber(a * x + c * y + e)} ${svgNumber(b * x + d * y + f)}`;
  }

  // Attributes

  private stroke(): string {
    const { style, width, color, cosmetic, dashes: own } = this.dc.pen;
    if ((style & 15) === 5) return '';
    const [a, b, c, d] = this.matrix();
    const scale = Math.sqrt(Math.abs(a * d - b * c)) || 1;
    const drawn = Math.max(cosmetic ? 0 : Math.abs(width) * scale, this.thinnest ?? this.perInch * THINNEST);
    const lengths = own?.map(dash => dash * scale) ?? DASHES[style & 15]?.map(dash => dash * drawn);
    const dashes = lengths?.map(svgNumber).join(' ');
    const cap = CAPS.get(style & 0xf00) ?? 'round';
    const join = JOINS.get(style & 0xf000) ?? 'round';
    return (
      ` stroke="${color}" stroke-width="${svgNumber(drawn)}"${dashes ? ` stroke-dasharray="${dashes}"` : ''}` +
      ` stroke-linecap="${cap}" stroke-linejoin="${join}"`
    );
  }

  private fill(): string {
    const { style, color, hatch = 0, bmp, inTextColors } = this.dc.brush;
    if (style === 1) return ' fill="none"';
    let paint = color;
    if (style === 2) paint = this.hatchPattern(hatch, color);
    else if (bmp) {
      paint = this.bitmapPattern(inTextColors ? inTwoColors(bmp, this.dc.text, this.dc.bk) : bmp) ?? GREY;
    } else if (style === 3 || style === 5 || style === 6) paint = GREY;
    return ` fill="${paint}"${this.dc.fill === 1 ? ' fill-rule="evenodd"' : ''}`;
  }

  /** Paint of a pattern, which is defined on first use. */
  private pattern(key: string, make: () => { width: number; height: number; content: string }): string {
    let id = this.patterns.get(key);
    if (!id) {
      id = `mfp${this.patterns.size + 1}`;
      this.patterns.set(key, id);
      const { width, height, content } = make();
      const turned = this.mirror ? ` patternTransform="${this.mirror.transform}"` : '';
      const size = `width="${width}" height="${height}"`;
      this.define(`<pattern id="${id}" patternUnits="userSpaceOnUse" ${size}${turned}>${content}</pattern>`);
    }
    return `url(#${id})`;
  }

  private hatchPattern(hatch: number, color: string): string {
    const back = this.dc.bkMode === 2 ? this.dc.bk : 'none';
    return this.pattern(`${hatch} ${color} ${back}`, () => {
      const square = back === 'none' ? '' : `<rect width="8" height="8" fill="${back}"/>`;
      const lines = `<path d="${HATCHES[hatch] ?? HATCHES[0]}" stroke="${color}" stroke-width="1"/>`;
      return { width: 8, height: 8, content: square + lines };
    });
  }

  private bitmapPattern(bmp: Uint8Array): string | null {
    const { width, height } = bmpSize(bmp);
    if (bmp.length < 30 || width < 1 || height < 1 || width > 512 || height > 512) return null;
    return this.pattern(`d${toBase64(bmp.subarray(14, 614))}${bmp.length}`, () => {
      const size = `width="${width}" height="${height}"`;
      const content = `<image ${size} preserveAspectRatio="none" href="${bmpDataUrl(bmp)}"/>`;
      return { width, height, content };
    });
  }

  // Clipping

  clipBox(box: Box, inPixels = false) {
    this.clipTo(boxText(inPixels ? (x, y) => `${svgNumber(x)} ${svgNumber(y)}` : this.points(), box));
  }

  /** The open path, or else the last one, becomes a clip. */
  clipPath(replace: boolean) {
    const path = this.takePath();
    if (!path) return;
    if (replace) this.dc.clip = null;
    this.clipTo(path);
  }

  private clipTo(path: string) {
    const outer = this.dc.clip;
    const rule = this.dc.fill === 1 ? ' clip-rule="evenodd"' : '';
    const key = `${outer?.id}${rule}${path}`;
    let clip = this.clips.get(key);
    if (!clip) {
      clip = { id: `mfc${this.clips.size + 1}`, depth: (outer?.depth ?? 0) + 1 };
      this.clips.set(key, clip);
      const within = outer && outer.depth < MAX_CLIPS ? ` clip-path="url(#${outer.id})"` : '';
      this.define(`<clipPath id="${clip.id}"><path d="${path}"${rule}${within}/></clipPath>`);
    }
    this.dc.clip = clip;
  }

  // Output

  private grow(text: string) {
    this.size += text.length;
    if (this.size > MAX_OUTPUT) throw new Error('The metafile is too large.');
  }

  private define(text: string) {
    this.grow(text);
    this.defs.push(text);
  }

  /** An element: its tag, then its attributes from the first blank on, with what else belongs to it. */
  private write(tag: string, rest: string, transform = '') {
    this.grow(rest);
    const clip = this.dc.clip ? ` clip-path="url(#${this.dc.clip.id})"` : '';
    if (!transform) this.out.push(`<${tag}${clip}${rest}`);
    // A clip turns with its element, so a turned element is clipped from outside.
    else if (clip) this.out.push(`<g${clip}><${tag} transform="${transform}"${rest}</g>`);
    else this.out.push(`<${tag} transform="${transform}"${rest}`);
  }

  private draw(path: string, filled: boolean, stroked: boolean) {
    const mix = this.dc.mix === 9 ? ' style="mix-blend-mode:multiply"' : '';
    this.write('path', ` d="${path}"${filled ? this.fill() : ' fill="none"'}${stroked ? this.stroke() : ''}${mix}/>`);
  }

  /** A figure that stands for itself: part of the open path, or drawn at once. */
  private figure(text: string, filled: boolean, stroked = true) {
    if (this.path === null) return this.draw(text, filled, stroked);
    this.path += text;
    this.apart = true;
  }

  /** Goes on from the current position, in the open path or as a line of its own. */
  private goOn(text: string, to: readonly [number, number]) {
    const start = this.path === null || this.apart ? `M${this.points()(...this.dc.cur)}` : '';
    if (this.path === null) this.draw(start + text, false, true);
    else this.path += start + text;
    this.apart = false;
    this.dc.cur = [...to];
  }

  // Paths

  beginPath() {
    this.path = '';
    this.apart = true;
  }

  endPath() {
    if (this.path !== null) this.lastPath = this.path;
  }

  closeFigure() {
    if (!this.path) return;
    this.path += 'Z';
    this.apart = true;
  }

  abortPath() {
    this.path = null;
  }

  drawPath(filled: boolean, stroked: boolean) {
    const path = this.takePath();
    if (path) this.draw(path, filled, stroked);
  }

  private takePath(): string {
    const path = this.path ?? this.lastPath;
    this.path = null;
    return path;
  }

  // Figures; points are x and y in turn

  moveTo(x: number, y: number) {
    this.dc.cur = [x, y];
    this.apart = true;
  }

  lineTo(x: number, y: number) {
    this.goOn(`L${this.points()(x, y)}`, [x, y]);
  }

  linesTo(points: number[]) {
    if (points.length >= 2) this.goOn(linesText(this.points(), points, 'L'), lastPoint(points));
  }

  curvesTo(points: number[]) {
    const whole = points.slice(0, points.length - (points.length % 6));
    if (whole.length) this.goOn(curvesText(this.points(), whole), lastPoint(whole));
  }

  curves(points: number[]) {
    if (points.length < 8) return;
    const at = this.points();
    this.figure(`M${at(points[0]!, points[1]!)}${curvesText(at, points.slice(2))}`, false);
  }

  polyline(points: number[]) {
    if (points.length < 2) return;
    this.figure(linesText(this.points(), points), false);
    this.dc.cur = lastPoint(points);
  }

  polygons(figures: number[][], closed = true) {
    const at = this.points();
    const text = figures.filter(points => points.length).map(points => linesText(at, points) + (closed ? 'Z' : ''));
    if (text.length) this.figure(text.join(''), closed);
  }

  rectangle(box: Box, cornerWidth = 0, cornerHeight = 0) {
    const at = this.points();
    const round = cornerWidth && cornerHeight;
    this.figure(round ? roundBoxText(at, box, cornerWidth / 2, cornerHeight / 2) : boxText(at, box), true);
  }

  ellipse(box: Box) {
    this.figure(roundBoxText(this.points(), box, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY), true);
  }

  /** An arc runs counter-clockwise as it is seen, unless the state says otherwise. */
  private arcIn(box: Box, from: [number, number], to: [number, number]): Arc | null {
    const [a, b, c, d] = this.matrix();
    const turned = (a * d - b * c) * (this.mirror ? this.mirror.x * this.mirror.y : 1) < 0;
    return arcOf(box, from, to, (this.dc.arcDir === 2) === turned ? -1 : 1);
  }

  arc(kind: 'arc' | 'chord' | 'pie', box: Box, from: [number, number], to: [number, number]) {
    const arc = this.arcIn(box, from, to);
    if (!arc) return;
    const at = this.points();
    const end = kind === 'arc' ? '' : kind === 'chord' ? 'Z' : `L${at(...arc.center)}Z`;
    this.figure(`M${at(...arc.start)}${curvesText(at, arc.curves)}${end}`, kind !== 'arc');
  }

  arcTo(box: Box, from: [number, number], to: [number, number]) {
    const arc = this.arcIn(box, from, to);
    if (!arc) return;
    const at = this.points();
    this.goOn(`L${at(...arc.start)}${curvesText(at, arc.curves)}`, arc.end);
  }

  /** A box filled without an outline, in the colour or else in the current brush. */
  fillBox(box: Box, color?: string) {
    const path = boxText(this.points(), box);
    if (color) this.write('path', ` d="${path}" fill="${color}"/>`);
    else this.draw(path, true, false);
  }

  // Text and pictures

  text({ x, y, text: written, options, rect, advances }: TextRecord) {
    if (options & 2 && rect) this.fillBox(rect, this.dc.bk);
    if (!written) return;
    const { font, align, world, cur, text: color } = this.dc;
    const text = seenLetters(written, font);
    const [refX, refY] = align & 1 ? cur : [x, y];
    const [a, b, c, d, e, f] = this.matrix();
    const left = a * refX + c * refY + e;
    const top = b * refX + d * refY + f;

    const size = Math.abs(font.height) * Math.hypot(c, d) * (font.height > 0 ? 0.86 : 1) || 12;
    const drop = { 0: 0.83, 8: -0.2 }[align & 24] ?? 0;
    const anchor = { 6: 'middle', 2: 'end' }[align & 6] ?? 'start';

    const used = advances && advances.length >= text.length ? advances : undefined;
    const words = used && anchor === 'start' ? placedWords(text, used, left, Math.hypot(a, b)) : xmlEscape(text);

    const upsideDown = a * d - b * c < 0;
    const turn = world[1] || world[2] ? (Math.atan2(b, a) * 180) / Math.PI : 0;
    const angle = turn + (font.escapement / 10) * (upsideDown ? 1 : -1);
    const transforms: string[] = [];
    if (this.mirror) {
      // The picture is mirrored as a whole, its letters are not.
      const { x: mx, y: my } = this.mirror;
      const shift = `${svgNumber(mx < 0 ? 2 * left : 0)} ${svgNumber(my < 0 ? 2 * top : 0)}`;
      transforms.push(`translate(${shift}) scale(${mx} ${my})`);
    }
    if (angle) transforms.push(`rotate(${svgNumber(angle)} ${svgNumber(left)} ${svgNumber(top)})`);

    const lines = [font.underline && 'underline', font.strikeOut && 'line-through'].filter(Boolean).join(' ');
    this.write(
      'text',
      ` x="${svgNumber(left)}" y="${svgNumber(top + drop * size)}"` +
        ` font-family="${xmlEscape(font.face)}, Arial, sans-serif" font-size="${svgNumber(size)}"` +
        `${font.weight >= 600 ? ' font-weight="bold"' : ''}${font.italic ? ' font-style="italic"' : ''}` +
        `${lines ? ` text-decoration="${lines}"` : ''} text-anchor="${anchor}" fill="${color}"` +
        ` xml:space="preserve">${words}</text>`,
      transforms.join(' '),
    );

    if (align & 1 && used) {
      this.dc.cur = [refX + used.slice(0, text.length).reduce((sum, advance) => sum + advance, 0), refY];
    }
  }

  /** A bitmap file stretched to a box, whose size below 0 turns it over. */
  image(x: number, y: number, width: number, height: number, bmp: Uint8Array) {
    if (!bmp.length || !width || !height) return;
    const [a, b, c, d, e, f] = this.matrix();
    const [x1, y1] = [a * x + c * y + e, b * x + d * y + f];
    const [x2, y2] = [x1 + a * width + c * height, y1 + b * width + d * height];
    const flipX = x2 < x1;
    const flipY = y2 < y1;
    const box = [Math.min(x1, x2), Math.min(y1, y2), Math.abs(x2 - x1), Math.abs(y2 - y1)].map(svgNumber);
    const shift = `${svgNumber(flipX ? x1 + x2 : 0)} ${svgNumber(flipY ? y1 + y2 : 0)}`;
    this.write(
      'image',
      ` x="${box[0]}" y="${box[1]}" width="${box[2]}" height="${box[3]}" preserveAspectRatio="none"` +
        ` href="${bmpDataUrl(bmp)}"/>`,
      flipX || flipY ? `translate(${shift}) scale(${flipX ? -1 : 1} ${flipY ? -1 : 1})` : '',
    );
  }

  /** The picture as an SVG document in its real size. */
  document(x: number, y: number, width: number, height: number): string {
    const [w, h] = [svgNumber(width), svgNumber(height)];
    const [across, down] = [width, height].map(units => svgNumber(units / this.perInch));
    const body = this.mirror ? ['<g transform="', this.mirror.transform, '">', ...this.out, '</g>'] : this.out;
    return [
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${svgNumber(x)} ${svgNumber(y)} ${w} ${h}"`,
      ` width="${across}in" height="${down}in" preserveAspectRatio="none">`,
      this.defs.length ? `<defs>${this.defs.join('')}</defs>` : '',
      ...body,
      '</svg>',
    ].join('');
  }
}

function lastPoint(points: readonly number[]): [number, number] {
  return [points.at(-2)!, points.at(-1)!];
}

/** Letters that join or change their order, such as Arabic ones, can't be placed word by word. */
const JOINED = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** A text whose words begin where its letters' widths place them, each as wide as these, whatever font there is. */
function placedWords(text: string, widths: readonly number[], left: number, scale: number): string {
  const parts = JOINED.test(text) ? [text] : text.split(/(?<=\s)(?=\S)|(?<=\S)(?=\s)/);
  let at = 0;
  let x = left;
  const written = parts.map(part => {
    const width = widths.slice(at, at + part.length).reduce((sum, advance) => sum + advance, 0) * scale;
    const place = at > 0 && part.trim() ? ` x="${svgNumber(x)}"` : '';
    const length = part.trim() && width > 0 ? ` textLength="${svgNumber(width)}" lengthAdjust="spacingAndGlyphs"` : '';
    at += part.length;
    x += width;
    return place || length ? `<tspan${place}${length}>${xmlEscape(part)}</tspan>` : xmlEscape(part);
  });
  return written.join('');
}
