import type { Point, Segments } from './geometry.ts';
import type { ColorRef } from './style.ts';

/** How a path takes its fill from the shape's fill. */
export type Tone = 'norm' | 'light' | 'lighter' | 'dark' | 'darker' | 'white' | 'text' | 'none' | 'line';

/** Colours and lines that a part has of its own. */
export interface PathLook {
  /** A fill colour of its own, in place of the tone's. */
  color?: ColorRef;
  strokeColor?: ColorRef;
  /** Points. */
  strokeW?: number;
  /** Line pattern number. */
  dash?: number;
  /**
   * The fill and line that the shape has as long as nobody chose others. With another fill the path shows that in place of
   * `color`, in its tone; with another line that in place of its own outline.
   */
  usual?: { fill: ColorRef; line?: { color: ColorRef; weight: number } };
  /** Stands on the shape's fill and can be seen there: white, on a light fill in the line's colour. */
  isMark?: boolean;
  /** Keeps its own `color` also on a coloured layer, such as the ports and lamps of a device. */
  isDetail?: boolean;
}

/** A path of a path geometry; coordinates are fractions of the box. */
export interface PathSpec extends PathLook {
  segs: Segments;
  /** False means unfilled. */
  fill?: boolean;
  /** False means without outline. */
  stroke?: boolean;
  /** Nothing of it is drawn for now, whatever it says besides. */
  isOff?: boolean;
  tone?: Tone;
}

export interface PresetGeom {
  t: 'preset';
  /** Name of the preset shape. */
  p: string;
}

export interface GenGeom {
  t: 'gen';
  /** Name of the generator. */
  g: string;
  p?: GenParams;
}

// biome-ignore lint/suspicious/noExplicitAny: each generator reads its own parameters
export type GenParams = Record<string, any>;

export interface PathGeom {
  t: 'path';
  paths: PathSpec[];
}

export interface IconGeom {
  t: 'icon';
  /** Width and height of the icon's grid. */
  vb: [number, number];
  els: { d: string; fill?: boolean; tone?: Tone }[];
  mode?: 'stroke' | 'fill';
  /** Line width in grid units, 2 when absent. */
  sw?: number;
}

export interface NoGeom {
  t: 'none';
}

/** Where a shape's outline comes from. */
export type Geom = PresetGeom | GenGeom | PathGeom | IconGeom | NoGeom;

/** A path ready to draw, in inches of the shape's own box. */
export interface ResolvedPath extends PathLook {
  segs: Segments;
  fill: boolean;
  stroke: boolean;
  tone: Tone;
}

export interface ConnPoint {
  /** Fractions of the box. */
  x: number;
  y: number;
  /** Unit vector pointing out of the shape; missing or null for a point without direction. */
  dir?: Point | null;
  kind?: 'in' | 'out' | 'inout';
  /** What the symbol calls this pin: a line to it stays there when the shape becomes another symbol with such a pin. */
  name?: string;
}

export interface TextRect {
  l: number;
  t: number;
  r: number;
  b: number;
  /** By how many points all letters are smaller there than their size, to stay within the outline. */
  less?: number;
}

/** Text that a generator places in the shape. */
export interface TextItem {
  x: number;
  y: number;
  w: number;
  h: number;
  /** Lines separated by line feeds. */
  text: string;
  /** Inches on the page: where it has a drawing scale, the text says what they stand for. */
  length?: number;
  /** Points, 10 when absent. */
  size?: number;
  bold?: boolean;
  italic?: boolean;
  /** "light" white, "dim" grey, "text" or nothing the shape's text colour, else a colour. */
  color?: ColorRef;
  align?: 'left' | 'center' | 'right';
  vAlign?: 'top' | 'middle' | 'bottom';
  /** Degrees about the centre of the item's box. */
  angle?: number;
  /** Stands upright whatever way the shape is turned. */
  isUpright?: boolean;
  /** Gives way to the shape's own text, which stands in the same place. */
  isTitle?: boolean;
  /** Stands on the shape's fill: white where that can be read better, and white text dark where it can't be read. */
  isOnFill?: boolean;
  /** The same on another colour than the shape's fill. */
  ground?: ColorRef;
  /** Never wrapped: letters that are wider than usual become smaller. */
  oneLine?: boolean;
  /** Wrapped between words, and smaller where its lines or words have no room in the item's box. */
  staysIn?: boolean;
  /** Items of a shape in the same list are all as much smaller as one of them has to be. */
  list?: string;
  /** The key of the shape data that it shows, or is the caption of. */
  field?: string;
}

export interface GeomHandle {
  pos: Point;
  /** Index in the list that the handle belongs to. */
  i: number;
}

/** A shape's geometry in inches of its own box, origin at the top-left corner. */
export interface ResolvedGeom {
  paths: ResolvedPath[];
  /** The rectangle that the shape's text is laid out in. */
  text: TextRect;
  /** How far to the sides the text may reach where a word needs more room than that. */
  textRoom?: { l: number; r: number };
  handles: GeomHandle[];
  cxn: ConnPoint[];
  extra?: { items: TextItem[] };
  /** The text stands on white, on a very light part of the shape, or on the page, whatever the shape's fill is. */
  onPaper?: boolean;
  /** The colour of the text as long as nobody has chosen one for the shape. */
  ink?: ColorRef;
}
