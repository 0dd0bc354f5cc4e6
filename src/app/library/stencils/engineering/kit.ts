import {
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  type PathSource,
  pathGeom,
} from '../../../core/catalogue/master.ts';
import type { ConnPoint, LineStyle, Master, Style } from '../../../core/types/index.ts';
import { rounded } from '../../../lib/round.ts';
import { keywords, point } from '../master-parts.ts';
import { hitArea } from '../plans/figures.ts';
import { fitted } from '../plans/fit.ts';
import { signed } from '../plans/recipes.ts';
import { growingAway, labelBeside } from './label.ts';

export { outlineOnly as outlinePath, planCircle as circleD, planRect as rectD } from '../plans/figures.ts';

const INK = '#111111';
const look = (fill: Style['fill']): Style => ({
  fill,
  line: { color: INK, weight: 0.75 },
  char: { size: 8, color: INK },
  // Small things have no room for margins.
  block: { marginL: 0, marginR: 0, marginT: 0, marginB: 0 },
});

/** Closed figures are white and cover what lies under them. */
export const WHITE_STYLE = look({ type: 'solid', color: '#ffffff' });
/** Nothing but lines. */
export const OUTLINE_STYLE = look({ type: 'none' });

export const withLetters = (style: Style, char: Style['char']): Style => ({ ...style, char: { color: INK, ...char } });

/** Solid in the colour of the text: arrowheads, dots and plates. */
export const inkPath = (d: string): PathSource => ({ d, tone: 'text', stroke: false });

/** A hole in a body. */
export const holePath = (d: string): PathSource => ({ d, tone: 'white' });

/** The solid head of an arrow from the first place to the second. */
export function arrowHead(fromX: number, fromY: number, x: number, y: number, length = 5): PathSource {
  const distance = Math.hypot(x - fromX, y - fromY);
  const [dx, dy] = [((x - fromX) / distance) * length, ((y - fromY) / distance) * length];
  const corner = (side: number) => `${rounded(x - dx - side * dy, 2)} ${rounded(y - dy + side * dx, 2)}`;
  return inkPath(`M${x} ${y}L${corner(0.4)}L${corner(-0.4)}Z`);
}

/** A straight arrow with a solid head. */
export const arrow = (fromX: number, fromY: number, x: number, y: number, length?: number): PathSource[] => [
  `M${fromX} ${fromY}L${x} ${y}`,
  arrowHead(fromX, fromY, x, y, length),
];

const SIDES = { L: 'left', R: 'right', T: 'up', B: 'down' } as const;

/**
 * Connection points in the units of a grid: "L6 L18 R12" lie on the left and right edges, so far below the top; "T20" and "B20"
 * lie so far from the left. "L30@11" looks to the left too, but lies 11 from the left edge.
 */
export function gridPoints(gridW: number, gridH: number, places: string): ConnPoint[] {
  return places.split(' ').map(place => {
    const side = place[0] as keyof typeof SIDES;
    const [along = 0, across] = place.slice(1).split('@').map(Number);
    const lies = side === 'L' || side === 'R';
    const depth = across ?? (side === 'L' || side === 'T' ? 0 : lies ? gridW : gridH);
    return point((lies ? depth : along) / gridW, (lies ? along : depth) / gridH, SIDES[side]);
  });
}

type Grid = readonly [w: number, h: number];

export interface SymbolOptions extends MasterOptions {
  /** Inches, in place of the usual scale of the stencil. */
  size?: readonly [w: number, h: number];
}

/**
 * Makes the symbols of one stencil: figures on a grid with their connection points (see `gridPoints`). What a symbol is called
 * stands beside it, or `inside` where the figure leaves room for that.
 */
export const stencilMasterMaker =
  (
    prefix: string,
    words: string,
    usual: Style,
    { perInch = 50, inside = false, isOpen = false, hasSigns = false, ...common }: MakerOptions = {},
  ) =>
  (key: string, name: string, grid: Grid, points: string, paths: PathSource[], options: SymbolOptions = {}): Master => {
    const { size: [w, h] = [grid[0] / perInch, grid[1] / perInch], ...given } = { ...common, ...options };
    const figure = pathGeom(...grid, ...paths);
    const conns = gridPoints(...grid, points);
    const all = { kw: keywords(words, name), conns, style: usual, ...given };
    const placed = (): MasterOptions => standingUpright(textPlaced());
    const textPlaced = (): MasterOptions => {
      if (Array.isArray(all.textRect)) return { ...all, style: growingAway(all.textRect, all.style) };
      if (all.text !== undefined) return all;
      const room = inside ? fitted(figure, w, h, all).textRect : undefined;
      return inside && !isBelow(room)
        ? { ...all, ...(room && { textRect: room }) }
        : { ...all, ...labelBeside(figure, conns, w, h, all.style) };
    };
    const isLines = all.style.fill?.type === 'none' || figure.paths.every(({ fill }) => !fill);
    const geom = isLines && !isOpen ? pathGeom(...grid, hitArea(...grid), ...paths) : figure;
    const master = makeMaster(`${prefix}.${key}`, name, geom, w, h, placed());
    return hasSigns && all.text ? signed(master, labelBeside(figure, conns, w, h, all.style).textRect) : master;
  };

/** Letters in a symbol and what stands beside it are read as they are when it is turned; a long text needs its room. */
function standingUpright(options: MasterOptions): MasterOptions {
  const { textRect, text, beh } = options;
  const [l, t, r, b] = Array.isArray(textRect) ? textRect : [0, 0, 1, 1];
  const isBeside = l + r <= 0 || l + r >= 2 || t + b <= 0 || t + b >= 2;
  const isShort = typeof text === 'string' && text.split('\n').every(line => line.length <= 3);
  return isBeside || isShort ? { ...options, beh: { ...beh, upright: true } } : options;
}

const isBelow = (room: Master['textRect']) => Array.isArray(room) && room[1] >= 1;

interface MakerOptions extends MasterOptions {
  /** Grid units to an inch. */
  perInch?: number;
  inside?: boolean;
  /** The letters in a symbol tell what it is: they stay when it gets a name. */
  hasSigns?: boolean;
  /** The pointer finds nothing but the lines of the symbols; others that are only lines are grabbed anywhere in their box. */
  isOpen?: boolean;
}

/** A connector of the engineering stencils: thin, dark and without arrows unless `line` says otherwise. */
export const engineeringLine = (
  id: string,
  name: string,
  kw: string,
  line?: LineStyle,
  options?: MasterOptions,
): Master =>
  makeLineMaster(id, name, 1.5, {
    kw,
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color: INK, weight: 0.75, beginArrow: 0, endArrow: 0, ...line }, char: { size: 8 } },
    ...options,
  });
