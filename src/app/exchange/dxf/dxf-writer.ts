/*
 * Turns lines, filled areas and texts of a page into the text of an ASCII DXF file. Each add
 * method moves its points from page inches, with y down, to drawing units, with y up, widens the
 * extents and stores the entity as finished text. Adding also notes the layer, from which the
 * layer table is later made, so `file` has to come after everything is added.
 */
import type { Layer, Page, Point } from '../../core/types/index.ts';
import { BLACK, nearestAci } from './colors.ts';
import type { DrawnText } from './drawn-texts.ts';
import type { Extents } from './model.ts';
import { escaped } from './text-codes.ts';
import type { CadUnit } from './units.ts';

/** A group code and its value, in turn. */
type Groups = readonly (string | number)[];

/** Codes whose values are whole numbers. */
const INTEGERS = [
  [60, 99],
  [170, 179],
  [270, 289],
  [370, 409],
  [1060, 1071],
] as const;

/**
 * Numbers under integer codes are rounded; others get at most six decimals and keep a decimal
 * point.
 */
function valueText(code: number, value: string | number): string {
  if (typeof value === 'string') return value;
  if (INTEGERS.some(([from, to]) => code >= from && code <= to)) return String(Math.round(value));
  // So 2.5 gives "2.5", 3 gives "3.000000", then "3." and "3.0", and -0.0000001 would end as
  // "-0.0", which loses its sign below.
  const text = value.toFixed(6).replace(/0+$/, '').replace(/\.$/, '.0');
  return text === '-0.0' ? '0.0' : text;
}

/**
 * Takes codes and values by twos, so an odd count would shift every later pair. The text ends with
 * a line break, which lets callers join the pieces directly.
 */
function lines(groups: Groups): string {
  let text = '';
  for (let i = 0; i < groups.length; i += 2) {
    const code = groups[i] as number;
    text += `${String(code).padStart(3)}\r\n${valueText(code, groups[i + 1]!)}\r\n`;
  }
  return text;
}

const LONGEST_NAME = 255;

/** A page layer's name as one of a DXF file may be. */
export function dxfLayerName(name: string): string {
  // A run of forbidden characters becomes one underscore: "Walls: new" gives "Walls_new". A name
  // of which nothing is left falls back to layer 0.
  const allowed = name.replace(/[<>/\\":;?*|=\x60,\s]+/g, '_').replace(/^_+|_+$/g, '');
  return allowed.slice(0, LONGEST_NAME) || '0';
}

/**
 * Units missing here are declared as inches in the header.
 */
const CODES: Partial<Record<CadUnit, number>> = { in: 1, mm: 4, cm: 5, m: 6, km: 7 };

export type Linetype = 'DASHED' | 'DOT' | 'DASHDOT' | 'DIVIDE' | 'PHANTOM';

/** Dashes and gaps, less than 0, in eighths of a page inch. */
const LINETYPES: readonly (readonly [name: string, description: string, dashes: readonly number[]])[] = [
  ['CONTINUOUS', 'Solid line', []],
  ['DASHED', 'Dashed __ __ __', [2, -1]],
  ['DOT', 'Dotted . . . .', [0, -1]],
  ['DASHDOT', 'Dash dot __ . __ .', [2, -1, 0, -1]],
  ['DIVIDE', 'Divide __ . . __', [2, -1, 0, -1, 0, -1]],
  ['PHANTOM', 'Phantom ___ __ __ ___', [5, -1, 2, -1, 2, -1]],
];

/** How an entity looks: its layer, its colour by index, and its linetype where it isn't solid. */
export interface Pen {
  /**
   * Expected as `dxfLayerName` returns it, since `tables` finds the page layer by comparing with
   * that.
   */
  layer: string;
  color: number;
  linetype?: Linetype;
}

/**
 * An undefined neighbour counts as different, so the first point of a line is always kept.
 */
const isSame = (p: Point, q: Point | undefined): boolean => q !== undefined && Math.hypot(p.x - q.x, p.y - q.y) <= 1e-9;

/** Collects the entities of a page and makes a DXF file of them. */
export class DxfWriter {
  private readonly entities: string[] = [];
  private readonly layers = new Set(['0']);
  /**
   * Inside out until a point is added, by which `file` recognises an empty drawing.
   */
  private ext: Extents = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity };

  constructor(
    private readonly page: Pick<Page, 'w' | 'h' | 'layers'>,
    private readonly unit: CadUnit,
    /** Drawing units for each page inch. */
    private readonly scale: number,
  ) {}

  /**
   * On a page 10 inches high with 25.4 units an inch, y = 2 becomes 203.2.
   */
  private place({ x, y }: Point): Point {
    return { x: x * this.scale, y: (this.page.h - y) * this.scale };
  }

  private widen({ x, y }: Point): void {
    const { x0, y0, x1, y1 } = this.ext;
    this.ext = { x0: Math.min(x0, x), y0: Math.min(y0, y), x1: Math.max(x1, x), y1: Math.max(y1, y) };
  }

  /**
   * The default colour and a solid line are left out, so the entity takes them from its layer.
   */
  private add(type: string, { layer, color, linetype }: Pen, groups: Groups): void {
    this.layers.add(layer);
    const look = [...(linetype ? [6, linetype] : []), ...(color === BLACK ? [] : [62, color])];
    this.entities.push(lines([0, type, 8, escaped(layer), ...look, ...groups]));
  }

  /** Straight lines through points of the page. */
  addPoints(points: readonly Point[], closed: boolean, pen: Pen): void {
    const placed: Point[] = [];
    for (const p of points.map(point => this.place(point))) if (!isSame(p, placed.at(-1))) placed.push(p);
    // The closed flag draws the last side, so a square given as five points keeps four vertices.
    if (closed && placed.length > 1 && isSame(placed[0]!, placed.at(-1))) placed.pop();
    const [first, second] = placed;
    if (!first || !second) return;
    for (const p of placed) this.widen(p);
    if (placed.length === 2 && !closed) {
      this.add('LINE', pen, [10, first.x, 20, first.y, 30, 0, 11, second.x, 21, second.y, 31, 0]);
      return;
    }
    const layer = escaped(pen.layer);
    // Vertices are entities of their own, each with the layer, and SEQEND must end them.
    const vertices = placed.flatMap(({ x, y }) => [0, 'VERTEX', 8, layer, 10, x, 20, y, 30, 0]);
    const start = [66, 1, 10, 0, 20, 0, 30, 0, 70, closed ? 1 : 0];
    this.add('POLYLINE', pen, [...start, ...vertices, 0, 'SEQEND', 8, layer]);
  }

  /** A filled area, all of which can be seen from its first point. */
  addArea(points: readonly Point[], pen: Pen): void {
    const [first, ...others] = points.map(point => this.place(point));
    // Makes a fan of triangles: A, B, C, D gives ABC and ACD. The first turn has no previous point
    // and draws nothing. SOLID wants four corners, so the last is repeated.
    for (const [i, end] of others.entries()) {
      const start = others[i - 1];
      if (!first || !start) continue;
      const corners = [first, start, end, end];
      for (const p of corners) this.widen(p);
      this.add(
        'SOLID',
        pen,
        corners.flatMap(({ x, y }, k) => [10 + k, x, 20 + k, y, 30 + k, 0]),
      );
    }
  }

  addText({ text, at, size, angle, align }: DrawnText, pen: Pen): void {
    if (!text.trim()) return;
    const p = this.place(at);
    this.widen(p);
    // Size is in points: 72 at 25.4 units an inch gives a height of 17.78. Vertical alignment is
    // to the middle, for which readers use the second point, code 11.
    this.add('TEXT', pen, [
      ...[10, p.x, 20, p.y, 30, 0, 40, (size / 72) * 0.7 * this.scale, 1, escaped(text)],
      ...(angle ? [50, angle] : []),
      ...(align === 'left' ? [] : [72, align === 'center' ? 1 : 2]),
      ...[11, p.x, 21, p.y, 31, 0, 73, 2],
    ]);
  }

  /** The file. `layerColor` gives the colour of a page layer as "#rrggbb", if it has one. */
  file(layerColor: (layer: Layer) => string | undefined): string {
    const { w, h } = this.page;
    const corner = { x: w * this.scale, y: h * this.scale };
    // Without any entity the extents are those of the page.
    const { x0, y0, x1, y1 } = this.ext.x0 <= this.ext.x1 ? this.ext : { x0: 0, y0: 0, x1: corner.x, y1: corner.y };
    const code = CODES[this.unit] ?? 1;
    const header = [
      ...[9, '$ACADVER', 1, 'AC1009', 9, '$INSBASE', 10, 0, 20, 0, 30, 0],
      ...[9, '$EXTMIN', 10, x0, 20, y0, 30, 0, 9, '$EXTMAX', 10, x1, 20, y1, 30, 0],
      ...[9, '$LIMMIN', 10, 0, 20, 0, 9, '$LIMMAX', 10, corner.x, 20, corner.y],
      ...[9, '$LTSCALE', 40, 1, 9, '$INSUNITS', 70, code, 9, '$MEASUREMENT', 70, code === 1 ? 0 : 1],
    ];
    const sections = [
      ['HEADER', lines(header)],
      ['TABLES', this.tables(layerColor)],
      ['BLOCKS', ''],
      ['ENTITIES', this.entities.join('')],
    ] as const;
    const text = sections.map(
      ([name, content]) => `${lines([0, 'SECTION', 2, name])}${content}${lines([0, 'ENDSEC'])}`,
    );
    return `${text.join('')}${lines([0, 'EOF'])}`;
  }

  private tables(layerColor: (layer: Layer) => string | undefined): string {
    const table = (name: string, entries: readonly Groups[]) => [
      ...[0, 'TABLE', 2, name, 70, entries.length],
      ...entries.flat(),
      ...[0, 'ENDTAB'],
    ];
    // At 25.4 units an inch this is 3.175, so DASHED has a dash of 6.35, a gap of -3.175 and a
    // pattern length of 9.525.
    const dash = this.scale / 8;
    const linetypes = LINETYPES.map(([name, description, dashes]) => [
      ...[0, 'LTYPE', 2, name, 70, 0, 3, description, 72, 65, 73, dashes.length],
      ...[40, dashes.reduce((sum, length) => sum + Math.abs(length), 0) * dash],
      ...dashes.flatMap(length => [49, length * dash]),
    ]);
    const layers = [...this.layers].map(name => {
      // Of page layers whose names become the same, the first sets colour, lock and visibility.
      const layer = this.page.layers.find(other => dxfLayerName(other.name) === name);
      const color = layer && layerColor(layer);
      const index = color ? nearestAci(color) : BLACK;
      // Flag 4 locks a layer, and a negative colour turns it off.
      return [
        ...[0, 'LAYER', 2, escaped(name), 70, layer?.lock ? 4 : 0],
        ...[62, layer?.visible === false ? -index : index, 6, 'CONTINUOUS'],
      ];
    });
    // A fixed height of 0 leaves each text its own.
    const style = [
      ...[0, 'STYLE', 2, 'STANDARD', 70, 0, 40, 0, 41, 1, 50, 0, 71, 0, 42, 0.2 * this.scale, 3, 'txt', 4, ''],
    ];
    return lines([...table('LTYPE', linetypes), ...table('LAYER', layers), ...table('STYLE', [style])]);
  }
}
