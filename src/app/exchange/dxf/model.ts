import type { Segments } from '../../core/types/index.ts';
import type { CadUnit } from './units.ts';

/** A layer of a CAD drawing. */
export interface DxfLayer {
  name: string;
  /** "#rrggbb" */
  color: string;
  on: boolean;
  frozen: boolean;
  locked: boolean;
  /** The linetype's name in capitals. */
  lt: string;
  /** Hundredths of a millimetre; less than 0 for the default. */
  lw: number;
  plot: boolean;
}

/** A text at its place; lengths in drawing units, y upwards. */
export interface DxfTextItem {
  x: number;
  y: number;
  h: number;
  /** Degrees, counter-clockwise. */
  rot: number;
  /** It lies with its face down. */
  mirrored?: boolean;
  text: string;
  halign: 'left' | 'center' | 'right';
  valign: 'baseline' | 'bottom' | 'middle' | 'top';
  /** What the text is wrapped to. */
  width?: number;
  /** How long a single line is that was fitted between two points. */
  span?: number;
  /** From one baseline to the next. */
  pitch?: number;
  /** How wide the letters are, 1 when absent. */
  wf?: number;
  font?: string;
}

interface Look {
  layer: string;
  color: string;
  lt: string;
  lw: number;
  /** Scale of the linetype. */
  lts: number;
  /** The insertion that it came from. */
  ins?: number;
}

export interface DxfPath extends Look {
  /** Drawing units, y upwards. */
  segs: Segments;
  /** A fill, plain or with a pattern by its number. */
  fill?: 'solid' | number;
  /** A line that is as wide as this in drawing units, whatever `lw` says. */
  width?: number;
  text?: undefined;
}

export interface DxfText extends Look {
  text: DxfTextItem;
}

export type DxfPrim = DxfPath | DxfText;

/** A block that was placed in the drawing. */
export interface DxfInsert {
  name: string;
  layer: string;
}

export interface Extents {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** A parsed CAD drawing. It never changes. */
export interface DxfModel {
  version: string;
  /** The code by which the file names its unit, 0 when it names none. */
  units: number;
  unit: CadUnit;
  metric: boolean;
  layers: DxfLayer[];
  /** Back to front. */
  prims: DxfPrim[];
  inserts: DxfInsert[];
  /** Dashes by linetype: more than 0 a dash, less a gap, 0 a dot. */
  ltypes: Readonly<Record<string, number[]>>;
  ltScale: number;
  ext: Extents;
  /** How many entities of which kinds are not shown. */
  skipped: Readonly<Record<string, number>>;
  /** The drawing is too large to be shown whole. */
  cut: boolean;
}
