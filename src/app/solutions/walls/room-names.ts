import { apply } from '../../core/geometry/matrix.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import {
  centerOf,
  clamp,
  inflateRect,
  pointDistance,
  pointsBounds,
  rectInside,
  rectsIntersect,
} from '../../core/geometry/rect.ts';
import { intoBox, parentMatrix, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { normalAngle } from '../../core/pages/stance.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape, TextBlock } from '../../core/types/index.ts';
import { type DimensionLine, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { dimensionSize } from '../../render/dimension/dimension-view.tsx';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { fieldContext } from '../../render/field-context.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { squareTurn } from '../../render/text-turn.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isNameUnmoved } from './name-place.ts';
import { isOpening } from './openings.ts';

const named = shapesOfKind(shape => isRoom(shape) && hasText(shape));

/** Furniture, and doors with what they pass as they open. */
const isObstacle = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' &&
  !isRoom(shape) &&
  !isWall(shape) &&
  (!isOpening(shape) || shape.sol?.opening === 'door') &&
  !shape.cont &&
  !isInk(shape) &&
  takesPart(page, shape);

/** Inches around the letters, from there to the walls, and between places that are tried. */
const MARGIN = 0.06;
const TO_WALL = 0.03;
const STEP = 0.125;

/** How much room the text of a shape takes in lines of a length, in inches. */
function textSize(doc: Doc, page: Page, room: Shape, length: number): { w: number; h: number } {
  const { char, para } = effectiveStyle(doc, room, themeOf(doc, page));
  const fields = fieldContext(doc, page, '')(room);
  const { lines, h } = layoutText(room.text!, char, para, length * 72, 0, 'top', { fields });
  const widest = Math.max(...lines.map(line => line.w)) / 72;
  return { w: widest + 2 * MARGIN, h: h / 72 + 2 * MARGIN };
}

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

/** What no name should lie on. */
interface Obstacle {
  box: Rect;
  /** Of a door that only covers what it passes as it opens. */
  swing?: { hinge: Point; r: number };
  isDimension?: boolean;
  /** What a shape shows of its data. */
  isData?: boolean;
}

function dataOf(doc: Doc, page: Page, shape: Shape): Obstacle[] {
  const box = takesPart(page, shape) && extrasBounds(doc, page, { ...shape, children: undefined });
  return box ? [{ box, isData: true }] : [];
}

function obstacleOf(page: Page, shape: Shape): Obstacle {
  const { w, h, sol } = shape;
  const box = shapeBounds(page, shape);
  const isSingle = sol?.opening === 'door' && Math.abs(w - h) < 1e-3;
  return isSingle ? { box, swing: { hinge: apply(worldMatrix(page, shape), { x: 0, y: h }), r: w } } : { box };
}

function isOn({ box, swing }: Obstacle, name: Rect): boolean {
  if (!rectsIntersect(box, name)) return false;
  if (!swing) return true;
  const { hinge, r } = swing;
  const nearest = { x: clamp(hinge.x, name.x, name.x + name.w), y: clamp(hinge.y, name.y, name.y + name.h) };
  return pointDistance(hinge, nearest) < r;
}

/** The lines of a dimension with their numbers, but for those that lean: there is much room beside them in their box. */
function obstaclesOfDimension(doc: Doc, page: Page, line: DimensionLine): Obstacle[] {
  const size = dimensionSize(effectiveStyle(doc, line, themeOf(doc, page)).char);
  const M = parentMatrix(page, line);
  return dimGeometry(page, line, size).lines.flatMap(({ pts, role }) => {
    const box = pointsBounds(pts.map(p => apply(M, p)));
    const isStraight = role === 'dim' && Math.min(box.w, box.h) < 1e-3;
    return isStraight ? [{ box: inflateRect(box, 1.2 * size), isDimension: true }] : [];
  });
}

/** What stands on a floor and in its groups; a group without rooms, such as a desk with its chair, stands there as one. */
function obstaclesOn(doc: Doc, page: Page, ids: readonly string[]): Obstacle[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape) return [];
    if (shape.children && holdsRoom(page, shape)) return obstaclesOn(doc, page, shape.children);
    if (isDimension(shape)) return takesPart(page, shape) ? obstaclesOfDimension(doc, page, shape) : [];
    const data = shape.dg ? dataOf(doc, page, shape) : [];
    return isObstacle(page, shape) ? [obstacleOf(page, shape), ...data] : data;
  });
}

const holdsRoom = (page: Page, { children = [] }: Shape): boolean =>
  children.some(id => page.shapes[id] && (isRoom(page.shapes[id]) || holdsRoom(page, page.shapes[id])));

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
  const freeOf = (some: readonly Obstacle[]) => {
    for (const reading of readings) {
      const place = reading.places.find(place => !some.some(other => isOn(other, place)));
      if (place) return { ...reading, at: centerOf(place) };
    }
    return undefined;
  };
  // Where there is no room for it, rather on the way of a door than on a dimension, on that than under data, and on furniture last.
  const solid = inside.filter(({ swing }) => !swing);
  const withData = solid.filter(({ isDimension }) => !isDimension);
  const furniture = withData.filter(({ isData }) => !isData);
  const found = freeOf(inside) ?? freeOf(solid) ?? freeOf(withData) ?? freeOf(furniture) ?? freeOf([]);
  const { at, text, angle } = found ?? { ...readings.at(-1)!, at: centerOf(bounds) };
  const turn = normalAngle(angle - squareTurn(page, room)!);
  if (!turn && pointDistance(at, centerOf(bounds)) < 1e-6) return undefined;
  const { x, y } = intoBox(page, room, at);
  const [w, h] = [text.w / room.w, text.h / room.h];
  return { x: x / room.w - w / 2, y: y / room.h - h / 2, w, h, ...(turn && { angle: turn }) };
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
    const target = page.shapes[id]!;
    if (block) {
      target.textBlock = block;
      target.sol!.nameAt = { ...block };
    } else {
      delete target.textBlock;
      delete target.sol!.nameAt;
    }
    changed.add(id);
  }
}, 'last');
