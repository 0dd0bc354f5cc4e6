import { type MasterOptions, makeLineMaster } from '../../core/catalogue/master.ts';
import type { ColorRef, ConnPoint, LineStyle, Master, Style } from '../../core/types/index.ts';

/** Search words of a stencil, those of one of its masters and that master's name. */
export const keywords = (words: string, name: string, further = ''): string =>
  [words, further, name.toLowerCase()].filter(Boolean).join(' ');

const OUTWARD = { up: { x: 0, y: -1 }, right: { x: 1, y: 0 }, down: { x: 0, y: 1 }, left: { x: -1, y: 0 } };

/** A connection point at fractions of the box. */
export const point = (x: number, y: number, side: keyof typeof OUTWARD): ConnPoint => ({ x, y, dir: OUTWARD[side] });

/** The four sides of an outline that does not fill its box. */
export const sidePoints = (left: number, right: number, top = 0, bottom = 1): ConnPoint[] => [
  point(0.5, top, 'up'),
  point(right, 0.5, 'right'),
  point(0.5, bottom, 'down'),
  point(left, 0.5, 'left'),
];

/** For symbols with a sign inside: their text stands below. */
export const textBelow = (style?: Style): MasterOptions => ({
  textRect: [-1, 1, 2, 1.6],
  style: { ...style, block: { vAlign: 'top' } },
});

/** A connector with the thin dark line and the arrow that process diagrams share, unless `line` says otherwise. */
export const flowLine = (id: string, name: string, kw: string, line?: LineStyle, options?: MasterOptions): Master =>
  makeLineMaster(id, name, 1.5, {
    kw,
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color: '@dk1', weight: 0.75, endArrow: 4, ...line }, char: { size: 8 } },
    ...options,
  });

/** A line icon with its text below. */
export const iconStyle = (color: ColorRef, size: number): Style => ({
  fill: { type: 'none' },
  line: { color, weight: 1.25 },
  char: { size },
  block: { vAlign: 'top' },
});
