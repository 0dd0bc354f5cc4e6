import type { MasterOptions } from '../../../core/catalogue/master.ts';
import { flattenPath } from '../../../core/geometry/path.ts';
import { pointInPolygon } from '../../../core/geometry/polyline.ts';
import type { ConnPoint, PathGeom, Point, Rect, Style } from '../../../core/types/index.ts';
import { sidePoints } from '../master-parts.ts';

type Line = readonly [from: Point, to: Point];

/** What is seen of a figure, in fractions of its box. */
interface Seen {
  lines: Line[];
  areas: Point[][];
}

function seenOf({ paths }: PathGeom): Seen {
  const outlines = paths.flatMap(({ segs, fill }) => flattenPath(segs, 0.005).map(line => ({ ...line, fill })));
  return {
    lines: outlines.flatMap(({ pts, closed }) => pts.map((to, i): Line => [pts.at(i - 1)!, to]).slice(closed ? 0 : 1)),
    areas: outlines.flatMap(({ pts, fill }) => (fill === false ? [] : [pts])),
  };
}

/** Where the lines cross the middle of the box from top to bottom ('x') or from left to right ('y'): first and last. */
function reach(lines: readonly Line[], across: 'x' | 'y'): [number, number] {
  const along = across === 'x' ? 'y' : 'x';
  const places = lines.flatMap(([a, b]) => {
    const [from, to] = [a[across] - 0.5, b[across] - 0.5];
    if (from === to) return from === 0 ? [a[along], b[along]] : [];
    return from * to > 0 ? [] : [a[along] + (from / (from - to)) * (b[along] - a[along])];
  });
  return places.length > 0 ? [Math.min(...places), Math.max(...places)] : [0, 1];
}

/** Connection points in the middle of the sides, where the figure itself begins; none when it fills its box. */
function connectionsOf({ lines }: Seen): ConnPoint[] | undefined {
  const [top, bottom] = reach(lines, 'x');
  const [left, right] = reach(lines, 'y');
  const fills = [top, bottom - 1, left, right - 1].every(gap => Math.abs(gap) < 0.01);
  return fills ? undefined : sidePoints(left, right, top, bottom);
}

/** Whether a part of the line lies within the rectangle. */
function entersRect([a, b]: Line, { x, y, w, h }: Rect): boolean {
  // Most lines lie on one side of it.
  if ((a.x <= x && b.x <= x) || (a.y <= y && b.y <= y)) return false;
  if ((a.x >= x + w && b.x >= x + w) || (a.y >= y + h && b.y >= y + h)) return false;
  let [from, to] = [0, 1];
  for (const [start, way, low, high] of [
    [a.x, b.x - a.x, x, x + w],
    [a.y, b.y - a.y, y, y + h],
  ] as const) {
    if (way === 0) {
      if (start <= low || start >= high) return false;
    } else {
      const [t1, t2] = [(low - start) / way, (high - start) / way];
      from = Math.max(from, Math.min(t1, t2));
      to = Math.min(to, Math.max(t1, t2));
    }
  }
  return from < to;
}

const STEPS = 16;

/** The places at which a word could stand, the middle first. */
function places({ areas }: Seen): Point[] {
  const middle = { x: 0.5, y: 0.5 };
  const steps = Array.from({ length: STEPS - 1 }, (_, i) => (i + 1) / STEPS);
  const isHollow = areas.length > 0 && !areas.some(area => pointInPolygon(area, middle));
  const all = isHollow
    ? steps.flatMap(y => steps.map(x => ({ x, y }))).filter(p => areas.some(area => pointInPolygon(area, p)))
    : steps.map(y => ({ x: 0.5, y }));
  const distance = (p: Point) => Math.hypot(p.x - 0.5, p.y - 0.5);
  return all.sort((a, b) => distance(a) - distance(b));
}

/** Where a word of w by h (fractions of the box) stands free: the whole box when that is in its middle. */
function roomFor(seen: Seen, w: number, h: number): Rect | undefined {
  const around = ({ x, y }: Point, wider: number, higher = 1): Rect => {
    const size = { w: wider * w, h: higher * h };
    return { x: x - size.w / 2, y: y - size.h / 2, ...size };
  };
  const isFree = (room: Rect) =>
    room.x >= 0 &&
    room.y >= 0 &&
    room.x + room.w <= 1 &&
    room.y + room.h <= 1 &&
    !seen.lines.some(line => entersRect(line, room));
  const [middle, ...others] = places(seen);
  if (middle?.x === 0.5 && middle.y === 0.5 && isFree(around(middle, 1))) return { x: 0, y: 0, w: 1, h: 1 };
  // Rather not close to a line.
  const place = others.find(p => isFree(around(p, 1, 2))) ?? others.find(p => isFree(around(p, 1)));
  if (!place) return undefined;
  return [8, 4, 3, 2, 1.5, 1].map(by => around(place, by)).find(isFree);
}

/** Below a figure of w by h inches, an inch wide or as wide as the figure. */
export function textUnder(w: number, h: number, style: Style, bottom = 1): MasterOptions {
  const half = Math.max(w, 1) / w / 2;
  // What is white on the figure would not be seen on paper.
  const color = style.char?.color === '#ffffff' ? '#404040' : style.char?.color;
  return {
    textRect: [0.5 - half, bottom, 0.5 + half, bottom + 0.2 / h],
    style: { ...style, char: { ...style.char, color }, block: { ...style.block, vAlign: 'top', marginT: 1 } },
  };
}

/**
 * Adds to the options of a master what lets its figure of w by h inches be used: its connectors end on it, and what
 * stands on it can be read, since no line of the figure goes through. Without such a place the text stands below.
 */
export function fitted(geom: PathGeom, w: number, h: number, given: MasterOptions): MasterOptions {
  const seen = seenOf(geom);
  const conns = connectionsOf(seen);
  const options: MasterOptions = { ...(conns && { conns }), ...given };
  if (options.textRect) return options;
  const { style = {}, text = 'Word' } = options;
  const em = (style.char?.size ?? 7) / 72;
  const room = roomFor(seen, (0.62 * em * text.length) / w, (1.1 * em) / h);
  if (!room) return { ...options, ...textUnder(w, h, style, Math.max(1, ...seen.lines.map(([, to]) => to.y))) };
  return room.w < 1 ? { ...options, textRect: [room.x, room.y, room.x + room.w, room.y + room.h] } : options;
}
