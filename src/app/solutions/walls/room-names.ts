import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { centerOf, inflateRect, pointDistance, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { normalAngle } from '../../core/pages/stance.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Rect, Shape, TextBlock } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { squareTurn } from '../../render/text-turn.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { blockAt, isNameUnmoved, putName, textSize } from './name-place.ts';
import { isObstacle, isOn, type Obstacle, obstaclesOn } from './obstacles.ts';

const named = shapesOfKind(shape => isRoom(shape) && hasText(shape));

/** Inches from a name to the walls, and between places that are tried. */
const TO_WALL = 0.03;
const STEP = 0.125;

/** So much closer to what stands there is a name where the room is full, in inches: its letters still touch nothing. */
const TIGHT = 0.05;

/** The places of a box between the walls of a room, those nearest to its middle first. */
function placesIn(room: Rect, inner: Rect, { w, h }: { w: number; h: number }): Rect[] {
  const middle = centerOf(room);
  const centers: Point[] = [];
  for (let x = -Math.floor(room.w / 2 / STEP); x * STEP <= room.w / 2; x++) {
    for (let y = -Math.floor(room.h / 2 / STEP); y * STEP <= room.h / 2; y++) {
      centers.push({ x: middle.x + x * STEP, y: middle.y + y * STEP });
    }
  }
  return centers
    .sort((a, b) => pointDistance(a, middle) - pointDistance(b, middle))
    .map(({ x, y }) => ({ x: x - w / 2, y: y - h / 2, w, h }))
    .filter(box => rectInside(box, inner));
}

/** Whether a place lies within the outline of a room: some have corners that come into their box. */
function isWithin(doc: Doc, page: Page, room: Shape, { x, y, w, h }: Rect): boolean {
  const corners = [x, x + w].flatMap(x => [y, y + h].map(y => intoBox(page, room, { x, y })));
  const outlines = shapeGeometry(doc, room).paths.flatMap(({ segs }) => flattenPath(segs));
  return outlines.some(({ pts }) => corners.every(corner => pointInPolygon(pts, corner)));
}

/** The text of a room in one of the directions in which it can be read, and its places there. */
interface Reading {
  /** Degrees on the page. */
  angle: 0 | 90;
  text: { w: number; h: number };
  places: Rect[];
}

/** How the name of a room can be read: level, and in one that was turned also upwards. */
function readingsOf(doc: Doc, page: Page, room: Shape): Reading[] {
  const bounds = shapeBounds(page, room);
  const inner = inflateRect(bounds, -TO_WALL - (isWall(room) ? wallWidthOf(room) / 2 : 0));
  const reading = (angle: Reading['angle'], length: number): Reading => {
    const text = textSize(doc, page, room, length);
    const all = placesIn(bounds, inner, angle ? { w: text.h, h: text.w } : text);
    const isBox = room.geom?.t !== 'path';
    return { angle, text, places: isBox ? all : all.filter(place => isWithin(doc, page, room, place)) };
  };
  return [reading(0, bounds.w), ...(squareTurn(page, room) ? [reading(90, bounds.h)] : [])];
}

/** Where the name of a room can be read beside its furniture and doors; nothing for the middle. */
function clearBlock(doc: Doc, page: Page, room: Shape, obstacles: readonly Obstacle[]): TextBlock | undefined {
  const bounds = shapeBounds(page, room);
  const inside = obstacles.filter(({ box }) => rectsIntersect(box, bounds));
  const readings = readingsOf(doc, page, room);
  const freeOf = (some: readonly Obstacle[], over = 0) => {
    for (const reading of readings) {
      const place = reading.places.find(place => !some.some(other => isOn(other, inflateRect(place, -over))));
      if (place) return { ...reading, at: centerOf(place) };
    }
    return undefined;
  };
  // Where there is no room for it, rather on the way of a door than on a dimension, on that than under data, and on furniture last.
  const solid = inside.filter(({ swing }) => !swing);
  const withData = solid.filter(({ isDimension }) => !isDimension);
  const furniture = withData.filter(({ isData }) => !isData);
  const found =
    freeOf(inside) ?? freeOf(solid) ?? freeOf(withData) ?? freeOf(furniture) ?? freeOf(furniture, TIGHT) ?? freeOf([]);
  const { at, text, angle } = found ?? { ...readings.at(-1)!, at: centerOf(bounds) };
  const isUsual = normalAngle(angle - squareTurn(page, room)!) === 0 && pointDistance(at, centerOf(bounds)) < 1e-6;
  return isUsual ? undefined : blockAt(page, room, at, text, angle);
}

/** Whether the name of a room was level, and no longer is since the room was turned. */
function isTipped(before: Page, now: Page, id: string): boolean {
  const [was, room] = [before.shapes[id], now.shapes[id]!];
  const [old = 0, turn = 0] = [was && squareTurn(before, was), squareTurn(now, room)];
  const isLevel = ({ textBlock }: Shape, turn: number) => normalAngle(turn + (textBlock?.angle ?? 0)) === 0;
  return was !== undefined && old !== turn && isLevel(was, old) && !isLevel(room, turn);
}

/**
 * The names and areas of rooms stand beside furniture, dimensions and the ways of doors, as long as there is room and nobody
 * has moved them. Those that were moved find another place when the room is turned, where they can be read.
 */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  const rooms = named(before, base, changed);
  const isAbout = (id: string) => {
    const shape = base.shapes[id] ?? before.shapes[id];
    return shape !== undefined && (isRoom(shape) || isDimension(shape) || isObstacle(base, shape));
  };
  if (rooms.length === 0 || ![...changed].some(isAbout)) return;
  const now = edit.now();
  const obstacles = obstaclesOn(doc, now, now.root);
  for (const { id } of rooms) {
    const room = now.shapes[id]!;
    if (squareTurn(now, room) === undefined || !(isNameUnmoved(room) || isTipped(before, now, id))) continue;
    const block = clearBlock(doc, now, room, obstacles);
    if (JSON.stringify(block) === JSON.stringify(room.textBlock)) continue;
    putName(page.shapes[id]!, block);
    changed.add(id);
  }
}, 'last');
