/** Affine matrix: x' = a x + c y + e, y' = b x + d y + f. */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];

/** The matrix that applies `first`, then `second`. */
export function compose(first: Matrix, second: Matrix): Matrix {
  const [a, b, c, d, e, f] = first;
  const [g, h, i, j, k, l] = second;
  return [a * g + b * i, a * h + b * j, c * g + d * i, c * h + d * j, e * g + f * i + k, e * h + f * j + l];
}

export interface Pen {
  type: 'pen';
  /** Bits of the Windows pen: dashes in the low 4, cap in 0xF00, join in 0xF000; 5 draws nothing. */
  style: number;
  width: number;
  color: string;
  /** One device pixel wide, whatever the scale. */
  cosmetic: boolean;
  /** Dashes and gaps of its own. */
  dashes?: readonly number[];
}

export interface Brush {
  type: 'brush';
  /** 0 solid, 1 hollow, 2 hatched, 3, 5 and 6 a bitmap. */
  style: number;
  color: string;
  hatch?: number;
  /** A whole bitmap file. */
  bmp?: Uint8Array;
  /** The bitmap is drawn in the colour of texts on that of their background. */
  inTextColors?: boolean;
}

export interface Font {
  type: 'font';
  /** Above 0 the height of a cell, below 0 that of the characters. */
  height: number;
  weight: number;
  italic: boolean;
  underline: boolean;
  strikeOut: boolean;
  face: string;
  /** The number of its character set, 0 for Latin. */
  charset: number;
  /** Tenths of a degree, counter-clockwise. */
  escapement: number;
}

export type GraphicsObject = Pen | Brush | Font;

export interface Clip {
  id: string;
  /** How many clips it stands within, itself included. */
  depth: number;
}

/** The state of the Windows graphics interface that the next record draws with. */
export interface MetafileDC {
  pen: Pen;
  brush: Brush;
  font: Font;
  text: string;
  bk: string;
  /** 1 transparent, 2 opaque. */
  bkMode: number;
  /** 1 alternate, 2 winding. */
  fill: number;
  /** 9: colours mix as inks do. */
  mix: number;
  align: number;
  mapMode: number;
  wOrg: [number, number];
  wExt: [number, number];
  vOrg: [number, number];
  vExt: [number, number];
  world: Matrix;
  /** What everything drawn is clipped by. */
  clip: Clip | null;
  cur: [number, number];
  /** 1 counter-clockwise, 2 clockwise. */
  arcDir: number;
}

const pen = (color: string, style = 0): Pen => ({ type: 'pen', style, width: 1, color, cosmetic: true });
const brush = (color: string, style = 0): Brush => ({ type: 'brush', style, color });
const font = (face: string, height: number, weight = 400): Font => ({
  type: 'font',
  height,
  weight,
  italic: false,
  underline: false,
  strikeOut: false,
  face,
  charset: 0,
  escapement: 0,
});

/** Objects that every metafile may select without creating them. */
export const STOCK_OBJECTS: Readonly<Record<number, GraphicsObject>> = {
  0: brush('#ffffff'),
  1: brush('#c0c0c0'),
  2: brush('#808080'),
  3: brush('#404040'),
  4: brush('#000000'),
  5: brush('#ffffff', 1),
  6: pen('#ffffff'),
  7: pen('#000000'),
  8: pen('#000000', 5),
  10: font('Courier New', 12),
  11: font('Courier New', 12),
  12: font('Arial', 12),
  13: font('Arial', 16, 700),
  17: font('Segoe UI', 11),
  18: brush('#ffffff'),
  19: pen('#000000'),
};

export const newDeviceState = (): MetafileDC => ({
  pen: pen('#000000'),
  brush: brush('#ffffff'),
  font: font('Arial', 12),
  text: '#000000',
  bk: '#ffffff',
  bkMode: 2,
  fill: 1,
  mix: 13,
  align: 0,
  mapMode: 1,
  wOrg: [0, 0],
  wExt: [1, 1],
  vOrg: [0, 0],
  vExt: [1, 1],
  world: IDENTITY,
  clip: null,
  cur: [0, 0],
  arcDir: 1,
});
