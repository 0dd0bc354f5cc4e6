import { distanceToSegment, segmentIntersection } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { intoFrame } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { refitLine } from '../../core/model/line-points.ts';
import { isWithinReach } from '../../core/pages/touch.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { LEAN } from './enclosed.ts';
import { type Side, wallSides } from './sides.ts';

const walls = shapesOfKind(isWall);
const isStraight = ({ kind, route, arc }: Shape) => kind === 'line' && !arc && (route?.length ?? 2) === 2;

type Stretch = Pick<Side, 'a' | 'b'>;
type Ends = [begin: Point, end: Point];

/** A side of a wall before and after an edit. */
interface Moved {
  from: Stretch;
  to: Stretch;
}

/** Inches between walls that meet. */
const MEETS = 1e-4;

const isNear = (p: Point, q: Point) => pointDistance(p, q) < MEETS;

function movedSides(doc: Doc, before: Page, now: Page, id: string): Moved[] {
  const [was, is] = [before.shapes[id], now.shapes[id]];
  if (!isWall(was) || !isWall(is)) return [];
  const [old, sides] = [wallSides(doc, before, was), wallSides(doc, now, is)];
  if (old.length !== sides.length) return [];
  return old
    .map((from, i) => ({ from, to: sides[i]! }))
    .filter(({ from, to }) => !isNear(from.a, to.a) || !isNear(from.b, to.b));
}

const endsAt = (p: Point, { from }: Moved) => distanceToSegment(p, from.a, from.b) < MEETS;

/** Where a wall goes that stands between others which moved alike. */
function carried([begin, end]: Ends, moved: readonly Moved[]): Ends | undefined {
  const places = (p: Point) =>
    moved
      .filter(side => endsAt(p, side))
      .flatMap(({ from, to }) => {
        const length = pointDistance(from.a, from.b);
        const isStretched = Math.abs(length - pointDistance(to.a, to.b)) > 1e-4;
        return isStretched ? [] : lerpPoint(to.a, to.b, pointDistance(from.a, p) / length);
      });
  const length = pointDistance(begin, end);
  for (const a of places(begin)) {
    for (const b of places(end)) if (Math.abs(pointDistance(a, b) - length) < 1e-4) return [a, b];
  }
  return undefined;
}

/** Longer than any plan, in inches. */
const FAR = 1e4;

/** Whether a wall leans, and is neither in line with another one nor at a right angle to it. */
function isSlanting(end: Point, other: Point, { a, b }: Stretch): boolean {
  if (Math.min(Math.abs(end.x - other.x), Math.abs(end.y - other.y)) < LEAN) return false;
  const [u, v] = [unitVector({ x: end.x - other.x, y: end.y - other.y }), unitVector({ x: b.x - a.x, y: b.y - a.y })];
  const along = Math.abs(u.x * v.x + u.y * v.y);
  return along > 0.01 && along < 0.9999;
}

/**
 * Where the end of a wall meets the side that it ended at, along its own line; where it is when it doesn't. The line of a
 * leaning wall would soon miss the other one: it goes with their corner.
 */
function stretched(end: Point, other: Point, moved: readonly Moved[]): Point {
  const far = lerpPoint(other, end, FAR / pointDistance(other, end));
  for (const side of moved) {
    if (!endsAt(end, side)) continue;
    const { a, b } = side.to;
    // As near as what counts as ending there: a wall that is dragged may come to lie a hair beside its corner.
    const beyond = MEETS / pointDistance(a, b);
    const met = segmentIntersection(other, far, lerpPoint(a, b, -beyond), lerpPoint(a, b, 1 + beyond))?.p;
    const corner = isNear(end, side.from.a) ? a : isNear(end, side.from.b) ? b : undefined;
    if (corner && isSlanting(end, other, side.from)) return corner;
    if (met && !isNear(met, other)) return { x: rounded(met.x, 9), y: rounded(met.y, 9) };
  }
  return end;
}

function setEnds(page: Page, now: Page, wall: Shape, ends: Ends): void {
  const [begin, end] = ends.map(p => intoFrame(now, wall, p)) as Ends;
  const line = page.shapes[wall.id]!;
  Object.assign(line, { begin, end, route: [{ ...begin }, { ...end }] });
  refitLine(line);
}

/**
 * Where a wall between two others stands when the hand that moved it across went a little astray along it: it keeps to its
 * line. Nothing when it went straight, or was meant to go along. Snapping may have made the stray longer than the way.
 */
function withoutDrift(was: Ends, is: Ends): Ends | undefined {
  const [dx, dy] = [is[0].x - was[0].x, is[0].y - was[0].y];
  const length = pointDistance(was[0], was[1]);
  if (length < MEETS || !isNear(is[1], { x: was[1].x + dx, y: was[1].y + dy })) return undefined;
  const { x, y } = unitVector({ x: was[1].x - was[0].x, y: was[1].y - was[0].y });
  const [along, across] = [dx * x + dy * y, Math.abs(dx * y - dy * x)];
  if (Math.abs(along) < 1e-9 || Math.abs(along) > Math.min(2 * across, length / 4)) return undefined;
  return is.map(p => ({ x: p.x - along * x, y: p.y - along * y })) as Ends;
}

/**
 * Where a wall stands one end of which was led to a corner that lies a little beside the level of the other: that one slides
 * along its wall, and it doesn't lean. Nothing when it can't, or the wall leans more than it is thick.
 */
function withoutLean(was: Ends, is: Ends, thickness: number, sides: () => readonly Side[]): Ends | undefined {
  const led = is.findIndex((p, i) => !isNear(p, was[i]!) && isNear(is[1 - i]!, was[1 - i]!));
  if (led < 0) return undefined;
  const [end, other] = [is[led]!, is[1 - led]!];
  const across = Math.abs(end.x - other.x) < Math.abs(end.y - other.y) ? 'x' : 'y';
  const lean = Math.abs(end[across] - other[across]);
  if (lean < 1e-9 || lean > thickness) return undefined;
  const to = { ...other, [across]: end[across] };
  const isOn = (p: Point) => sides().some(({ a, b }) => distanceToSegment(p, a, b) < MEETS);
  // One that stands free as yet comes along.
  if (!isOn(other) && isOn(end)) return led === 0 ? [end, to] : [to, end];
  const isCorner = (p: Point) => sides().some(({ a, b }) => isNear(p, a) || isNear(p, b));
  const slides = sides().some(({ a, b }) => [other, to].every(p => distanceToSegment(p, a, b) < MEETS));
  if (!slides || !isCorner(end) || isCorner(other)) return undefined;
  return led === 0 ? [end, to] : [to, end];
}

function isSquareTo([begin, end]: Ends, { a, b }: Stretch): boolean {
  const scalar = (end.x - begin.x) * (b.x - a.x) + (end.y - begin.y) * (b.y - a.y);
  return Math.abs(scalar) < 0.01 * pointDistance(begin, end) * pointDistance(a, b);
}

recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  const edited = before ? [...changed].filter(id => isWall(base.shapes[id]) && isWall(before.shapes[id])) : [];
  if (edited.length === 0) return;
  const now = edit.now();
  let found: Side[] | undefined;
  const sides = (): Side[] => {
    found ??= walls(before!, base, changed)
      .filter(wall => !changed.has(wall.id) && takesPart(base, wall))
      .flatMap(wall => wallSides(doc, base, wall));
    return found;
  };
  for (const id of edited) {
    const [was, is] = [before!.shapes[id]!, now.shapes[id]!];
    if (!isStraight(was) || !isStraight(is) || was.parent !== is.parent) continue;
    const [old, moved] = [pageRoutePoints(before!, was) as Ends, pageRoutePoints(now, is) as Ends];
    const ends = withoutDrift(old, moved);
    const isBetween = (all: Ends) =>
      all.every(p => sides().some(side => distanceToSegment(p, side.a, side.b) < MEETS && isSquareTo(all, side)));
    const put = ends ? isBetween(old) && ends : withoutLean(old, moved, wallWidthOf(is), sides);
    if (put) setEnds(page, now, is, put);
  }
}, 'first');

/**
 * Walls that end at another one still do when that one is moved or reshaped, as far as it reaches. Those that end at a
 * resting wall, too, stay there.
 */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const edited = [...changed].filter(id => isWall(base.shapes[id]) && before.shapes[id]);
  if (edited.length === 0) return;
  const now = edit.now();
  const moved = edited.flatMap(id => movedSides(doc, before, now, id));
  if (moved.length === 0) return;
  const others = walls(before, base, changed).filter(wall => !changed.has(wall.id) && takesPart(base, wall));
  const resting = new Map(
    others
      .filter(wall => isStraight(wall) && isWithinReach(base, wall) && !wall.prot?.x && !wall.prot?.y)
      .map(wall => [wall, pageRoutePoints(base, wall) as Ends]),
  );
  const isHeld = (p: Point, wall: Shape) =>
    others.some(
      other =>
        other !== wall &&
        !changed.has(other.id) &&
        wallSides(doc, base, other).some(({ a, b }) => distanceToSegment(p, a, b) < MEETS),
    );
  const put = (wall: Shape, ends: Ends) => {
    setEnds(page, now, wall, ends);
    changed.add(wall.id);
  };
  for (let count = 0; count !== moved.length; ) {
    count = moved.length;
    for (const [wall, ends] of resting) {
      const to = carried(ends, moved);
      if (!to || ends.some(end => isHeld(end, wall))) continue;
      put(wall, to);
      resting.delete(wall);
      moved.push({ from: { a: ends[0], b: ends[1] }, to: { a: to[0], b: to[1] } });
    }
  }
  const stretches = [...resting].flatMap(([wall, [begin, end]]): [Shape, Ends][] => {
    if (isNear(begin, end)) return [];
    const to: Ends = [stretched(begin, end, moved), stretched(end, begin, moved)];
    if (!isNear(to[0], begin) && isHeld(begin, wall)) to[0] = begin;
    if (!isNear(to[1], end) && isHeld(end, wall)) to[1] = end;
    return isNear(to[0], begin) && isNear(to[1], end) ? [] : [[wall, to]];
  });
  for (const [wall, ends] of stretches) put(wall, ends);
}, 'first');
