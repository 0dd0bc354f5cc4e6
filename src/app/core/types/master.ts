import type { DataField } from './data.ts';
import type { Asset } from './doc.ts';
import type { ConnPoint, Geom } from './geom.ts';
import type { Point } from './geometry.ts';
import type {
  Behavior,
  Container,
  ControlHandle,
  RouteStyle,
  Shape,
  ShapeAction,
  ShapeEvents,
  TextBlock,
} from './shape.ts';
import type { SolutionData } from './solution.ts';
import type { QuickStyle, Style } from './style.ts';

/** A part of a group master; centre and size are fractions of the master's box. */
export interface MasterPart {
  x: number;
  y: number;
  w: number;
  h: number;
  geom: Geom;
  style?: Style;
  quick?: QuickStyle;
  beh?: Behavior;
  adj?: Record<string, number>;
  angle?: number;
  text?: string;
  textBlock?: TextBlock;
}

export interface Master {
  /** Built-in masters: a family, a dot and a name. */
  id: string;
  name: string;
  kind: 'shape' | 'line' | 'image';
  /** Size when dropped. */
  w: number;
  h: number;
  /** How many times larger the thing is that it shows from above; a symbol that only has a size on paper has none. */
  scale?: number;
  geom: Geom;
  /** A built-in master that was edited in the drawing: there, it is what the stencil gives. */
  edited?: boolean;
  /** Search words separated by blanks. */
  keywords?: string;
  prompt?: string;
  /** The built-in stencil that holds the master; set by the catalogue. */
  stencil?: string;
  text?: string;
  textRect?: 'preset' | [number, number, number, number];
  style?: Style;
  quick?: QuickStyle;
  adj?: Record<string, number>;
  conns?: 'none' | 'sides' | ConnPoint[];
  data?: DataField[];
  beh?: Behavior;
  cont?: Omit<Container, 'members'> & { members?: string[] };
  /**
   * Whether a part in a line passes on what it gets, as a valve or a contact does: without it the line is whole. Loads,
   * sources and devices, at which lines end, say false; of all others nobody knows it.
   */
  passes?: boolean;
  sol?: SolutionData;
  controls?: ControlHandle[];
  fx?: Record<string, string>;
  user?: Record<string, string>;
  cells?: Record<string, string>;
  actions?: ShapeAction[];
  events?: ShapeEvents;
  sub?: MasterPart[];
  /**
   * The shapes themselves: the one that the master places, then all that lies in it. Ids are known only among them. What
   * the fields above say is said there alone, not again in the first shape.
   */
  shapes?: Shape[];
  /** What the shapes need, in a master outside of drawings; a drawing keeps it with its own. */
  masters?: Record<string, Master>;
  assets?: Record<string, Asset>;
  /** Lines only, as the next four. */
  conn?: { route?: RouteStyle; dynamic?: boolean; textPos?: number; textOffset?: Point; poly?: boolean };
  /** Fractions; {0, 0} and {1, 0} when absent. */
  begin?: Point;
  end?: Point;
  route?: Point[];
  arc?: number;
}

export interface Stencil {
  id: string;
  name: string;
  category: string;
  masters: Master[];
  /** Built-in stencils: how the ids of all its masters begin. */
  prefix?: string;
  desc?: string;
  /** Left out of the category menu. */
  hidden?: boolean;
  /** User stencils: the file. */
  path?: string;
}
