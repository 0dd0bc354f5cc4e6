import { pointDistance } from '../core/geometry/rect.ts';
import { changedBetween } from '../core/model/found-on-page.ts';
import { routePoints } from '../core/model/frame.ts';
import { areOnSameLayers, isOnShownLayer } from '../core/model/layers.ts';
import type { Page, Point, Segment, Segments, Shape } from '../core/types/index.ts';

/** Where a connector jumps over another. */
export interface JumpPoint {
  /** Index of the leg, 0 for the one from the first to the second route point. */
  seg: number;
  /** Fraction along the leg. */
  t: number;
  p: Point;
  /** The connector crossed. */
  by: string;
  /** It bulges to the other side, for the connector crossed ends right there. */
  isTurned?: boolean;
}

/** Connectors with jumps and their jump points in order along the route. */
export type PageJumps = ReadonlyMap<string, readonly JumpPoint[]>;

/** A connector that takes part; kept for as long as its record and its place are the same. */
interface JumpLine {
  id: string;
  s: Shape;
  /** Its place among the others, from back to front. */
  place: number;
  pts: Point[];
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

type JumpLines = Map<string, JumpLine>;

interface JumpCache {
  shapes: Page['shapes'];
  root: Page['root'];
  layers: Page['layers'];
  mode: string;
  lines: JumpLines;
  out: PageJumps;
}

const EDGE = 1e-6;
/** More changed connectors than this are cheaper to compute all anew. */
const MOST_CHANGED = 300;
const MOST_PAGES = 32;
const NO_JUMPS: PageJumps = new Map();

/** The last result of each page, by page id; the page used last stands last. */
const cache = new Map<string, JumpCache>();

function keep(pageId: string, entry: JumpCache): PageJumps {
  cache.delete(pageId);
  cache.set(pageId, entry);
  if (cache.size > MOST_PAGES) cache.delete(cache.keys().next().value!);
  return entry.out;
}

/**
 * The line jumps of a page's connectors. The same map as before while nothing changed; after an edit, the lists of
 * connectors that it didn't concern are the same.
 */
export function computeJumps(page: Page): PageJumps {
  const mode = page.layout.jumpOn ?? 'last';
  if (mode === 'none' || page.layout.jumpStyle === 'none') {
    cache.delete(page.id);
    return NO_JUMPS;
  }
  const { shapes, root, layers } = page;
  const old = cache.get(page.id);
  if (old?.shapes === shapes && old.root === root && old.layers === layers && old.mode === mode) return old.out;

  const before: JumpLines = old?.lines ?? new Map();
  const isInOrder = old?.root === root && old.layers === layers;
  const ids = isInOrder ? changedBetween(old, page) : undefined;
  const edited = ids && areOnSameLayers(old!, page, ids) ? replaceLines(before, page, ids) : undefined;
  const lines = edited ? before : linesOn(page, before);
  const changed = edited ?? differences(before, lines);
  const out =
    old?.mode === mode && changed.length <= MOST_CHANGED
      ? changedJumps(old.out, lines, changed, mode)
      : allJumps(lines, mode);
  return keep(page.id, { shapes, root, layers, mode, lines, out });
}

const takesPart = (page: Page, shape: Shape | undefined): shape is Shape =>
  shape !== undefined && canJump(shape) && isOnShownLayer(page, shape);

function linesOn(page: Page, before: JumpLines): JumpLines {
  const lines: JumpLines = new Map();
  for (const id of page.root) {
    const shape = page.shapes[id];
    if (takesPart(page, shape)) lines.set(id, jumpLine(shape, lines.size, before.get(id)));
  }
  return lines;
}

/** Puts edited connectors in the place of what they were, and gives their ids; nothing when others take part now. */
function replaceLines(lines: JumpLines, page: Page, ids: Iterable<string> | undefined): string[] | undefined {
  if (!ids) return undefined;
  const edited: JumpLine[] = [];
  for (const id of ids) {
    const shape = page.shapes[id];
    const old = lines.get(id);
    if (takesPart(page, shape) !== (old !== undefined)) return undefined;
    if (old && old.s !== shape) edited.push(jumpLine(shape!, old.place));
  }
  for (const line of edited) lines.set(line.id, line);
  return edited.map(({ id }) => id);
}

/** The ids of the connectors that are new, others than before, or gone. */
function differences(before: JumpLines, lines: JumpLines): string[] {
  const gone = [...before.keys()].filter(id => !lines.has(id));
  return [...gone, ...[...lines.keys()].filter(id => lines.get(id) !== before.get(id))];
}

/** Whether a shape jumps over others and others over it. Walls, roads and dimensions take no part. */
function canJump(shape: Shape): boolean {
  const { conn, sol } = shape;
  return (
    shape.kind === 'line' &&
    !shape.hidden &&
    !(sol?.wall || sol?.road || sol?.dim) &&
    conn !== undefined &&
    conn.route !== 'curved' &&
    conn.jumps !== false &&
    !shape.arc &&
    !shape.parent
  );
}

function jumpLine(shape: Shape, place: number, previous?: JumpLine): JumpLine {
  if (previous?.s === shape && previous.place === place) return previous;
  const pts = routePoints(shape);
  const line: JumpLine = {
    id: shape.id,
    s: shape,
    place,
    pts,
    x0: Infinity,
    y0: Infinity,
    x1: -Infinity,
    y1: -Infinity,
  };
  for (const { x, y } of pts) {
    line.x0 = Math.min(line.x0, x);
    line.y0 = Math.min(line.y0, y);
    line.x1 = Math.max(line.x1, x);
    line.y1 = Math.max(line.y1, y);
  }
  return line;
}

const inOrder = (a: JumpPoint, b: JumpPoint) => a.seg - b.seg || a.t - b.t;

/** The old jumps with those of the changed connectors worked out anew. */
function changedJumps(old: PageJumps, lines: JumpLines, changed: readonly string[], mode: string): PageJumps {
  if (changed.length === 0) return old;
  const isChanged = new Set(changed);
  const out = new Map<string, readonly JumpPoint[]>();
  for (const [id, points] of old) {
    if (isChanged.has(id)) continue;
    const kept = points.some(point => isChanged.has(point.by)) ? points.filter(p => !isChanged.has(p.by)) : points;
    if (kept.length) out.set(id, kept);
  }
  const grown = new Map<string, JumpPoint[]>();
  for (const id of changed) {
    const line = lines.get(id);
    if (!line) continue;
    const own: JumpPoint[] = [];
    for (const other of lines.values()) {
      if (other === line || !overlap(line, other)) continue;
      const gained: JumpPoint[] = [];
      addCrossings(line, other, mode, own, gained);
      if (gained.length === 0 || isChanged.has(other.id)) continue;
      grown.set(other.id, [...(grown.get(other.id) ?? out.get(other.id) ?? []), ...gained]);
    }
    if (own.length) grown.set(id, own);
  }
  for (const [id, points] of grown) out.set(id, points.sort(inOrder));
  return out;
}

const overlap = (a: JumpLine, b: JumpLine) =>
  a.x0 <= b.x1 + EDGE && b.x0 <= a.x1 + EDGE && a.y0 <= b.y1 + EDGE && b.y0 <= a.y1 + EDGE;

/** Sweeps over the connectors from left to right and compares those whose bounds overlap. */
function allJumps(lines: JumpLines, mode: string): PageJumps {
  const all = [...lines.values()].map(line => ({ line, points: [] as JumpPoint[] }));
  const byLeftEdge = [...all].sort((a, b) => a.line.x0 - b.line.x0);
  byLeftEdge.forEach((a, i) => {
    for (let k = i + 1; k < byLeftEdge.length; k++) {
      const b = byLeftEdge[k]!;
      if (b.line.x0 > a.line.x1 + EDGE) break;
      if (a.line.y0 > b.line.y1 + EDGE || b.line.y0 > a.line.y1 + EDGE) continue;
      addCrossings(a.line, b.line, mode, a.points, b.points);
    }
  });
  const out = new Map<string, readonly JumpPoint[]>();
  for (const { line, points } of all) if (points.length) out.set(line.id, points.sort(inOrder));
  return out;
}

const isHorizontal = (a: Point, b: Point) => Math.abs(a.y - b.y) < EDGE;
const isVertical = (a: Point, b: Point) => Math.abs(a.x - b.x) < EDGE;

/** Appends the points at which one of two connectors jumps over the other to the list of the one that does. */
function addCrossings(a: JumpLine, b: JumpLine, mode: string, ofA: JumpPoint[], ofB: JumpPoint[]): void {
  const direction = mode === 'horizontal' ? isHorizontal : mode === 'vertical' ? isVertical : undefined;
  for (let k = 1; k < a.pts.length; k++) {
    const a0 = a.pts[k - 1]!;
    const a1 = a.pts[k]!;
    const isAlong = direction?.(a0, a1);
    for (let j = 1; j < b.pts.length; j++) {
      const b0 = b.pts[j - 1]!;
      const b1 = b.pts[j]!;
      if (direction && isAlong === direction(b0, b1)) continue;
      const crossing = crossingPoint(a0, a1, b0, b1);
      if (!crossing) continue;
      const { t, u, p } = crossing;
      if (isAlong ?? isJumper(a, k, t, b, j, u)) ofA.push(jumpAt(a, k, t, p, b, j));
      else ofB.push(jumpAt(b, j, u, p, a, k));
    }
  }
}

/** The upper one of two connectors jumps, unless only the other has room for it. */
function isJumper(a: JumpLine, k: number, t: number, b: JumpLine, j: number, u: number): boolean {
  const isUpper = a.place > b.place;
  const [ofA, ofB] = [hasRoom(a, k, t), hasRoom(b, j, u)];
  return ofA === ofB ? isUpper : ofA;
}

/** Inches that a jump needs to the corner beside it, and that the arrowhead may take at the end of a connector. */
const ROOM = 0.08;
const HEAD = 0.12;

function hasRoom({ pts }: JumpLine, k: number, t: number): boolean {
  const length = pointDistance(pts[k - 1]!, pts[k]!);
  const before = t * length - (k === 1 ? HEAD : 0);
  const behind = (1 - t) * length - (k === pts.length - 1 ? HEAD : 0);
  return Math.min(before, behind) >= ROOM;
}

function jumpAt(line: JumpLine, k: number, t: number, p: Point, by: JumpLine, j: number): JumpPoint {
  const jump: JumpPoint = { seg: k - 1, t, p, by: by.id };
  const ends = [j === 1 && by.pts[0], j === by.pts.length - 1 && by.pts.at(-1)];
  const side = bulgeSide(line.pts[k - 1]!, line.pts[k]!);
  const isOver = (end: Point) =>
    pointDistance(end, p) < HEAD + ROOM && (end.x - p.x) * side.x + (end.y - p.y) * side.y > 0;
  if (ends.some(end => end && isOver(end))) jump.isTurned = true;
  return jump;
}

/** Legs that cross nearer to the end of one of them only touch, as where a connector ends on another. */
const TOUCH = 0.02;

/** Where two legs cross, as fractions along both and as a point. */
function crossingPoint(a0: Point, a1: Point, b0: Point, b1: Point): { t: number; u: number; p: Point } | null {
  const dax = a1.x - a0.x;
  const day = a1.y - a0.y;
  const dbx = b1.x - b0.x;
  const dby = b1.y - b0.y;
  const cross = dax * dby - day * dbx;
  if (Math.abs(cross) < 1e-9) return null;
  const t = ((b0.x - a0.x) * dby - (b0.y - a0.y) * dbx) / cross;
  const u = ((b0.x - a0.x) * day - (b0.y - a0.y) * dax) / cross;
  if (t <= 0 || t >= 1 || u <= 0 || u >= 1) return null;
  const isInside = (at: number, length: number) => Math.min(at, 1 - at) * length > TOUCH;
  if (!isInside(t, Math.hypot(dax, day)) || !isInside(u, Math.hypot(dbx, dby))) return null;
  return { t, u, p: { x: a0.x + t * dax, y: a0.y + t * day } };
}

/** The direction in which the jumps of a leg bulge, as long as 1: up, or to the left on vertical legs. */
function bulgeSide(a: Point, b: Point): Point {
  const length = pointDistance(a, b) || 1;
  const d = { x: (b.x - a.x) / length, y: (b.y - a.y) / length };
  const down = Math.abs(d.x) < 1e-9 ? d.y > 0 : d.x < 0;
  return down ? { x: -d.y, y: d.x } : { x: d.y, y: -d.x };
}

/** How far the control points of a quarter circle lie from its ends, for radius 1. */
const ARC_PULL = 0.5523;

/** A point `along` a leg and `aside` of it, in jump sizes from a crossing. */
type Place = (along: number, aside: number) => [number, number];

/**
 * A connector's polyline with its jumps drawn, each `n` to either side of its crossing. They are smaller near an end of their leg, and those too near each other are one.
 */
export function jumpPath(points: readonly Point[], jumps: readonly JumpPoint[], style: string, n: number): Segments {
  const segs: Segments = [[0, points[0]!.x, points[0]!.y]];
  for (let k = 1; k < points.length; k++) {
    const a = points[k - 1]!;
    const b = points[k]!;
    const length = Math.hypot(b.x - a.x, b.y - a.y) || 1;
    const d = { x: (b.x - a.x) / length, y: (b.y - a.y) / length };
    const side = bulgeSide(a, b);
    const own = jumps.filter(({ seg }) => seg === k - 1);
    for (let i = 0; i < own.length; i++) {
      const from = own[i]!;
      while (i + 1 < own.length && (own[i + 1]!.t - own[i]!.t) * length < 2 * n) i++;
      const to = own[i]!;
      const size = Math.min(n, (from.t * length) / 1.2, ((1 - to.t) * length) / 1.2);
      const height = from.isTurned ? -size : size;
      const placeAt =
        ({ p }: JumpPoint): Place =>
        (along, aside) => [
          p.x + d.x * along * size + side.x * aside * height,
          p.y + d.y * along * size + side.y * aside * height,
        ];
      const first = placeAt(from);
      const isWide = (to.t - from.t) * length > EDGE;
      segs.push([1, ...first(-1, 0)], ...jumpSegs(style, first, isWide ? placeAt(to) : first));
    }
    segs.push([1, b.x, b.y]);
  }
  return segs;
}

/** One jump over all that lies between the first and the last crossing. */
function jumpSegs(style: string, first: Place, last: Place): Segment[] {
  if (style === 'gap') return [[0, ...last(1, 0)]];
  if (style === 'square') {
    return [
      [1, ...first(-1, 1)],
      [1, ...last(1, 1)],
      [1, ...last(1, 0)],
    ];
  }
  const across: Segment[] = first === last ? [] : [[1, ...last(0, 1)]];
  const sides = Number(style);
  if (sides >= 2 && sides <= 6) {
    return Array.from({ length: sides }, (_, j): Segment[] => {
      if (j === sides - 1) return [[1, ...last(1, 0)]];
      const angle = Math.PI - (Math.PI * (j + 1)) / sides;
      const isTop = 2 * (j + 1) === sides;
      const at = 2 * (j + 1) <= sides ? first : last;
      return [[1, ...at(Math.cos(angle), Math.sin(angle))], ...(isTop ? across : [])];
    }).flat();
  }
  return [
    [2, ...first(-1, ARC_PULL), ...first(-ARC_PULL, 1), ...first(0, 1)],
    ...across,
    [2, ...last(ARC_PULL, 1), ...last(1, ARC_PULL), ...last(1, 0)],
  ];
}
