import type { DataField, DataLink } from './data.ts';
import type { ConnPoint, Geom } from './geom.ts';
import type { Point } from './geometry.ts';
import type { SolutionData } from './solution.ts';
import type { QuickStyle, Style, StyleRefs } from './style.ts';
import type { RichText } from './text.ts';

export type ShapeKind = 'shape' | 'line' | 'group' | 'image' | 'guide';

export type RouteStyle =
  'rightAngle' | 'straight' | 'curved' | 'centerToCenter' | 'flowchart' | 'tree' | 'org' | 'simple';

/** A glued end. Neither `point` nor `rel` means glue to the whole shape. */
export interface ConnEnd {
  shape: string;
  /** Index of the target's connection point. */
  point?: number;
  /** Fractions of the target's box. */
  rel?: Point;
  /** It is held there only for the bends that the user gave the line, and as long as these stay. */
  held?: boolean;
}

export interface Conn {
  route: RouteStyle;
  /** Routed, and routed again when something moves. */
  dynamic?: boolean;
  /** May jump over other lines. */
  jumps?: boolean;
  /** Fraction of the route at which the text sits, 0.5 when absent. */
  textPos?: number;
  /** The program chose that place, and chooses another one when something gets in the way. */
  textFree?: boolean;
  /** The text is broken into lines of so many inches, since the line is shorter than its words. */
  textWidth?: number;
  textOffset?: Point;
  /** Route points set by hand. */
  manual?: Point[];
  /** The line keeps its bends. */
  poly?: boolean;
  begin?: ConnEnd;
  end?: ConnEnd;
}

/** The way that a connector left for a shape, and takes again when it can. */
export interface FormerWay {
  /** In the parent's coordinates. */
  route: Point[];
}

export interface Container {
  /** "cff" is the frame of a cross-functional flowchart. */
  kind: 'container' | 'list' | 'swimlane' | 'cff';
  members: string[];
  heading?: 'top' | 'left' | 'right' | 'bottom' | 'none';
  /** Inches, 0.3 when absent. */
  headingSize?: number;
  /** Inches. */
  margin?: number;
  autoResize?: 'expand' | 'fit' | 'none';
  locked?: boolean;
  /** Look 1..14. */
  style?: number;
  listDir?: 'v' | 'h';
  /** Inches. */
  listSpacing?: number;
  /** False keeps the members' own size across the list. */
  listFill?: boolean;
}

/** The own text block in fractions of the box; the angle in degrees. */
export interface TextBlock {
  x: number;
  y: number;
  w: number;
  h: number;
  angle?: number;
  /** How much farther to the sides a word may reach that needs more room. */
  reach?: { l: number; r: number };
}

export interface ControlHandle {
  name: string;
  /** Inches from the left and bottom edge of the box. */
  x: number;
  y: number;
  xCon?: number;
  yCon?: number;
  prompt?: string;
  /** The shape that the handle is glued to. */
  glue?: ConnEnd;
}

export interface ShapeAction {
  name?: string;
  /** A formula. */
  action: string;
  menu: string;
  checked?: boolean;
  disabled?: boolean;
  flyout?: boolean;
  sep?: boolean;
  tag?: string;
}

/** Formulas run on events. */
export interface ShapeEvents {
  dblClick?: string;
  drop?: string;
  xfmod?: string;
}

export interface Hyperlink {
  id: string;
  address?: string;
  sub?: string;
  desc?: string;
  newWindow?: boolean;
  isDefault?: boolean;
  /** A formula or an event wrote the address, which may carry away what it is made of. */
  isMade?: boolean;
}

export type ProtectionKey =
  | 'width'
  | 'height'
  | 'aspect'
  | 'x'
  | 'y'
  | 'rotate'
  | 'begin'
  | 'end'
  | 'select'
  | 'delete'
  | 'text'
  | 'format'
  | 'group'
  | 'themeColors'
  | 'themeEffects'
  | 'crop'
  | 'vertices';

export type Protection = Partial<Record<ProtectionKey, boolean>>;

export interface Behavior {
  keepAspect?: boolean;
  noResize?: boolean;
  /** Made by the Text tool. */
  isTextBox?: boolean;
  textAutoHeight?: boolean;
  /** The height in inches that the user gave a shape which follows its text: it grows beyond that, and never below. */
  leastHeight?: number;
  /**
   * The text keeps to its outline on all sides: its letters give way, and the shape grows with it. So is every text that was
   * typed or made larger since there is this rule; older ones stay as they were set.
   */
  keepsTextIn?: boolean;
  /** The box gets wider with its text, as far as the page has room. */
  textWidens?: boolean;
  /** The text is not wrapped. */
  textAutoWidth?: boolean;
  /**
   * One line is drawn, cut off with "…" at its box; all of the text stands there while it is typed. "only": it has no
   * other line, and Enter ends the typing; "first": the first of several.
   */
  oneLine?: 'only' | 'first';
  hideText?: boolean;
  /** The text stays upright. */
  upright?: boolean;
  /** False: a click selects members first. */
  selectGroupFirst?: boolean;
  groupOnly?: boolean;
  /** False: typing on the group edits a member's text. */
  groupTextEdit?: boolean;
  groupData?: 'behind' | 'front' | 'hide';
  snapMembers?: boolean;
  acceptDrop?: boolean;
  dblClick?: 'text' | 'none' | 'openGroup' | 'hyperlink' | 'properties' | 'page';
  dblClickPage?: string;
  placeStyle?: 'route' | 'noRoute';
  noAutoConnect?: boolean;
}

export interface ImageSpec {
  /** Id in the document's assets. */
  asset: string;
  /** Fractions cut away on each side. */
  crop?: { l: number; t: number; r: number; b: number };
  /** The picture frame in fractions of the shape. */
  box?: { x: number; y: number; w: number; h: number };
  /** Clipped to the ellipse in the frame. */
  round?: boolean;
  brightness?: number;
  contrast?: number;
  recolor?: 'gray' | 'sepia';
  transparency?: number;
}

/** The callout moves with its target. */
export interface Callout {
  target?: string;
  dx?: number;
  dy?: number;
}

/** The shape follows a connection point of another. */
export interface Glue2D {
  shape: string;
  /** The target's connection point. */
  point: number;
  /** The shape's own connection point. */
  from: number;
}

/** A two-dimensional shape with a begin and an end, both in its own box. */
export interface OneD {
  b: Point;
  e: Point;
  begin?: ConnEnd;
  end?: ConnEnd;
}

/** Glue to guides: ids for the ends of a line, or a place along the box for a two-dimensional shape. */
export interface GuideGlue {
  begin?: string;
  end?: string;
  x?: { g: string; at: number };
  y?: { g: string; at: number };
}

/** A row of a raw geometry section: its type, its index and its cells by letter. */
export interface VgeomRow {
  t: string;
  ix: number;
  v: Record<string, number>;
}

/** A geometry section as it was read from a Visio file. */
export interface VgeomSection {
  /** From 1. */
  n: number;
  noFill?: boolean;
  noLine?: boolean;
  noShow?: boolean;
  rows: VgeomRow[];
}

export interface Shape {
  /** "s" and a number, unique in the document. */
  id: string;
  kind: ShapeKind;
  name: string;
  /** The master that gives what the shape doesn't set itself. */
  master?: string;
  /** For a member of a group: the part of the group's master that it was made from. */
  part?: string;
  /** The pin in the parent's coordinates; for a line the top-left corner of its route. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** The pin in fractions of the box, 0.5 when absent. */
  locX?: number;
  locY?: number;
  /** Degrees, counter-clockwise. */
  angle?: number;
  flipX?: boolean;
  flipY?: boolean;
  /** The group that the shape belongs to. */
  parent?: string;
  /** Members of a group, back to front. */
  children?: string[];
  hidden?: boolean;
  geom?: Geom;
  adj?: Record<string, number>;
  vgeom?: VgeomSection[];
  style?: Style;
  styleRefs?: StyleRefs;
  quick?: QuickStyle;
  text?: RichText;
  /** Somebody has typed the text though it is the one that the master gives: it stays when that gives another one. */
  ownText?: boolean;
  textBlock?: TextBlock;
  conns?: ConnPoint[];
  controls?: ControlHandle[];
  data?: DataField[];
  user?: Record<string, string>;
  cells?: Record<string, string>;
  /** Formulas by cell name, without the leading "=". */
  fx?: Record<string, string>;
  actions?: ShapeAction[];
  events?: ShapeEvents;
  links?: Hyperlink[];
  layers?: string[];
  prot?: Protection;
  beh?: Behavior;
  /** Screen tip. */
  tip?: string;
  alt?: { title?: string; desc?: string };
  image?: ImageSpec;
  cont?: Container;
  /** The container that lists this shape. */
  memberOf?: string;
  callout?: Callout;
  glue2d?: Glue2D;
  gg?: GuideGlue;
  oneD?: OneD;
  /** Lines only, as the next five. */
  conn?: Conn;
  /** In the parent's coordinates. */
  begin?: Point;
  end?: Point;
  /** From begin to end, both included. */
  route?: Point[];
  /** How a connector ran before it made way. */
  former?: FormerWay;
  /** How far the apex of a two-point line lies from its chord. */
  arc?: number;
  sol?: SolutionData;
  dlink?: DataLink;
  /** Id of the data graphic shown. */
  dg?: string;
  /** Number of comments attached. */
  comments?: number;
}
