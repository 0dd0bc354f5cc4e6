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

/** Inches from a name to the walls, and between the places that are tried first. */
const TO_WALL = 0.03;
const STEP = 0.125;

/** Between those that are tried where none of these is free, and so many are enough. */
const FINE = STEP / 4;
const MOST = 6000;

/** The places of a box between the walls of a room, those nearest to its middle first. */
function placesIn(room: Rect, inner: Rect, { w, h }: { w: number; h: number }, step: number): Rect[] {
  const middle = centerOf(room);
  const centers: Point[] = [];
  for (let x = -Math.floor(room.w / 2 / step); x * step <= room.w / 2; x++) {
    for (let y = -Math.floor(room.h / 2 / step); y * step <= room.h / 2; y++) {
      centers.push({ x: middle.x + x * step, y: middle.y + y * step });
    }
  }
  return centers
    .map(({ x, y }) => ({ x: x - w / 2, y: y - h / 2, w, h }))
    .filter(box => rectInside(box, inner))
    .map(box => ({ box, d: pointDistance(centerOf(box), middle) }))
    .sort((a, b) => a.d - b.d)
    .map(({ box }) => box);
}

/** Tells whether a place lies within the outline of a room: some have corners that come into their box. */
function within(doc: Doc, page: Page, room: Shape): (place: Rect) => boolean {
  if (room.geom?.t !== 'path') return () => true;
  const outlines = shapeGeometry(doc, room).paths.flatMap(({ segs }) => flattenPath(segs));
  return ({ x, y, w, h }) => {
    const corners = [x, x + w].flatMap(x => [y, y + h].map(y => intoBox(page, room, { x, y })));
    return outlines.some(({ pts }) => corners.every(corner => pointInPolygon(pts, corner)));
  };
}

/** The text of a room in one of the directions in which it can be read, and its places there. */
interface Reading {
  /** Degrees on the page. */
  angle: 0 | 90;
  text: { w: number; h: number };
  places: (step: number) => Rect[];
}

/** How the name of a room can be read: level, and in one that was turned also upwards. */
function readingsOf(doc: Doc, page: Page, room: Shape): Reading[] {
  const bounds = shapeBounds(page, room);
  const inner = inflateRect(bounds, -TO_WALL - (isWall(room) ? wallWidthOf(room) / 2 : 0));
  const isWithin = within(doc, page, room);
  const reading = (angle: Reading['angle'], length: number): Reading => {
    const text = textSize(doc, page, room, length);
    const size = angle ? { w: text.h, h: text.w } : text;
    return { angle, text, places: step => placesIn(bounds, inner, size, step).filter(isWithin) };
  };
  return [reading(0, bounds.w), ...(squareTurn(page, room) ? [reading(90, bounds.h)] : [])];
}

/** How bad it is when a name lies on something as a whole. */
const weightOf = ({ swing, isDimension, isData }: Obstacle): number => (swing ? 0.2 : isDimension ? 1 : isData ? 4 : 8);

/** How much of a place is covered, and by what. */
function coveredAt(place: Rect, obstacles: readonly Obstacle[]): number {
  return obstacles.reduce((sum, one) => {
    if (!isOn(one, place)) return sum;
    const { box } = one;
    const w = Math.min(place.x + place.w, box.x + box.w) - Math.max(place.x, box.x);
    const h = Math.min(place.y + place.h, box.y + box.h) - Math.max(place.y, box.y);
    return sum + (weightOf(one) * w * h) / (place.w * place.h);
  }, 0);
}

/** Where the name of a room can be read beside its furniture and doors; nothing for the middle. */
function clearBlock(doc: Doc, page: Page, room: Shape, obstacles: readonly Obstacle[]): TextBlock | undefined {
  const bounds = shapeBounds(page, room);
  const inside = obstacles.filter(({ box }) => rectsIntersect(box, bounds));
  const readings = readingsOf(doc, page, room);
  const free = (step: number) => {
    for (const reading of readings) {
      const place = reading.places(step).find(place => !inside.some(other => isOn(other, place)));
      if (place) return { ...reading, at: centerOf(place) };
    }
    return undefined;
  };
  const step = Math.max(FINE, Math.sqrt((bounds.w * bounds.h) / MOST));
  const leastCovered = () => {
    let best: { at: Point; covered: number; reading: Reading } | undefined;
    for (const reading of readings) {
      for (const place of reading.places(step)) {
        const covered = coveredAt(place, inside);
        if (covered < (best?.covered ?? Infinity) - 1e-6) best = { at: centerOf(place), covered, reading };
      }
    }
    return best && { ...best.reading, at: best.at };
  };
  const found = free(STEP) ?? free(step) ?? leastCovered();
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
