import { gridSnap } from '../../canvas/snap/grid.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { endSnapHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { parseLen } from '../../core/view/units.ts';
import { ppi } from '../../core/view/viewport.ts';
import { wallThicknesses } from '../../render/plan/thickness.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { choices, SEP } from '../../shell/ribbon/controls.ts';
import { straightOnto } from '../straight-onto.ts';
import { isOpening } from './openings.ts';
import { nearestWall, type WallPlace } from './sides.ts';

/** Canvas pixels within which the end of a wall finds another one. */
const REACH = 12;

/** The nearest end or corner of the other walls within reach. */
function cornerNear(doc: Doc, page: Page, own: string, point: Point, reach: number): Point | undefined {
  let best: Point | undefined;
  for (const wall of Object.values(page.shapes)) {
    if (!isWall(wall) || wall.id === own || !takesPart(page, wall)) continue;
    for (const { pts, closed } of vertexPolylines(doc, page, wall)) {
      for (const p of closed ? pts : [pts[0]!, pts.at(-1)!]) {
        if (pointDistance(p, point) <= (best ? pointDistance(best, point) : reach)) best = p;
      }
    }
  }
  return best;
}

/** Inches from its middle line at which an end is on a wall. */
const ON = 0.01;

const isOnWall = (doc: Doc, page: Page, p: Point, own: string): boolean =>
  (nearestWall(doc, page, p, own)?.d ?? Infinity) < ON;

/** A point of the page on the grid, if things snap to that. */
const onGrid = (page: Page, p: Point): Point => (store.view.snap ? gridSnap(page, p).p : p);

const isOnGrid = (page: Page, p: Point): boolean => pointDistance(p, onGrid(page, p)) < 1e-6;

/** The place on a wall's middle line that is on a line of the grid, if a point is all but there. */
function gridPlace(page: Page, { side, pt }: WallPlace, reach: number): Point | undefined {
  const places = store.view.snap ? straightOnto(side.a, side.b, onGrid(page, pt)) : [];
  const [best] = places.sort((a, b) => pointDistance(a, pt) - pointDistance(b, pt));
  return best && pointDistance(best, pt) <= reach ? best : undefined;
}

/** Where the end of a wall goes that is nearly level with the other one, which is on a wall beside the grid. */
function levelWith(page: Page, other: Point, point: Point, reach: number): Point | undefined {
  const across = Math.abs(point.x - other.x) < Math.abs(point.y - other.y) ? 'x' : 'y';
  const isNearly = Math.abs(point[across] - other[across]) <= reach;
  return isNearly ? { ...onGrid(page, point), [across]: other[across] } : undefined;
}

/**
 * The end of a wall goes to a corner of another one, else onto its middle line, where the grid crosses that. A level wall
 * doesn't lean for a corner that is clearly beside the place where it would meet the other one, unless that is nearer to the
 * pointer, nor for the grid.
 */
endSnapHooks.add((doc, page, line, end, point) => {
  const reach = REACH / ppi();
  if (!isWall(line)) return undefined;
  const corner = cornerNear(doc, page, line.id, point, reach);
  const found = nearestWall(doc, page, point, line.id);
  const other = pageRoutePoints(page, line).at(end === 'begin' ? -1 : 0)!;
  const isHeld = isOnWall(doc, page, other, line.id);
  if (!found || found.d >= Math.max(reach, wallWidthOf(found.wall) / 2)) {
    return (
      corner ?? (isHeld && store.view.snap && !isOnGrid(page, other) ? levelWith(page, other, point, reach) : undefined)
    );
  }
  const straight = straightOnto(found.side.a, found.side.b, other).find(p => pointDistance(p, point) <= reach);
  // An end that stands free as yet beside the grid comes along.
  const isFixed = isHeld || isOnGrid(page, other);
  // The other end is led as exactly to its place: it still has to find the level of this one.
  if (!corner) return (isFixed && straight) || (gridPlace(page, found, reach / 2) ?? straight ?? found.pt);
  if (!straight) return corner;
  const isBeside = pointDistance(corner, straight) > reach / 2;
  return isBeside && pointDistance(straight, point) < pointDistance(corner, point) ? straight : corner;
});

const thicknessItems = () => {
  const page = store.docPage;
  const now = store.selShapes.find(isWall);
  const usual = choices(
    'wallThickness',
    wallThicknesses(page).map(({ label, length }) => [label.replace(' inches', '"'), length]),
    length => now !== undefined && Math.abs(wallWidthOf(now) - (parseLen(page, length) ?? 0)) < 1e-4,
  );
  return [...usual, SEP, { label: 'Other Thickness...', cmd: 'wallThickness' }];
};

shapeMenuHooks.add(shape => {
  if (isOpening(shape)) return [{ cmd: 'openingInOut' }, { cmd: 'openingLeftRight' }];
  return isWall(shape) ? [{ label: 'Wall Thickness', icon: 'wall', sub: thicknessItems }] : undefined;
});
