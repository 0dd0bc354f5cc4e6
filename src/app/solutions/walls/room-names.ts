import { apply } from '../../core/geometry/matrix.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { centerOf, clamp, inflateRect, pointDistance, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape, TextBlock } from '../../core/types/index.ts';
import { fieldContext } from '../../render/field-context.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isNameUnmoved } from './name-place.ts';
import { isOpening } from './openings.ts';

const isRoom = (shape: Shape): boolean => Boolean(shape.sol?.space || (shape.kind !== 'line' && shape.sol?.wallRoom));

const named = shapesOfKind(shape => isRoom(shape) && hasText(shape));

/** How a shape stands on the page: as it was drawn or on its head, turned to a side, or askew. */
function stanceOf(page: Page, shape: Shape): 'upright' | 'across' | undefined {
  const [a, b] = worldMatrix(page, shape);
  return Math.abs(b) < 1e-6 ? 'upright' : Math.abs(a) < 1e-6 ? 'across' : undefined;
}

/** Furniture, and doors with what they pass as they open. */
const isObstacle = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' &&
  !isRoom(shape) &&
  !isWall(shape) &&
  (!isOpening(shape) || shape.sol?.opening === 'door') &&
  !shape.cont &&
  takesPart(page, shape);

/** Inches around the letters, from there to the walls, and between places that are tried. */
const MARGIN = 0.06;
const TO_WALL = 0.03;
const STEP = 0.125;

/** How much room the text of a shape takes on the page, in inches. */
function textSize(doc: Doc, page: Page, room: Shape): { w: number; h: number } {
  const { char, para } = effectiveStyle(doc, room, themeOf(doc, page));
  const fields = fieldContext(doc, page, '')(room);
  const { lines, h } = layoutText(room.text!, char, para, room.w * 72, room.h * 72, 'top', fields);
  const widest = Math.max(...lines.map(line => line.w)) / 72;
  const [along, across] = [widest + 2 * MARGIN, h / 72 + 2 * MARGIN];
  return stanceOf(page, room) === 'across' ? { w: across, h: along } : { w: along, h: across };
}

/** The places of a box in a room with walls around it, those nearest to its middle first. */
function placesIn(room: Rect, { w, h }: { w: number; h: number }, walls: number): Rect[] {
  const middle = centerOf(room);
  const inner = inflateRect(room, -walls - TO_WALL);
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

/** What stands on a floor and in its groups; a group without rooms, such as a desk with its chair, stands there as one. */
function obstaclesOn(page: Page, ids: readonly string[]): Obstacle[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape) return [];
    if (shape.children && holdsRoom(page, shape)) return obstaclesOn(page, shape.children);
    return isObstacle(page, shape) ? obstacleOf(page, shape) : [];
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

/** A box of the page in the coordinates of a shape that stands straight. */
function boxOf(page: Page, shape: Shape, { x, y, w, h }: Rect): Rect {
  const [a, b] = [intoBox(page, shape, { x, y }), intoBox(page, shape, { x: x + w, y: y + h })];
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), w: Math.abs(a.x - b.x), h: Math.abs(a.y - b.y) };
}

/** Where the name of a room can be read beside its furniture and doors; nothing for the middle. */
function clearBlock(doc: Doc, page: Page, room: Shape, obstacles: readonly Obstacle[]): TextBlock | undefined {
  const bounds = shapeBounds(page, room);
  const inside = obstacles.filter(({ box }) => rectsIntersect(box, bounds));
  const places = placesIn(bounds, textSize(doc, page, room), isWall(room) ? wallWidthOf(room) / 2 : 0);
  const isBox = room.geom?.t !== 'path';
  const onFloor = isBox ? places : places.filter(place => isWithin(doc, page, room, place));
  const isFreeOf = (some: readonly Obstacle[]) => onFloor.find(place => !some.some(other => isOn(other, place)));
  // Where there is no room for it, rather on the way of a door than on furniture.
  const found = isFreeOf(inside) ?? isFreeOf(inside.filter(({ swing }) => !swing));
  if (!found || pointDistance(centerOf(found), centerOf(bounds)) < 1e-6) return undefined;
  const box = boxOf(page, room, found);
  return { x: box.x / room.w, y: box.y / room.h, w: box.w / room.w, h: box.h / room.h };
}

/** The names and areas of rooms stand beside the furniture and the ways of doors, as long as there is room and nobody has moved them. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  const rooms = named(before, base, changed);
  const isAbout = (id: string) => {
    const shape = base.shapes[id] ?? before.shapes[id];
    return shape !== undefined && (isRoom(shape) || isObstacle(base, shape));
  };
  if (rooms.length === 0 || ![...changed].some(isAbout)) return;
  const now = edit.now();
  const obstacles = obstaclesOn(now, now.root);
  for (const { id } of rooms) {
    const room = now.shapes[id]!;
    if (!isNameUnmoved(room) || !stanceOf(now, room)) continue;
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
