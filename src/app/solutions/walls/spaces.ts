import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { isSameRect, pointInRect } from '../../core/geometry/rect.ts';
import { everyShape } from '../../core/model/found-on-page.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText, paraText, plainTextOf } from '../../core/model/rich-text.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, masterOf } from '../../core/style/geometry.ts';
import type { DataField, Doc, Page, Point, Rect, Shape, TextPara } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { madeRowsHooks } from '../../data/recordsets/row-homes.ts';
import { clearOutlines } from '../../render/plan/clear-room.ts';
import { isRoomOfWalls, isSpace } from '../../render/plan/rooms.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { type Between, enclosedAt, sidesOfWalls } from './enclosed.ts';
import { coverFloor, type Floor, floorAt, floorsOf, holds, isSameOutline, outlineOf } from './floors.ts';
import { spaces } from './walled-floors.ts';

const tellsArea = ({ runs }: TextPara) => runs.some(({ f }) => f?.type === 'area');

/** Lets a shape with a text say how large it is, once. */
export function showArea(shape: Shape): void {
  const shows = shape.text?.paras.some(tellsArea);
  if (shape.text && !shows) shape.text.paras.push({ runs: [{ t: '', f: { type: 'area' } }] });
}

const withoutArea = ({ data = [] }: Shape): DataField[] => deepCopy(data.filter(({ key }) => key !== 'Area'));

/** Gives a space the fields that it lacks of those that every space has. */
export function askForMore(space: Shape): void {
  const own = space.data ?? [];
  const missing = builtinMaster('fp.space')!.data!.filter(({ key }) => !own.some(field => field.key === key));
  if (missing.length > 0) space.data = [...own, ...deepCopy(missing)];
}

/** What a room is called, without what it says of its size. */
export const nameOf = ({ text }: Shape): string =>
  (text?.paras ?? [])
    .filter(para => !tellsArea(para))
    .map(paraText)
    .join('\n');

/** What is typed on a room is its name, also in its data. */
function keepName(room: Shape, name: string): void {
  const field = room.data?.find(({ key }) => key === 'Name');
  if (field && field.value !== name) field.value = name;
}

/** A name that is typed over all that a space says leaves the area; who takes only the area away wants none. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !now || was.text === now.text || !hasText(now)) continue;
    if (nameOf(was) !== nameOf(now) && (isSpace(now) || isRoomOfWalls(now))) {
      const name = nameOf(now).trim();
      keepName(page.shapes[id]!, name);
      const around = isSpace(now) && everyShape(base.shapes).find(room => isFilledBy(room, now));
      if (around) {
        keepName(page.shapes[around.id]!, name);
        changed.add(around.id);
      }
    }
    if (!isSpace(was) || !isSpace(now)) continue;
    const isLost = was.text?.paras.some(tellsArea) && !now.text!.paras.some(tellsArea);
    if (isLost && nameOf(was) !== nameOf(now)) showArea(page.shapes[id]!);
  }
});

const BOX = ['x', 'y', 'w', 'h', 'angle'] as const;

/** What a space can cover: a room, or a part of one between walls. */
type Place = Pick<Shape, 'parent' | (typeof BOX)[number]>;

/** A room with its walls up to their middle lines, and what is clear between them. */
interface Room {
  edge: Place;
  clear: Place;
}

const placeOf = ({ x, y, w, h }: Rect): Place => ({ x: x + w / 2, y: y + h / 2, w, h });
const boxOf = ({ x, y, w, h }: Place): Rect => ({ x: x - w / 2, y: y - h / 2, w, h });

const between = ({ box, clear }: Between): Room => ({ edge: placeOf(box), clear: placeOf(clear) });

/** A rectangular room with walls of its own. */
function within(room: Shape): Room {
  const t = isWall(room) ? wallWidthOf(room) : 0;
  return { edge: room, clear: { ...room, w: Math.max(0, room.w - t), h: Math.max(0, room.h - t) } };
}

/** What is turned by quarters covers the same as something upright. */
function upright(place: Place): Place {
  const { parent, x, y, w, h, angle = 0 } = place;
  const quarters = Math.round(angle / 90);
  if (Math.abs(angle - 90 * quarters) > 1e-6) return place;
  return { parent, x, y, ...(quarters % 2 ? { w: h, h: w } : { w, h }) };
}

function isSamePlace(one: Place, other: Place): boolean {
  const [a, b] = [upright(one), upright(other)];
  return a.parent === b.parent && BOX.every(key => Math.abs((a[key] ?? 0) - (b[key] ?? 0)) < 1e-6);
}

const isSameRoom = (a: Room, b: Room): boolean => isSamePlace(a.edge, b.edge) && isSamePlace(a.clear, b.clear);

/** Whether a space covers exactly what a room encloses. In older drawings they end at the middle lines of the walls. */
const fills = (space: Place, { edge, clear }: Room): boolean => isSamePlace(space, clear) || isSamePlace(space, edge);

const isFilledBy = (room: Shape, space: Shape): boolean => isRoomOfWalls(room) && fills(space, within(room));

/** Its text goes on being read in the direction in which it was, where that can be. */
function fill(space: Shape, { clear }: Room): void {
  const to = upright(clear);
  const isKept = !to.angle && !upright(space).angle;
  const place = isKept ? { ...upright({ ...to, angle: space.angle }), angle: space.angle } : clear;
  for (const key of BOX) {
    if (place[key] !== undefined) space[key] = place[key];
    else delete space[key as 'angle'];
  }
}

function isRectangular(doc: Doc, shape: Shape): boolean {
  const geom = geomOf(doc, shape);
  return geom.t === 'preset' && geom.p === 'rect';
}

/** The room around the middle of a new space. */
const roomAround = (doc: Doc, page: Page, space: Shape): Shape | undefined =>
  Object.values(page.shapes).findLast(
    room =>
      room.kind !== 'line' &&
      room.parent === undefined &&
      isWall(room) &&
      takesPart(page, room) &&
      pointInPolygon(outlineOf(doc, page, room), space),
  );

/** What a new space is to fill: a rectangle, or a floor with another outline. */
type Empty = { isPart: boolean } & ((Room & { floor?: undefined }) | { floor: Floor });

/** The room around the middle of a new space, or the part of it that walls divide off. */
function emptyRoom(doc: Doc, page: Page, space: Shape, room: Shape | undefined): Empty | undefined {
  const others = Object.values(page.shapes).filter(other => isSpace(other) && other !== space);
  const enclosed = enclosedAt(page, sidesOfWalls(doc, page), space);
  const floor = enclosed?.isWhole ? undefined : floorAt(doc, page, space);
  const isWholeRoom = room && (!floor || isSameOutline(floor.pts, clearFloor(doc, page, room)));
  if (floor && !(isWholeRoom && isRectangular(doc, room))) {
    const isTaken = others.some(other => isSameOutline(floor.pts, outlineOf(doc, page, other)));
    return isTaken ? undefined : { floor, isPart: !isWholeRoom };
  }
  const isPart = enclosed !== undefined && !(room && isSameRect(enclosed.box, shapeBounds(page, room), 1e-3));
  if (isPart ? !enclosed.isWhole : !isWholeRoom) return undefined;
  const wanted = isPart ? between(enclosed) : within(room!);
  return others.some(other => fills(other, wanted)) ? undefined : { ...wanted, isPart };
}

/** What is clear between the walls of a room, on the page. */
const clearFloor = (doc: Doc, page: Page, room: Shape): Point[] =>
  (clearOutlines(doc, room)[0] ?? []).map(p => apply(worldMatrix(page, room), p));

/** What walls of any shape leave of a space that they have divided in two, when one half becomes a space of its own. */
function otherFloor(doc: Doc, page: Page, space: Shape, half: Floor): Floor | undefined {
  const outline = outlineOf(doc, page, space);
  if (!holds(outline, half)) return undefined;
  const [rest, ...more] = floorsOf(doc, page).filter(floor => floor !== half && holds(outline, floor));
  return more.length === 0 ? rest : undefined;
}

/** What a wall leaves of a space that it has divided in two, when one half becomes a space of its own. */
function otherHalf(page: Page, sides: ReturnType<typeof sidesOfWalls>, space: Shape, half: Place): Room | undefined {
  const [all, part] = [upright(space), upright(half)];
  if (all.angle || part.angle || space.parent !== half.parent) return undefined;
  const [whole, own] = [boxOf(all), boxOf(part)];
  const [right, bottom] = [own.x + own.w, own.y + own.h];
  const beside: Rect[] = [
    { ...whole, w: own.x - whole.x },
    { ...whole, x: right, w: whole.x + whole.w - right },
    { ...whole, h: own.y - whole.y },
    { ...whole, y: bottom, h: whole.y + whole.h - bottom },
  ];
  if (beside.some(({ w, h }) => Math.min(w, h) < -1e-3)) return undefined;
  const rest = beside.reduce((most, box) => (box.w * box.h > most.w * most.h ? box : most));
  const enclosed = enclosedAt(page, sides, { x: rest.x + rest.w / 2, y: rest.y + rest.h / 2 });
  if (!enclosed?.isWhole) return undefined;
  // Between the halves stands a wall, and the space may have reached into those around it.
  const thickness = Math.max(...enclosed.sides.map(({ wall }) => wallWidthOf(page.shapes[wall]!))) + 1e-3;
  const isRest = beside.every(box => box === rest || Math.min(box.w, box.h) <= thickness);
  return isRest && isSameRect(enclosed.clear, rest, thickness) ? between(enclosed) : undefined;
}

/** Puts a space behind all but the spaces that would cover it. */
function putUnderFurniture(page: Page, id: string): void {
  reorderShapes(page, [id], 'back');
  const { shapes, root } = plain(page);
  const space = shapes[id]!;
  const covers = (other: Shape) => isSpace(other) && pointInRect(boxOf(other), space);
  const last = root.findLastIndex(other => other !== id && covers(shapes[other]!));
  if (space.parent !== undefined || last < 0) return;
  page.root = [...root.slice(0, last + 1).filter(other => other !== id), id, ...root.slice(last + 1)];
}

/** A new space tells how large it is, and lies under what stands in it. In a room it fills it; without a name it takes over the room's. */
function takeRoom(id: string): void {
  const { doc, docPage } = store;
  const hasOwnName = nameOf(docPage.shapes[id]!) !== masterOf(doc, docPage.shapes[id]!)?.text;
  const room = roomAround(doc, docPage, docPage.shapes[id]!);
  const empty = emptyRoom(doc, docPage, docPage.shapes[id]!, room);
  const sides = sidesOfWalls(doc, docPage);
  const halves = Object.values(docPage.shapes).flatMap(other => {
    if (!empty || other.id === id || !isSpace(other)) return [];
    const half = empty.floor
      ? otherFloor(doc, docPage, other, empty.floor)
      : otherHalf(docPage, sides, other, empty.clear);
    return half ? { other: other.id, half } : [];
  });
  store.exec('Add Space', (_, page) => {
    const space = page.shapes[id]!;
    if (empty?.floor) coverFloor(doc, page, docPage, id, empty.floor);
    else if (empty) fill(Object.assign(space, { angle: empty.clear.angle }), empty);
    // A room with walls of its own tells its area itself: no sum counts it twice.
    if (empty && !empty.isPart && space.data) space.data = withoutArea(space);
    if (room && empty) {
      // A flat keeps the name that it was given, and its area.
      const isNamed = hasText(room) && plainTextOf(room) !== masterOf(doc, room)?.text;
      if (!empty.isPart && hasText(room) && !hasOwnName) space.text = deepCopy(room.text)!;
      if (!empty.isPart || !isNamed) delete page.shapes[room.id]!.text;
      // Other rooms are only the walls around their parts, which tell their own areas.
      const isMeasured = room.data?.some(({ key, value }) => key === 'Area' && value === room.sol!.toldArea);
      if (empty.isPart && !isNamed && isMeasured) page.shapes[room.id]!.data = withoutArea(room);
    }
    for (const { other, half } of halves) {
      if ('pts' in half) coverFloor(doc, page, docPage, other, half);
      else fill(page.shapes[other]!, half);
      askForMore(page.shapes[other]!);
    }
    showArea(space);
    putUnderFurniture(page, id);
  });
}

dropHooks.add((id, { sol }) => {
  if (sol?.space) takeRoom(id);
});

madeRowsHooks.push(ids => {
  for (const id of ids) if (store.docPage.shapes[id]?.sol?.space) takeRoom(id);
});

const isBent = (doc: Doc, space: Shape): boolean => geomOf(doc, space).t === 'path';

/** A space that fills a room goes on filling it. */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  if (!before) return;
  const rooms = [...changed].flatMap(id => {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was?.sol?.wallRoom || !now || now.kind === 'line') return [];
    const [old, room] = [within(was), within(now)];
    return isSameRoom(old, room) ? [] : { was: old, now: room };
  });
  if (rooms.length === 0) return;
  for (const { id } of spaces(before, base, changed)) {
    const was = before.shapes[id];
    const room = was && rooms.find(room => fills(was, room.was));
    // One that was moved itself is where it belongs.
    if (!room || !isSamePlace(was, base.shapes[id]!) || isBent(doc, was)) continue;
    fill(page.shapes[id]!, room.now);
    changed.add(id);
  }
});
