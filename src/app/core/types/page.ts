import type { DataField } from './data.ts';
import type { Point, Rect } from './geometry.ts';
import type { RouteStyle, Shape } from './shape.ts';
import type { ColorRef } from './style.ts';
import type { ThemeRef } from './theme.ts';

export interface Layer {
  id: string;
  name: string;
  visible: boolean;
  print: boolean;
  /** New shapes go onto every active layer. */
  active: boolean;
  lock: boolean;
  snap: boolean;
  glue: boolean;
  /** When set, shapes of the layer are drawn in it. */
  color: ColorRef | null;
  /** 0..1, applied with the colour. */
  transparency?: number;
}

export interface Guide {
  id: string;
  vertical: boolean;
  /** x of a vertical guide or a point, y of a horizontal one. */
  pos: number;
  /** A guide point, whose y is `py`. */
  point?: boolean;
  py?: number;
  angle?: number;
  pin?: number;
  layers?: string[];
}

export interface PrintSetup {
  /** A key of `PAPER`. */
  paper: string;
  w: number;
  h: number;
  landscape: boolean;
  fit?: string;
  fitW?: number;
  fitH?: number;
  /** Percent, when `fit` asks for a scale. */
  scale?: number;
  margins?: number;
  center?: boolean;
  gridlines?: boolean;
}

/** Settings of the page for routing, jumps and diagram types. */
export interface PageLayout {
  routeStyle?: RouteStyle;
  jumpStyle?: string;
  jumpOn?: string;
  /** Inches. */
  jumpSize?: number;
  spacing?: number;
  routeDir?: string;
  separate?: string | boolean;
  moveAway?: boolean;
  wallStyle?: string;
  dimUnits?: string;
  dimPrecision?: string;
  areaUnits?: string;
  areaPrecision?: string;
  org?: unknown;
  orgW?: number;
  orgH?: number;
  orgSpacing?: unknown;
  orgDivider?: boolean;
  orgFields?: unknown;
  /** The key of the field that says who somebody in the chart is. */
  orgNumber?: unknown;
  bs?: unknown;
  bsStyle?: unknown;
}

/** `page` inches on paper stand for `drawing` units of `unit`. */
export interface PageScale {
  page: number;
  drawing: number;
  unit: string;
}

export type GridMode = 'fine' | 'normal' | 'coarse' | 'fixed';

/** Rulers and grid; lengths in inches, origins from the page's bottom-left corner upwards. */
export interface RulerGrid {
  gridH?: GridMode;
  gridV?: GridMode;
  fixedH?: number;
  fixedV?: number;
  minH?: number;
  minV?: number;
  subH?: string;
  subV?: string;
  originX?: number;
  originY?: number;
  zeroX?: number;
  zeroY?: number;
}

export interface CommentReply {
  id?: string;
  author: string;
  /** ISO time. */
  date: string;
  text: string;
}

export interface Comment {
  id: string;
  shape?: string;
  author: string;
  initials: string;
  date: string;
  text: string;
  replies: CommentReply[];
  done?: boolean;
}

export interface Page {
  id: string;
  name: string;
  /** A background page. */
  bg: boolean;
  /** The background page shown behind this one. */
  backPage?: string;
  w: number;
  h: number;
  /** A key of `UNITS`. */
  units: string;
  /** The one that the page had before it got a drawing scale. */
  plainUnits?: string;
  print: PrintSetup;
  /** The page grows to hold its shapes. */
  autoSize: boolean;
  /** The page box from which it grew. */
  autoBase?: Rect;
  /** The page fits its drawing until somebody sets its size: how far that has moved on it since it was made to. */
  fitted?: Point;
  /** Every shape at any depth, by id. */
  shapes: Record<string, Shape>;
  /** Top-level shapes, back to front. */
  root: string[];
  layers: Layer[];
  guides: Guide[];
  layout: PageLayout;
  comments: Comment[];
  theme?: ThemeRef;
  scale?: PageScale;
  rg?: RulerGrid;
  fill?: ColorRef;
  fx?: Record<string, string>;
  user?: Record<string, string>;
  cells?: Record<string, string>;
  /** What the page shows, for those who can't see it. */
  alt?: { title?: string; desc?: string };
  /** Set by the user. */
  readingOrder?: string[];
  /** The zoom, and the page point in the middle of the window, that a read drawing asks for. */
  view?: { zoom: number; cx: number; cy: number };
  /** Shape data of the page itself. */
  data?: DataField[];
  dv?: unknown;
  /** A page on which a master is edited: the master, the page to return to, the user stencil that holds it. */
  masterEdit?: string;
  masterBack?: string;
  masterStencil?: string;
}
