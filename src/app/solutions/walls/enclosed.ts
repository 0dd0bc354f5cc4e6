import { apply, IDENTITY } from '../../core/geometry/matrix.ts';
import { distanceToSegment, segmentIntersection } from '../../core/geometry/polyline.ts';
import { inflateRect, pointInRect } from '../../core/geometry/rect.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Doc, Matrix, Page, Point, Rect } from '../../core/types/index.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { type Side, wallSides } from './sides.ts';

/** How far a wall may lean that stands straight to the eye, in inches. */
export const LEAN = 1e-3;

/** A side of a wall, by its place in the wall's outline. */
interface WallSide extends Side {
  wall: string;
  index: number;
}

/** What four straight walls leave between them. */
export interface Between {
  /** From middle line to middle line. */
  box: Rect;
  /** From face to face: what is free of walls. */
  clear: Rect;
}

export interface Enclosed extends Between {
  /** The walls at the left, at the right, above and below. */
  sides: readonly WallSide[];
  /** It is closed at its corners, no other wall stands in it, and each side has one face. */
  isWhole: boolean;
}

/** The sides of all walls of a plain page that show. */
export const sidesOfWalls = (doc: Doc, page: Page): WallSide[] =>
  Object.values(page.shapes)
    .filter(shape => isWall(shape) && takesPart(page, shape))
    .flatMap(wall => wallSides(doc, page, wall).map((side, index) => ({ ...side, wall: wall.id, index })));

/** The same sides as one sees them who stands otherwise; `into` leads there from the page. */
export const seenFrom = (sides: readonly WallSide[], into: Matrix): readonly WallSide[] =>
  into.every((part, i) => Math.abs(part - IDENTITY[i]!) < 1e-12)
    ? sides
    : sides.map(side => ({ ...side, a: apply(into, side.a), b: apply(into, side.b) }));

/** The first side that one meets on the way from a point to the left or right (x), up or down (y). */
function firstSide(sides: readonly WallSide[], p: Point, axis: 'x' | 'y', way: 1 | -1): WallSide | undefined {
  const across = axis === 'x' ? 'y' : 'x';
  let best: WallSide | undefined;
  let least = Infinity;
  for (const side of sides) {
    const { a, b } = side;
    const t = (p[across] - a[across]) / (b[across] - a[across]);
    if (!(t >= -1e-9 && t <= 1 + 1e-9)) continue;
    const d = way * (a[axis] + t * (b[axis] - a[axis]) - p[axis]);
    if (d < 0 || d >= least) continue;
    best = side;
    least = d;
  }
  return best;
}

/** A box without what walls at its left, at its right, above and below take of it. */
const without = ({ x, y, w, h }: Rect, [left = 0, right = 0, top = 0, bottom = 0]: readonly number[]): Rect => ({
  x: x + left,
  y: y + top,
  w: w - left - right,
  h: h - top - bottom,
});

/** What lies between four sides of a page; nothing where one of them leans or they have changed places. */
function between(page: Page, sides: readonly (WallSide | undefined)[]): Between | undefined {
  const box = boxBetween(sides);
  const clear =
    box &&
    without(
      box,
      sides.map(side => wallWidthOf(page.shapes[side!.wall]!) / 2),
    );
  return clear && clear.w > 0 && clear.h > 0 ? { box, clear } : undefined;
}

function boxBetween(sides: readonly (Side | undefined)[]): Rect | undefined {
  const at = sides.map((side, i) => {
    const axis = i < 2 ? 'x' : 'y';
    return side && Math.abs(side.a[axis] - side.b[axis]) <= LEAN ? (side.a[axis] + side.b[axis]) / 2 : Number.NaN;
  });
  const [left = 0, right = 0, top = 0, bottom = 0] = at;
  return right > left && bottom > top ? { x: left, y: top, w: right - left, h: bottom - top } : undefined;
}

/** How far the ends of walls may be apart that meet to the eye, in inches. */
const GAP = 0.05;

/** Inches from a corner at which both walls still have to be there. Farther on, there may be a way into the next room. */
const BESIDE_CORNER = 0.1;

export function isClosed(sides: readonly Side[], { x, y, w, h }: Rect): boolean {
  const [dx, dy] = [Math.min(w / 2, BESIDE_CORNER), Math.min(h / 2, BESIDE_CORNER)];
  const places = [x, x + w].flatMap((cx, i) =>
    [y, y + h].flatMap((cy, j) => [
      { x: cx, y: cy },
      { x: cx + (i ? -dx : dx), y: cy },
      { x: cx, y: cy + (j ? -dy : dy) },
    ]),
  );
  return places.every(p => sides.some(({ a, b }) => distanceToSegment(p, a, b) <= GAP));
}

/** Whether a side runs through a box, or ends in it. */
export function runsInside({ a, b }: Side, box: Rect): boolean {
  const inner = inflateRect(box, -0.01);
  const [left, top, right, bottom] = [inner.x, inner.y, inner.x + inner.w, inner.y + inner.h];
  if (right <= left || bottom <= top) return false;
  // What cuts through a box without ending in it crosses a diagonal.
  const meets = (from: Point, to: Point) => segmentIntersection(a, b, from, to) !== null;
  return (
    pointInRect(inner, a) ||
    pointInRect(inner, b) ||
    meets({ x: left, y: top }, { x: right, y: bottom }) ||
    meets({ x: right, y: top }, { x: left, y: bottom })
  );
}

/** Whether one side of a room is made of several walls whose faces don't lie in one line. */
function hasStep(page: Page, sides: readonly WallSide[], { box, clear }: Between): boolean {
  const edges = [
    { axis: 'x', across: 'y', size: 'h', at: box.x, face: clear.x, way: 1 },
    { axis: 'x', across: 'y', size: 'h', at: box.x + box.w, face: clear.x + clear.w, way: -1 },
    { axis: 'y', across: 'x', size: 'w', at: box.y, face: clear.y, way: 1 },
    { axis: 'y', across: 'x', size: 'w', at: box.y + box.h, face: clear.y + clear.h, way: -1 },
  ] as const;
  return edges.some(({ axis, across, size, at, face, way }) =>
    sides.some(({ a, b, wall }) => {
      if (Math.abs(a[axis] - at) > GAP || Math.abs(b[axis] - at) > GAP) return false;
      const from = Math.max(Math.min(a[across], b[across]), clear[across]);
      const to = Math.min(Math.max(a[across], b[across]), clear[across] + clear[size]);
      const own = (a[axis] + b[axis]) / 2 + (way * wallWidthOf(page.shapes[wall]!)) / 2;
      return to - from > GAP && Math.abs(own - face) > LEAN;
    }),
  );
}

/** What the straight walls round a point enclose. */
export function enclosedAt(page: Page, sides: readonly WallSide[], p: Point): Enclosed | undefined {
  const around = [
    firstSide(sides, p, 'x', -1),
    firstSide(sides, p, 'x', 1),
    firstSide(sides, p, 'y', -1),
    firstSide(sides, p, 'y', 1),
  ];
  const found = between(page, around);
  if (!found) return undefined;
  return {
    ...found,
    sides: around as WallSide[],
    isWhole:
      isClosed(sides, found.box) && !sides.some(side => runsInside(side, found.box)) && !hasStep(page, sides, found),
  };
}

/** What the same walls enclose on another state of the page, seen in the same way. */
export const enclosedNow = (doc: Doc, page: Page, { sides }: Enclosed, into: Matrix): Between | undefined =>
  between(
    page,
    sides.map(({ wall, index }) => {
      const shape = page.shapes[wall];
      const side = isWall(shape) ? wallSides(doc, page, shape)[index] : undefined;
      return side && seenFrom([{ ...side, wall, index }], into)[0];
    }),
  );
