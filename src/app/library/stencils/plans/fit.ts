import type { MasterOptions } from '../../../core/catalogue/master.ts';
import { flattenPath } from '../../../core/geometry/path.ts';
import type { ConnPoint, PathGeom, Point, Style } from '../../../core/types/index.ts';
import { sidePoints } from '../business/recipes.ts';

/** Room for a short word in the small letters of plans, in inches. */
const WORD = { w: 0.3, h: 0.11 };

type Line = readonly [from: Point, to: Point];

const linesOf = ({ paths }: PathGeom): Line[] =>
  paths.flatMap(({ segs }) =>
    flattenPath(segs, 0.005).flatMap(({ pts }) => pts.slice(1).map((to, i): Line => [pts[i]!, to])),
  );

/** Where the lines cross the middle of the box from top to bottom ('x') or from left to right ('y'): first and last. */
function reach(lines: readonly Line[], across: 'x' | 'y'): [number, number] {
  const along = across === 'x' ? 'y' : 'x';
  const places = lines.flatMap(([a, b]) => {
    const [from, to] = [a[across] - 0.5, b[across] - 0.5];
    if (from === to) return from === 0 ? [a[along], b[along]] : [];
    return from * to > 0 ? [] : [a[along] + (from / (from - to)) * (b[along] - a[along])];
  });
  return places.length > 1 ? [Math.min(...places), Math.max(...places)] : [0, 1];
}

/** Connection points in the middle of the sides, where the figure itself begins; none when it fills its box. */
function connectionsOf(lines: readonly Line[]): ConnPoint[] | undefined {
  const [top, bottom] = reach(lines, 'x');
  const [left, right] = reach(lines, 'y');
  const fills = [top, bottom - 1, left, right - 1].every(gap => Math.abs(gap) < 0.01);
  return fills ? undefined : sidePoints(left, right, top, bottom);
}

/** Whether a word can stand in the middle without a line through it. */
function hasRoom(lines: readonly Line[], w: number, h: number): boolean {
  const [x, y] = [WORD.w / w / 2, WORD.h / h / 2];
  if (x > 0.5 || y > 0.5) return false;
  return !lines.some(([a, b]) => {
    // Short enough steps that none jumps over the room.
    const steps = Math.ceil(Math.max(Math.abs(b.x - a.x) / x, Math.abs(b.y - a.y) / y)) + 1;
    return Array.from({ length: steps + 1 }, (_, i) => i / steps).some(
      t => Math.abs(a.x + t * (b.x - a.x) - 0.5) < x && Math.abs(a.y + t * (b.y - a.y) - 0.5) < y,
    );
  });
}

/** Below the figure, an inch wide or as wide as the figure. */
export function textUnder(w: number, h: number, style: Style, bottom = 1): MasterOptions {
  const half = Math.max(w, 1) / w / 2;
  return {
    textRect: [0.5 - half, bottom, 0.5 + half, bottom + 0.2 / h],
    style: { ...style, block: { ...style.block, vAlign: 'top', marginT: 1 } },
  };
}

/**
 * What lets a figure of w by h inches be used: its connectors end on it, and what the user writes on it can be read, in
 * its middle when that is free and below it otherwise.
 */
export function fitted(geom: PathGeom, w: number, h: number, style: Style, options: MasterOptions): MasterOptions {
  const lines = linesOf(geom);
  const conns = connectionsOf(lines);
  const isPlaced = options.text !== undefined || options.textRect !== undefined || hasRoom(lines, w, h);
  const bottom = Math.max(1, ...lines.map(([, to]) => to.y));
  return { ...(conns && { conns }), ...(isPlaced ? { style } : textUnder(w, h, style, bottom)) };
}
