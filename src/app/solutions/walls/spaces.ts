import { isSameRect, pointInRect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText, paraText, plainTextOf } from '../../core/model/rich-text.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Rect, Shape, TextPara } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { type Enclosed, enclosedAt, enclosedNow, sidesOfWalls } from './enclosed.ts';

const tellsArea = ({ runs }: TextPara) => runs.some(({ f }) => f?.type === 'area');

/** Lets a shape with a text say how large it is, once. */
export function showArea(shape: Shape): void {
  const shows = shape.text?.paras.some(tellsArea);
  if (shape.text && !shows) shape.text.paras.push({ runs: [{ t: '', f: { type: 'area' } }] });
}

const nameOf = ({ text }: Shape): string =>
  (text?.paras ?? [])
    .filter(para => !tellsArea(para))
    .map(paraText)
    .join('\n');

/** What is typed on a space is its name, also in its data. */
function keepName(space: Shape, name: string): void {
  const field = space.data?.find(({ key }) => key === 'Name');
  if (field && field.value !== name) field.value = name;
}

/** A name that is typed over all that a space says leaves the area; who takes only the area away wants none. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was?.sol?.space || !now?.sol?.space || was.text === now.text || !hasText(now)) continue;
    if (nameOf(was) !== nameOf(now)) keepName(page.shapes[id]!, nameOf(now).trim());
    const isLost = was.text?.paras.some(tellsArea) && !now.text!.paras.some(tellsArea);
    if (isLost && nameOf(was) !== nameOf(now)) showArea(page.shapes[id]!);
  }
});

const BOX = ['x', 'y', 'w', 'h', 'angle'] as const;

/** What a space can cover: a room, or a part of one between walls. */
type Room = Pick<Shape, 'parent' | (typeof BOX)[number]>;

const roomOf = ({ x, y, w, h }: Rect): Room => ({ x: x + w / 2, y: y + h / 2, w, h });

/** Whether a space covers exactly what a room encloses. */
const fills = (space: Room, room: Room): boolean =>
  space.parent === room.parent && BOX.every(key => Math.abs((space[key] ?? 0) - (room[key] ?? 0)) < 1e-6);

function fill(space: Shape, room: Room): void {
  for (const key of BOX) {
    if (room[key] !== undefined) space[key] = room[key];
    else delete space[key as 'angle'];
  }
}

function isRectangular(doc: Doc, shape: Shape): boolean {
  const geom = geomOf(doc, shape);
  return geom.t === 'preset' && geom.p === 'rect';
}

/** The rectangular room around the middle of a new space. */
const roomAround = (doc: Doc, page: Page, space: Shape): Shape | undefined =>
  Object.values(page.shapes).findLast(
    room =>
      room.kind !== 'line' &&
      room.parent === undefined &&
      isWall(room) &&
      isRectangular(doc, room) &&
      takesPart(page, room) &&
      pointInRect({ x: 0, y: 0, w: room.w, h: room.h }, intoBox(page, room, space)),
  );

/** What a new space is to fill: the room around its middle, or the part of it that walls divide off. */
function emptyRoom(doc: Doc, page: Page, space: Shape, room: Shape | undefined): Room | undefined {
  const enclosed = enclosedAt(sidesOfWalls(doc, page), space);
  const isPart = enclosed && !(room && isSameRect(enclosed.box, shapeBounds(page, room), 1e-3));
  const wanted = isPart ? roomOf(enclosed.box) : room;
  if (!wanted || (isPart && !enclosed.isWhole)) return undefined;
  const isTaken = Object.values(page.shapes).some(other => other.sol?.space && other !== space && fills(other, wanted));
  return isTaken ? undefined : wanted;
}

/** What a wall leaves of a space that it has divided in two, when one half becomes a space of its own. */
function otherHalf(sides: ReturnType<typeof sidesOfWalls>, space: Shape, half: Room): Room | undefined {
  if (space.angle || half.angle || space.parent !== half.parent) return undefined;
  const [left, top] = [space.x - space.w / 2, space.y - space.h / 2];
  const [from, to] = [
    { x: half.x - half.w / 2, y: half.y - half.h / 2 },
    { x: half.x + half.w / 2, y: half.y + half.h / 2 },
  ];
  const beside: Rect[] = [
    { x: left, y: top, w: from.x - left, h: space.h },
    { x: to.x, y: top, w: left + space.w - to.x, h: space.h },
    { x: left, y: top, w: space.w, h: from.y - top },
    { x: left, y: to.y, w: space.w, h: top + space.h - to.y },
  ];
  const rest = beside.find(({ w, h }) => Math.abs(w * h + half.w * half.h - space.w * space.h) < 1e-3);
  if (!rest || beside.some(({ w, h }) => Math.min(w, h) < -1e-3)) return undefined;
  const enclosed = enclosedAt(sides, { x: rest.x + rest.w / 2, y: rest.y + rest.h / 2 });
  return enclosed?.isWhole && isSameRect(enclosed.box, rest, 1e-3) ? roomOf(enclosed.box) : undefined;
}

/** Puts a space behind all but the spaces that would cover it. */
function putUnderFurniture(page: Page, id: string): void {
  reorderShapes(page, [id], 'back');
  const { shapes, root } = plain(page);
  const space = shapes[id]!;
  const covers = ({ sol, kind, x, y, w, h }: Shape) =>
    sol?.space && kind !== 'line' && pointInRect({ x: x - w / 2, y: y - h / 2, w, h }, space);
  const last = root.findLastIndex(other => other !== id && covers(shapes[other]!));
  if (space.parent !== undefined || last < 0) return;
  page.root = [...root.slice(0, last + 1).filter(other => other !== id), id, ...root.slice(last + 1)];
}

/**
 * A space tells how large it is, and lies under what stands in it. One that is dropped into a room fills it and takes over
 * its name.
 */
dropHooks.add((id, { sol }) => {
  if (!sol?.space) return;
  const { doc, docPage } = store;
  const room = roomAround(doc, docPage, docPage.shapes[id]!);
  const empty = emptyRoom(doc, docPage, docPage.shapes[id]!, room);
  const sides = sidesOfWalls(doc, docPage);
  const halves = Object.values(docPage.shapes).flatMap(other => {
    const half = empty && other.id !== id && other.sol?.space && otherHalf(sides, other, empty);
    return half ? { other: other.id, half } : [];
  });
  store.exec('Add Space', (_, page) => {
    const space = page.shapes[id]!;
    if (empty) fill(space, empty);
    if (room && empty && hasText(room)) {
      // A flat keeps the name that it was given.
      const isNamed = plainTextOf(room) !== masterOf(doc, room)?.text;
      if (empty === room) space.text = deepCopy(room.text)!;
      if (empty === room || !isNamed) delete page.shapes[room.id]!.text;
    }
    for (const { other, half } of halves) fill(page.shapes[other]!, half);
    showArea(space);
    putUnderFurniture(page, id);
  });
});

const spaces = shapesOfKind(({ sol, kind }) => kind !== 'line' && sol?.space === true);

/** A space that fills a room goes on filling it. */
recalcHooks.add(({ before, page, changed, base }) => {
  if (!before) return;
  const rooms = [...changed].flatMap(id => {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    return was?.sol?.wallRoom && now && now.kind !== 'line' && !fills(was, now) ? { was, now } : [];
  });
  if (rooms.length === 0) return;
  for (const { id } of spaces(before, base, changed)) {
    const was = before.shapes[id];
    const room = was && rooms.find(room => fills(was, room.was));
    // One that was moved itself is where it belongs.
    if (!room || !fills(was, base.shapes[id]!)) continue;
    fill(page.shapes[id]!, room.now);
    changed.add(id);
  }
});

const edgesOf = ({ x, y, w, h }: Rect) => [x, x + w, y, y + h] as const;

/**
 * What a space fills beside a wall that leaned while its ends were moved one after the other: all but that wall stand
 * where they stood.
 */
function besideStraightened(space: Shape, room: Enclosed | undefined, changed: ReadonlySet<string>): Rect | undefined {
  if (!room?.isWhole || space.angle || space.parent !== undefined) return undefined;
  const old = edgesOf({ x: space.x - space.w / 2, y: space.y - space.h / 2, w: space.w, h: space.h });
  const moved = edgesOf(room.box).flatMap((edge, i) => (Math.abs(edge - old[i]!) < 1e-3 ? [] : [room.sides[i]!]));
  return moved.length === 1 && changed.has(moved[0]!.wall) ? room.box : undefined;
}

/** One that fills what walls divide off goes on filling it when they are moved. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before || ![...changed].some(id => isWall(before.shapes[id]) && base.shapes[id])) return;
  const still = spaces(before, base, changed).filter(({ id }) => before.shapes[id] && !changed.has(id));
  if (still.length === 0) return;
  const sides = sidesOfWalls(doc, before);
  const now = edit.now();
  const sidesNow = sidesOfWalls(doc, now);
  for (const space of still) {
    const enclosed = enclosedAt(sides, space);
    const box = enclosed
      ? fills(space, roomOf(enclosed.box)) && enclosedNow(doc, now, enclosed)
      : besideStraightened(space, enclosedAt(sidesNow, space), changed);
    if (!box || fills(space, roomOf(box))) continue;
    fill(page.shapes[space.id]!, roomOf(box));
    changed.add(space.id);
  }
});
