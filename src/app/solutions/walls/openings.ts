import { apply, applyToVector, invertMatrix, rotateMatrix } from '../../core/geometry/matrix.ts';
import { pointInPolygon, signedArea } from '../../core/geometry/polyline.ts';
import { clamp, pointDistance } from '../../core/geometry/rect.ts';
import { intoBox, intoFrame, localMatrix, parentMatrix, worldMatrix } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape, SolutionData } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { wallWidthOf } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { floorAt } from './floors.ts';
import {
  directionOf,
  nearestPlace,
  nearestWall,
  placeOnSide,
  pointAlongWall,
  type Side,
  type WallPlace,
  wallSides,
} from './sides.ts';

/** Doors, windows and other shapes that sit in walls. */
export const isOpening = ({ kind, sol }: Shape): boolean => kind !== 'line' && Boolean(sol?.opening);

/** Whether a shape is made as a wall. Openings stay in one that is hidden, and are there when it shows again. */
const isMadeAsWall = (shape: Shape | undefined): shape is Shape =>
  Boolean(shape && (shape.kind === 'line' ? shape.sol?.wall : shape.sol?.wallRoom));

/** Where an opening meets the centre line of its wall, in its own box. */
const anchorInBox = ({ w, h, sol }: Shape): Point => ({ x: w / 2, y: (sol?.wallY ?? 0.5) * h });

const anchorOf = (page: Page, opening: Shape): Point => apply(worldMatrix(page, opening), anchorInBox(opening));

/** How far from a wall an opening still finds it. */
const attachDistance = (wall: Shape): number => Math.max(0.15, 1.5 * wallWidthOf(wall));

/** The way along an opening, as a page vector. */
const axisOf = (page: Page, opening: Shape): Point =>
  applyToVector(parentMatrix(page, opening), applyToVector(rotateMatrix(opening.angle ?? 0), { x: 1, y: 0 }));

/** Whether an opening runs along a side or against it. */
const senseOn = (page: Page, opening: Shape, side: Side): 1 | -1 => {
  const [u, v] = [axisOf(page, opening), directionOf(side)];
  return u.x * v.x + u.y * v.y < -1e-9 ? -1 : 1;
};

interface Placing {
  place: WallPlace;
  sense: 1 | -1;
  /** The wall was mirrored: the opening leads to the same room as before. */
  isMirrored?: boolean;
}

/** The fields of an opening that sits at a place in a wall. */
function placeInWall(page: Page, opening: Shape, { place, sense, isMirrored }: Placing): Partial<Shape> {
  const { wall, side, pt } = place;
  const direction = directionOf(side);
  const frame = invertMatrix(parentMatrix(page, opening));
  const { x, y } = applyToVector(frame, { x: sense * direction.x, y: sense * direction.y });
  const degrees = (Math.atan2(-y, x) * 180) / Math.PI;
  const angle = Math.abs(degrees) < 1e-6 ? 0 : rounded(degrees > 180 - 1e-6 ? -180 : degrees, 4);
  const placed: Shape = {
    ...opening,
    h: opening.sol?.opening === 'door' ? opening.h : wallWidthOf(wall),
    angle,
    flipY: isMirrored ? !opening.flipY : opening.flipY,
  };
  const to = intoFrame(page, opening, pt);
  const from = apply(localMatrix(placed), anchorInBox(placed));
  return {
    h: placed.h,
    angle: angle || undefined,
    flipY: placed.flipY || undefined,
    x: placed.x + to.x - from.x,
    y: placed.y + to.y - from.y,
    sol: { ...opening.sol, inWall: { id: wall.id, at: rounded(place.at, 5) } },
  };
}

/** The place on a side where all of an opening fits between its corners, if the side is long enough. */
function fitting(place: WallPlace, sides: readonly Side[], { w }: Shape): WallPlace {
  const { wall, side, at, d } = place;
  const room = side.length < w ? 0 : Math.min((w + wallWidthOf(wall)) / 2, side.length / 2);
  const along = clamp(at - side.from, room, side.length - room);
  return { ...pointAlongWall(wall, sides, rounded(side.from + along, 5))!, side, d };
}

const outlineArea = (sides: readonly Side[]) => signedArea(sides.map(({ a }) => a));

const isSameLength = (a: Side, b: Side | undefined) => Math.abs(a.length - (b?.length ?? 0)) < 1e-5;

/** What hook and helpers know about one opening after an edit. */
interface Edited {
  doc: Doc;
  before?: Page;
  now: Page;
  opening: Shape;
}

/** Where an opening is on a wall that changed: it goes with a wall that was moved, and stays put in one that was reshaped. */
function carried({ before, now, opening }: Edited, wall: Shape, old: readonly Side[], sides: readonly Side[]): Placing {
  const was = before!.shapes[opening.id]!;
  const { at } = was.sol!.inWall!;
  const oldPlace = pointAlongWall(wall, old, at)!;
  const number = old.indexOf(oldPlace.side);
  const isWhole = old.length === sides.length;
  const anchor = anchorOf(now, opening);
  const sense = senseOn(before!, was, oldPlace.side);
  if (isWhole && old.every((side, i) => isSameLength(side, sides[i]))) {
    const isMirrored = old.length > 2 && outlineArea(old) * outlineArea(sides) < 0;
    return { place: pointAlongWall(wall, sides, at)!, sense, isMirrored };
  }
  if (isWhole) return { place: fitting(placeOnSide(wall, sides[number]!, anchor), sides, opening), sense };
  const place = fitting(nearestPlace(sides.map(side => placeOnSide(wall, side, anchor)))!, sides, opening);
  return { place, sense: senseOn(now, opening, place.side) };
}

const isSamePoint = (p: Point, q: Point, tolerance = 1e-9) => pointDistance(p, q) <= tolerance;

const isSameOutline = (a: readonly Side[], b: readonly Side[]) =>
  a.length === b.length && a.every((side, i) => isSamePoint(side.a, b[i]!.a) && isSamePoint(side.b, b[i]!.b));

/** Whether a shape lies on the page as it did before. */
function isStill({ before, now, opening }: Edited): boolean {
  const was = before?.shapes[opening.id];
  if (!was || was.w !== opening.w || was.h !== opening.h) return false;
  const [M, N] = [worldMatrix(before, was), worldMatrix(now, opening)];
  return M.every((value, i) => Math.abs(value - N[i]!) < 1e-9);
}

/** What an edit means for an opening that sits in a wall; nothing when it has to find one. */
function inItsWall(edited: Edited, wall: Shape): Placing | undefined {
  const { doc, before, now, opening } = edited;
  const sides = wallSides(doc, now, wall);
  if (sides.length === 0) return undefined;
  const was = before?.shapes[opening.id];
  const wallBefore = before?.shapes[wall.id];
  const old = wallBefore && was?.sol?.inWall?.id === wall.id ? wallSides(doc, before!, wallBefore) : [];
  const isWallMoved = old.length > 0 && !isSameOutline(old, sides);
  if (isWallMoved && isStill(edited)) return carried(edited, wall, old, sides);

  const place = pointAlongWall(wall, sides, opening.sol!.inWall!.at)!;
  const placing = { place, sense: senseOn(now, opening, place.side) };
  const isTurnedOnly = was?.x === opening.x && was.y === opening.y && was.parent === opening.parent;
  if ((!isWallMoved && isTurnedOnly) || isSamePoint(anchorOf(now, opening), place.pt, 1e-4)) return placing;
  if (!isWallMoved || old.length !== sides.length) return undefined;
  // Both were stretched with their group.
  const number = old.indexOf(pointAlongWall(wall, old, was!.sol!.inWall!.at)!.side);
  const stretched = placeOnSide(wall, sides[number]!, anchorOf(now, opening));
  if (stretched.d > attachDistance(wall)) return undefined;
  return { place: fitting(stretched, sides, opening), sense: senseOn(now, opening, stretched.side) };
}

/** Whether an opening stands across a side, and will be turned onto it. */
function isAcross(page: Page, opening: Shape, side: Side): boolean {
  const [u, v] = [axisOf(page, opening), directionOf(side)];
  return Math.abs(u.x * v.x + u.y * v.y) < 0.7;
}

/** Whether an opening covers a place on a wall: snapping may have left only its edge there. */
function covers(page: Page, opening: Shape, { wall, pt }: WallPlace): boolean {
  const { x, y } = intoBox(page, opening, pt);
  const half = wallWidthOf(wall) / 2;
  return x >= -half && x <= opening.w + half && y >= -half && y <= opening.h + half;
}

/** The wall that an opening was put on, with the line where it meets walls or with any other part. */
function onNearestWall({ doc, before, now, opening }: Edited): Placing | undefined {
  const middle = apply(worldMatrix(now, opening), { x: opening.w / 2, y: opening.h / 2 });
  const [onLine, inMiddle] = [anchorOf(now, opening), middle].map(point => {
    const found = nearestWall(doc, now, point);
    return found && (found.d <= attachDistance(found.wall) || covers(now, opening, found)) ? found : undefined;
  });
  const found = inMiddle && (!onLine || isAcross(now, opening, onLine.side)) ? inMiddle : onLine;
  if (!found) return undefined;
  const sides = wallSides(doc, now, found.wall);
  const place = fitting(found, sides, opening);
  const isFresh = !before?.shapes[opening.id] && !opening.angle;
  const sense = (isFresh && senseIntoRoom(doc, now, opening, place, sides)) || senseOn(now, opening, place.side);
  return { place, sense };
}

/** How a door runs along a side so that it opens into the room; nothing where there is none, or one on both sides. */
function senseIntoRoom(
  doc: Doc,
  now: Page,
  opening: Shape,
  place: WallPlace,
  sides: readonly Side[],
): 1 | -1 | undefined {
  if (opening.sol!.opening !== 'door') return undefined;
  const corners = sides.map(({ a }) => a);
  const isInRoom = (p: Point) =>
    place.wall.kind === 'line' ? floorAt(doc, now, p) !== undefined : pointInPolygon(corners, p);
  const [sense, other] = ([1, -1] as const).filter(sense => {
    const placed = { ...opening, ...placeInWall(now, opening, { place, sense }) };
    return isInRoom(apply(worldMatrix(now, placed), { x: placed.w / 2, y: placed.h / 2 }));
  });
  return other ? undefined : sense;
}

/**
 * An opening after an edit, as it is then made: the leaf of a door is as wide as the door, and a window that was made a door
 * swings.
 */
function reshaped(doc: Doc, was: Shape | undefined, opening: Shape): Shape {
  if (!was) return opening;
  const { w, h, sol } = opening;
  const master = was.master === opening.master ? undefined : masterOf(doc, opening);
  if (master?.sol?.opening) {
    const { opening: kind, wallY } = master.sol;
    return { ...opening, h: (w * master.h) / master.w, sol: { ...sol, opening: kind, ...(wallY && { wallY }) } };
  }
  const isDoor = was.sol?.opening === 'door' && sol!.opening === 'door';
  return isDoor && was.h === h && was.w > 0 ? { ...opening, h: (h * w) / was.w } : opening;
}

/** Writes what differs into an opening of a draft page; false when nothing does. */
function settle(target: Shape, opening: Shape, placed: Partial<Shape>): boolean {
  const { inWall, opening: kind } = opening.sol!;
  const { inWall: at, opening: newKind, wallY } = placed.sol as Required<SolutionData>;
  const isNear = (a = 0, b = 0) => Math.abs(a - b) < 1e-9;
  const isSame =
    kind === newKind &&
    isNear(opening.x, placed.x) &&
    isNear(opening.y, placed.y) &&
    isNear(opening.h, placed.h) &&
    isNear(((opening.angle ?? 0) - (placed.angle ?? 0)) % 360) &&
    Boolean(opening.flipY) === Boolean(placed.flipY);
  if (isSame && inWall?.id === at.id && inWall.at === at.at) return false;
  target.sol!.inWall = at;
  if (isSame) return true;
  if (kind !== newKind) Object.assign(target.sol!, { opening: newKind, wallY });
  Object.assign(target, { x: placed.x, y: placed.y, h: placed.h });
  for (const key of ['angle', 'flipY'] as const) {
    if (placed[key]) Object.assign(target, { [key]: placed[key] });
    else if (target[key] !== undefined) delete target[key];
  }
  return true;
}

const openings = shapesOfKind(isOpening);

/** Openings go with their walls, and those that are put on a wall sit in it from then on. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  const concerned = openings(before, base, changed).filter(
    ({ id, sol }) => changed.has(id) || (sol!.inWall && changed.has(sol!.inWall.id)),
  );
  if (concerned.length === 0) return;
  const now = edit.now();
  for (const { id } of concerned) {
    const opening = now.shapes[id]!;
    const { inWall } = opening.sol!;
    const wall = inWall && now.shapes[inWall.id];
    const edited: Edited = { doc, before, now, opening };
    const placing =
      (isMadeAsWall(wall) ? inItsWall(edited, wall) : undefined) ??
      (changed.has(id) ? onNearestWall(edited) : undefined);
    if (placing) {
      const made = reshaped(doc, before?.shapes[id], opening);
      if (!settle(page.shapes[id]!, opening, placeInWall(now, made, placing))) continue;
    } else if (inWall) delete page.shapes[id]!.sol!.inWall;
    else continue;
    changed.add(id);
  }
});
