import { type Edge, shapeSegments } from '../../canvas/snap/edges.ts';
import { isMeasurable, type Stretch, spotsOf, stretchesOf } from '../../canvas/snap/measurable.ts';
import { allTargets, type Target } from '../../canvas/snap/targets.ts';
import { cubicAt } from '../../core/geometry/curves.ts';
import { apply, applyToVector } from '../../core/geometry/matrix.ts';
import {
  distanceToPolyline,
  distanceToSegment,
  pointInPolygon,
  projectOnSegment,
  signedArea,
} from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, pointInRect, unitVector } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { boxFraction, worldMatrix } from '../../core/model/frame.ts';
import { outlinePolylines, vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';

/** The ends of a dimension on the page. */
export type Ends = [begin: Point, end: Point];

/** A line of a shape, as it was. */
export interface OnLine {
  shape: string;
  was: Stretch;
}

/** What an end of a dimension stands on: where two lines of walls meet, any place along a line, or a place of a shape. */
export type Hold =
  | { line: OnLine; cross?: OnLine | undefined }
  | { shape: string; spot: number }
  | { shape: string; part: Point; onCurve?: OnCurve | undefined };

/** A place on a curve of an outline, by the curve's number and how far along it. */
interface OnCurve {
  edge: number;
  at: number;
}

/** The shapes that a hold is on. */
export const shapesOf = (hold: Hold): string[] =>
  'line' in hold ? [hold.line.shape, ...(hold.cross ? [hold.cross.shape] : [])] : [hold.shape];

/** Inches by which an end may be off: some files keep few decimals. */
const NEAR = 1e-3;
/** The same for curves, which are looked at as chords. */
const NEAR_CURVE = 6e-3;

export const directionOf = ({ a, b }: Pick<Stretch, 'a' | 'b'>): Point => unitVector({ x: b.x - a.x, y: b.y - a.y });

export const isParallel = (u: Point, v: Point): boolean => Math.abs(u.x * v.y - u.y * v.x) < 0.05;

/** How far an arm of an angle may lean from what it measures: half a degree. */
const ALONG = 0.009;

/** Inches of a wall on the page. */
const THICKEST = 1;

/** The wall that another one meets may be so many times thicker. */
const MOST_BESIDE = 3;

const ORDER: readonly Stretch['role'][] = ['left', 'right', 'middle', 'start', 'finish'];

/** Center lines and marks, leaders and datums only tell of a part: where both are, the part is measured. */
const isNote = ({ shape }: Target): boolean => shape.kind === 'line' || /^(ann|dim|gdt)\./.test(shape.master ?? '');

interface Measurable {
  walls: Target[];
  /** Those in front come last. */
  things: Target[];
}

const known = new WeakMap<Page, Measurable>();

/** All that dimensions can measure on a page that an edit has left behind. */
function measurableOn(doc: Doc, page: Page): Measurable {
  let found = known.get(page);
  if (!found) {
    const all = allTargets(page).filter(({ shape }) => isMeasurable(doc, shape));
    const walls = all.filter(({ shape }) => isWall(shape));
    const isThing = ({ shape }: Target) => !isWall(shape) && !(walls.length > 0 && isSpace(shape));
    const things = all.filter(isThing);
    found = { walls, things: [...things.filter(isNote), ...things.filter(thing => !isNote(thing))] };
    known.set(page, found);
  }
  return found;
}

interface AtWall extends OnLine {
  /** Inches beyond the end of the line. */
  off: number;
}

/** The lines of walls on which a point lies; faces go on to the corners with others. */
function wallLinesAt(doc: Doc, page: Page, walls: readonly Target[], p: Point): AtWall[] {
  const found = walls.flatMap(({ shape, bounds }) => {
    if (!pointInRect(bounds, p, MOST_BESIDE * wallWidthOf(shape))) return [];
    const beyond = MOST_BESIDE * wallWidthOf(shape);
    return stretchesOf(doc, page, shape).flatMap(was => {
      const u = directionOf(was);
      const across = Math.abs((p.x - was.a.x) * u.y - (p.y - was.a.y) * u.x);
      const off = distanceToSegment(p, was.a, was.b);
      return across < NEAR && off < beyond ? [{ shape: shape.id, was, off }] : [];
    });
  });
  const rank = ({ was, off }: AtWall) => (off < NEAR ? 0 : 10) + ORDER.indexOf(was.role);
  return found.sort((a, b) => rank(a) - rank(b));
}

/** What stands at a point in front of all others, and the place there. */
function thingAt(doc: Doc, page: Page, things: readonly Target[], p: Point): (Hold & { shape: string }) | undefined {
  for (const { shape, bounds } of things.toReversed()) {
    // The wall that a door is in reaches beyond the door's box.
    if (!pointInRect(bounds, p, shape.sol?.inWall ? THICKEST : NEAR_CURVE)) continue;
    const spot = spotsOf(doc, page, shape).findIndex(at => pointDistance(at, p) < NEAR);
    if (spot >= 0) return { shape: shape.id, spot };
    const was = stretchesOf(doc, page, shape).find(({ a, b }) => distanceToSegment(p, a, b) < NEAR);
    if (was) return { shape: shape.id, line: { shape: shape.id, was } };
    if (shape.kind === 'line' || shape.sol?.inWall) continue;
    const isOn = outlinePolylines(doc, page, shape).some(pts => distanceToPolyline(p, pts) < NEAR_CURVE);
    if (isOn) return { shape: shape.id, part: boxFraction(page, shape, p), onCurve: onCurve(doc, page, shape, p) };
  }
  return undefined;
}

const CHORDS = 64;

const placeOnCurve = ({ a, b, c1, c2 }: Edge, t: number): Point => ({
  x: cubicAt(a.x, c1!.x, c2!.x, b.x, t),
  y: cubicAt(a.y, c1!.y, c2!.y, b.y, t),
});

/** The place on a curve of a shape that a point is at. */
function onCurve(doc: Doc, page: Page, shape: Shape, p: Point): OnCurve | undefined {
  let best: (OnCurve & { d: number }) | undefined;
  shapeSegments(doc, page, shape).forEach((curve, edge) => {
    if (!curve.c1 || !curve.c2) return;
    const pts = Array.from({ length: CHORDS + 1 }, (_, i) => placeOnCurve(curve, i / CHORDS));
    for (let i = 0; i < CHORDS; i++) {
      const { t, d } = projectOnSegment(p, pts[i]!, pts[i + 1]!);
      if (d < (best?.d ?? NEAR_CURVE)) best = { edge, at: (i + t) / CHORDS, d };
    }
  });
  return best;
}

/** The line of a shape or a wall that runs from a point in a direction, or away from that in it. */
export function lineAlong(doc: Doc, page: Page, from: Point, way: Point): OnLine | undefined {
  const { walls, things } = measurableOn(doc, page);
  const found = [...walls, ...things.toReversed()].flatMap(({ shape, bounds }) => {
    if (!pointInRect(bounds, from, THICKEST)) return [];
    return stretchesOf(doc, page, shape).flatMap(was => {
      const u = directionOf(was);
      const isAlong = Math.abs(u.x * way.y - u.y * way.x) < ALONG;
      const reach = Math.max(...[was.a, was.b].map(({ x, y }) => (x - from.x) * way.x + (y - from.y) * way.y));
      const off = distanceToSegment(from, was.a, was.b);
      return isAlong && reach > 0.1 && off < POINTED ? [{ shape: shape.id, was, off }] : [];
    });
  });
  return found.toSorted((a, b) => a.off - b.off)[0];
}

/** What both ends stand on that measure one thing, such as the radius of a hole, though others lie there too. */
export function holdsOfOne(doc: Doc, page: Page, ends: Ends): Hold[] | undefined {
  for (const thing of measurableOn(doc, page).things.toReversed()) {
    const holds = ends.flatMap(p => thingAt(doc, page, [thing], p) ?? []);
    if (holds.length === ends.length) return holds;
  }
  return undefined;
}

/**
 * What the ends of a dimension stand on. Walls across its way come before what stands at them, unless it measures that from
 * end to end.
 */
export function holdsOf(doc: Doc, page: Page, ends: readonly [Point, Point], way: Point): (Hold | undefined)[] {
  const { walls, things } = measurableOn(doc, page);
  const lines = ends.map(p => wallLinesAt(doc, page, walls, p));
  const across = lines.map(all => {
    const stops = all.filter(({ was }) => !isParallel(directionOf(was), way));
    const touched = stops.filter(({ off }) => off < NEAR);
    return touched.length > 0 ? touched : stops;
  });
  const at = ends.map(p => thingAt(doc, page, things, p));
  const isBetweenWalls = across.every(all => all.length > 0);
  const isOfOne = !isBetweenWalls && at[0] !== undefined && at[0].shape === at[1]?.shape;
  return ends.map((_, i) => {
    const others = across[1 - i]!.map(({ shape }) => shape);
    const line = across[i]!.find(({ shape }) => others.includes(shape)) ?? across[i]![0];
    if (at[i] && (isOfOne || !line)) return at[i];
    const first = line ?? lines[i]![0];
    if (!first) return undefined;
    const cross = lines[i]!.find(({ was }) => !isParallel(directionOf(was), directionOf(first.was)));
    return { line: first, cross };
  });
}

/** Inches: who points at an outline seldom meets it. */
const POINTED = 0.1;

/** What an arrow points at: the outline beside its tip, or what stands there in front of all others. */
export function pointedAt(doc: Doc, page: Page, p: Point): Hold | undefined {
  const { walls, things } = measurableOn(doc, page);
  const found: { hold: Hold; off: number }[] = [];
  for (const { shape, bounds } of things) {
    if (isNote({ shape, bounds }) || !pointInRect(bounds, p, POINTED)) continue;
    const outlines = outlinePolylines(doc, page, shape);
    const off = Math.min(...outlines.map(pts => distanceToPolyline(p, pts)));
    const isIn = outlines.some(pts => pointInPolygon(pts, p));
    if (off < POINTED || isIn) found.unshift({ hold: { shape: shape.id, part: boxFraction(page, shape, p) }, off });
  }
  for (const { shape, bounds } of walls) {
    if (!pointInRect(bounds, p, THICKEST)) continue;
    const lines = stretchesOf(doc, page, shape).map(was => ({ was, off: distanceToSegment(p, was.a, was.b) }));
    const [line] = lines.sort((a, b) => a.off - b.off);
    if (line && line.off < POINTED) found.unshift({ hold: { line: { shape: shape.id, was: line.was } }, off: 0 });
  }
  const nearest = found.toSorted((a, b) => a.off - b.off)[0];
  return nearest && nearest.off < POINTED ? nearest.hold : found[0]?.hold;
}

const OTHER_FACE: Partial<Record<Stretch['role'], Stretch['role']>> = { left: 'right', right: 'left' };

/** Whether the faces of a wall have changed sides. */
function isMirrored(doc: Doc, before: Page, now: Page, was: Shape, is: Shape): boolean {
  const [[old], [outline]] = [vertexPolylines(doc, before, was), vertexPolylines(doc, now, is)];
  if (!old || !outline) return false;
  if (old.closed) return signedArea(old.pts) * signedArea(outline.pts) < 0;
  // A wall that was turned round in its place looks as before.
  const isAt = (p: Point | undefined, q: Point | undefined) => p && q && pointDistance(p, q) < NEAR;
  return Boolean(isAt(old.pts[0], outline.pts.at(-1)) && isAt(old.pts.at(-1), outline.pts[0]));
}

/** Whether a hold is on a room, or another shape, that was mirrored. */
export function isOnMirrored(doc: Doc, before: Page, now: Page, hold: Hold | undefined): boolean {
  const id = hold && shapesOf(hold)[0]!;
  const [was, is] = [before.shapes[id ?? ''], now.shapes[id ?? '']];
  return Boolean(was && is && was.kind !== 'line' && isMirrored(doc, before, now, was, is));
}

/** By how many degrees the shape was turned that a hold is on. */
export function turnOf(before: Page, now: Page, hold: Hold | undefined): number {
  const id = hold && shapesOf(hold)[0]!;
  const [was, is] = [before.shapes[id ?? ''], now.shapes[id ?? '']];
  if (!was || !is) return 0;
  const wayOf = (page: Page, shape: Shape): Point => {
    if (shape.kind !== 'line') return applyToVector(worldMatrix(page, shape), { x: shape.flipX ? -1 : 1, y: 0 });
    const points = pageRoutePoints(page, shape);
    return { x: points.at(-1)!.x - points[0]!.x, y: points.at(-1)!.y - points[0]!.y };
  };
  const [u, v] = [wayOf(before, was), wayOf(now, is)];
  const degrees = (Math.atan2(u.x * v.y - u.y * v.x, u.x * v.x + u.y * v.y) * 180) / Math.PI;
  return Math.abs(degrees) < 0.01 ? 0 : degrees;
}

/**
 * Where a line of a shape is now; of the faces of a wall that one that is nearer to a place, when there is one. A straight
 * wall doesn't show that it was mirrored, so others tell.
 */
export function lineNow(
  doc: Doc,
  before: Page,
  now: Page,
  { shape, was }: OnLine,
  { near, isMirrored: isPlanMirrored = false }: { near?: Point | undefined; isMirrored?: boolean } = {},
): Stretch | undefined {
  const [old, is] = [before.shapes[shape], now.shapes[shape]];
  if (!old || !is) return undefined;
  const all = stretchesOf(doc, now, is);
  if (all.length !== stretchesOf(doc, before, old).length) return undefined;
  const other = OTHER_FACE[was.role];
  const find = (role: Stretch['role']) => all.find(line => line.side === was.side && line.role === role);
  if (!other) return find(was.role);
  const isSwapped = isMirrored(doc, before, now, old, is) || (old.kind === 'line' && isPlanMirrored);
  if (!near) return find(isSwapped ? other : was.role);
  const [one, two] = [find(was.role), find(other)];
  const far = (line: Stretch | undefined) => (line ? distanceToSegment(near, line.a, line.b) : Infinity);
  return far(two) < far(one) ? two : one;
}

/** Where a place of a shape is now. */
export function placeNow(doc: Doc, before: Page, now: Page, hold: Exclude<Hold, { line: OnLine }>): Point | undefined {
  const [old, is] = [before.shapes[hold.shape], now.shapes[hold.shape]];
  if (!old || !is) return undefined;
  if ('part' in hold) {
    const at = apply(worldMatrix(now, is), { x: hold.part.x * is.w, y: hold.part.y * is.h });
    const curve = hold.onCurve && shapeSegments(doc, now, is)[hold.onCurve.edge];
    const on = curve?.c1 ? placeOnCurve(curve, hold.onCurve!.at) : at;
    // Corners keep their roundness in a box that was stretched.
    return pointDistance(at, on) < NEAR_CURVE ? at : on;
  }
  const spots = spotsOf(doc, now, is);
  return spots.length === spotsOf(doc, before, old).length ? spots[hold.spot] : undefined;
}

/** The same place on a line that has moved, turned or changed its length. */
export function carriedAlong(was: Stretch, is: Stretch, p: Point): Point {
  const length = pointDistance(was.a, was.b);
  const u = directionOf(was);
  return lerpPoint(is.a, is.b, ((p.x - was.a.x) * u.x + (p.y - was.a.y) * u.y) / length);
}
