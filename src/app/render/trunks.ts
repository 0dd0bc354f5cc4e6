import { changedBetween } from '../core/model/found-on-page.ts';
import { routePoints } from '../core/model/frame.ts';
import { areOnSameLayers, isOnShownLayer, joinedBy } from '../core/model/layers.ts';
import type { FullStyle, Page, Point, Rect, Segments, Shape } from '../core/types/index.ts';
import { cutFor } from './label-gap.ts';

/** A part of a line's way that another one in front of it draws, too. */
export interface SharedPart {
  box: Rect;
  /** The line in front. */
  by: string;
}

/** The lines of a page that share a part of their way with others in front of them. */
export type PageTrunks = ReadonlyMap<string, readonly SharedPart[]>;

/** The lines that begin, or end, at one shape, from front to back. */
interface Star {
  lines: Shape[];
  /** What they share; worked out again when one of them is another. */
  shared?: ReadonlyMap<string, readonly SharedPart[]>;
}

type Stars = ReadonlyMap<string, Star>;

interface TrunkCache {
  page: Page;
  stars: Stars;
  out: PageTrunks;
}

/** What of the way of a line is drawn by no other one. Round and sketched ones leave a trunk where others don't. */
export function besideTrunks(
  segs: Segments,
  { trunks }: { trunks?: PageTrunks },
  { id }: Shape,
  style: FullStyle,
): Segments {
  const parts = trunks?.get(id);
  if (!parts || style.line.rounding || style.effects.sketch?.amount) return segs;
  return parts.reduce((way, { box }) => cutFor(box, way), segs);
}

/** Ways that lie closer to each other are one, in inches. */
const SAME = 1e-4;
/** A shorter part that two lines share can't be seen. */
const SHORTEST = 0.01;
const MOST_PAGES = 32;
const NONE: PageTrunks = new Map();

/** The last result of each page, by page id; the page used last stands last. */
const cache = new Map<string, TrunkCache>();

/**
 * Where lines that begin or end at one shape run on each other. Drawn twice, the soft edges of thin lines would be darker
 * there. The same map, and the same lists in it, as long as nothing changes about them.
 */
export function sharedTrunks(page: Page): PageTrunks {
  const old = cache.get(page.id);
  if (old && hasSameLines(old.page, page)) {
    old.page = page;
    return old.out;
  }
  const stars = starsOf(page, old?.stars);
  const out = allShared(stars, old?.out ?? NONE);
  cache.delete(page.id);
  cache.set(page.id, { page, stars, out });
  if (cache.size > MOST_PAGES) cache.delete(cache.keys().next().value!);
  return out;
}

function hasSameLines(old: Page, page: Page): boolean {
  if (old.root !== page.root || old.layers !== page.layers) return false;
  if (old.shapes === page.shapes) return true;
  const changed = changedBetween(old, page);
  if (changed === undefined || !areOnSameLayers(old, page, changed)) return false;
  return [...changed].every(id => page.shapes[id]?.kind !== 'line');
}

function starsOf(page: Page, before: Stars = new Map()): Stars {
  const stars = new Map<string, Star>();
  const hasLayers = page.layers.length > 0;
  for (const end of ['begin', 'end'] as const) {
    const first = new Map<string, Shape>();
    for (let i = page.root.length - 1; i >= 0; i--) {
      const line = page.shapes[page.root[i]!];
      const shape = line?.kind === 'line' && mayShare(line) ? line.conn![end]?.shape : undefined;
      if (shape === undefined || (hasLayers && !isOnShownLayer(page, line!))) continue;
      // Each line goes with the layers of both its shapes.
      const layers = hasLayers ? joinedBy(page, line!).flatMap(joined => joined.layers ?? []) : [];
      const place = layers.length > 0 ? [shape, ...layers].join(' ') : shape;
      // Most shapes have a single line, which shares nothing.
      const other = first.get(place);
      if (!other) first.set(place, line!);
      else {
        const key = `${end} ${place}`;
        const star = stars.get(key);
        if (star) star.lines.push(line!);
        else stars.set(key, { lines: [other, line!] });
      }
    }
  }
  for (const [key, star] of stars) {
    const old = before.get(key);
    const isOld = old?.lines.length === star.lines.length && old.lines.every((line, i) => line === star.lines[i]);
    star.shared = isOld ? old.shared : sharedIn(star.lines);
  }
  return stars;
}

function allShared(stars: Stars, before: PageTrunks): PageTrunks {
  const found = new Map<string, readonly SharedPart[]>();
  for (const { shared } of stars.values()) {
    for (const [id, parts] of shared!) found.set(id, [...(found.get(id) ?? []), ...parts]);
  }
  for (const [id, parts] of found) {
    const old = before.get(id);
    if (old && isAlike(old, parts)) found.set(id, old);
  }
  return found.size > 0 ? found : NONE;
}

const mayShare = ({ conn, sol, arc, hidden, dg }: Shape): boolean =>
  conn !== undefined && conn.route !== 'curved' && !(arc || hidden || dg || sol?.wall || sol?.road || sol?.dim);

const looks = new WeakMap<Shape, string>();

/** Only lines that look alike cover each other, and those that are printed together. */
function lookOf(line: Shape): string {
  let look = looks.get(line);
  if (look === undefined) {
    const { master, style, styleRefs, quick, layers } = line;
    look = JSON.stringify([master, style?.line, style?.effects, styleRefs, quick, layers]);
    looks.set(line, look);
  }
  return look;
}

interface Covered {
  from: number;
  to: number;
  by: string;
}

/** Goes through lines from front to back and notes what of each is drawn already. */
function sharedIn(lines: readonly Shape[]): ReadonlyMap<string, readonly SharedPart[]> {
  const found = new Map<string, SharedPart[]>();
  const tracks = new Map<string, Covered[]>();
  for (const line of lines) {
    const points = routePoints(line);
    const look = lookOf(line);
    const own: [track: Covered[], part: Covered][] = [];
    for (const [i, b] of points.entries()) {
      const leg = i > 0 ? legOf(points[i - 1]!, b) : undefined;
      if (!leg) continue;
      const { isLevel, at, from, to } = leg;
      const key = `${isLevel} ${Math.round(at / SAME)} ${look}`;
      let track = tracks.get(key);
      if (!track) {
        track = [];
        tracks.set(key, track);
      }
      let rest = [{ from, to }];
      for (const part of track) {
        const [start, end] = [Math.max(from, part.from), Math.min(to, part.to)];
        if (end - start < SHORTEST) continue;
        const box = isLevel
          ? { x: start, y: at - SAME, w: end - start, h: 2 * SAME }
          : { x: at - SAME, y: start, w: 2 * SAME, h: end - start };
        const shared = found.get(line.id);
        if (shared) shared.push({ box, by: part.by });
        else found.set(line.id, [{ box, by: part.by }]);
        rest = rest.flatMap(piece => [
          { from: piece.from, to: Math.min(piece.to, start) },
          { from: Math.max(piece.from, end), to: piece.to },
        ]);
        rest = rest.filter(piece => piece.to - piece.from > SAME);
      }
      for (const piece of rest) own.push([track, { ...piece, by: line.id }]);
    }
    for (const [track, part] of own) track.push(part);
  }
  return found;
}

function legOf(a: Point, b: Point) {
  if (Math.abs(a.y - b.y) < SAME) return { isLevel: true, at: a.y, from: Math.min(a.x, b.x), to: Math.max(a.x, b.x) };
  if (Math.abs(a.x - b.x) < SAME) return { isLevel: false, at: a.x, from: Math.min(a.y, b.y), to: Math.max(a.y, b.y) };
  return undefined;
}

/** Whether two lines leave out the same parts, the second one after a move. */
export const isAlike = (
  a: readonly SharedPart[] = [],
  b: readonly SharedPart[] = [],
  by: Point = { x: 0, y: 0 },
): boolean =>
  a === b ||
  (a.length === b.length &&
    a.every(({ box, by: front }, i) => {
      const { box: moved, by: other } = b[i]!;
      const isSame = (one: number, two: number) => Math.abs(one - two) < 1e-9;
      const hasSameSize = isSame(box.w, moved.w) && isSame(box.h, moved.h);
      return front === other && hasSameSize && isSame(box.x + by.x, moved.x) && isSame(box.y + by.y, moved.y);
    }));
