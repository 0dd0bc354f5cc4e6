import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { centerOf, isSameRect, pointInRect } from '../../core/geometry/rect.ts';
import { everyShape, idsOfKind } from '../../core/model/found-on-page.ts';
import { intoFrame, worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Matrix, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import {
  type Between,
  type Enclosed,
  enclosedAt,
  enclosedNow,
  isClosed,
  runsInside,
  seenFrom,
  sidesOfWalls,
} from './enclosed.ts';
import {
  coverFloor,
  type Floor,
  floorsAfter,
  floorsOf,
  isMostlyIn,
  isSameButWalls,
  isSameOutline,
  outlineOf,
  sizeOf,
} from './floors.ts';
import { isNameUnmoved } from './name-place.ts';

/** The spaces of a page that an edit left. */
export const spaces = shapesOfKind(isSpace);

/** The ids of the walls of a plain page that show. */
export const wallIds = idsOfKind(isWall);
/** The ids of the spaces of a plain page. */
export const spaceIds = idsOfKind(isSpace);
const isAnyGone = (ids: readonly string[], { shapes }: Page): boolean => ids.some(id => !shapes[id]);

const isBent = (doc: Doc, space: Shape): boolean => geomOf(doc, space).t === 'path';

const edgesOf = ({ x, y, w, h }: Rect) => [x, x + w, y, y + h] as const;

/** How a space stands on the page, wherever it is: the walls around it are turned like it. */
function stanceOf(page: Page, space: Shape): Matrix {
  const [a, b, c, d] = worldMatrix(page, space);
  return [a, b, c, d, 0, 0];
}

/** What a space covers, as seen from its own stance. */
function floorOf(page: Page, space: Shape, into: Matrix): Rect {
  const { w, h } = space;
  const { x, y } = apply(into, apply(worldMatrix(page, space), { x: w / 2, y: h / 2 }));
  return { x: x - w / 2, y: y - h / 2, w, h };
}

/**
 * What a space fills beside a wall that leaned while its ends were moved one after the other: all but that wall stand
 * where they stood.
 */
function besideStraightened(
  floor: Rect,
  room: Enclosed | undefined,
  changed: ReadonlySet<string>,
): Between | undefined {
  if (!room?.isWhole) return undefined;
  const old = edgesOf(floor);
  const isBeside = (box: Rect) => {
    const moved = edgesOf(box).flatMap((edge, i) => (Math.abs(edge - old[i]!) < 1e-3 ? [] : [room.sides[i]!]));
    return moved.length === 1 && changed.has(moved[0]!.wall);
  };
  return isBeside(room.clear) || isBeside(room.box) ? room : undefined;
}

const isSameFloor = (a: Rect, b: Rect): boolean => isSameRect(a, b, 1e-6);

/** Whether all walls of a page show: rooms don't become one while those between them are hidden. */
export const showsWalls = (page: Page): boolean =>
  everyShape(page.shapes).every(
    shape => !(shape.sol?.wall || shape.sol?.wallRoom) || (!shape.hidden && takesPart(page, shape)),
  );

/** The spaces that lie on a floor. */
export const spacesOn = (doc: Doc, page: Page, { pts }: Floor): Shape[] =>
  everyShape(page.shapes).filter(
    shape => isSpace(shape) && takesPart(page, shape) && isMostlyIn(outlineOf(doc, page, shape), pts),
  );

/** The floor on which a space of an earlier state of the page lies. */
export const homeOf = (doc: Doc, before: Page, now: Page, space: Shape): Floor | undefined => {
  const outline = outlineOf(doc, before, before.shapes[space.id]!);
  return floorsOf(doc, now).find(({ pts }) => isMostlyIn(outline, pts));
};

/** What a space is to fill after an edit; `isOpen` when a wall that closed its room is gone or stands elsewhere. */
interface Following {
  space: Shape;
  box?: { stance: Matrix; clear: Rect };
  floor?: Floor;
  isOpen?: boolean;
}

interface State extends Pick<PageEdit, 'doc' | 'changed' | 'base' | 'isGoingOn'> {
  before: Page;
  now: Page;
}

/** Of the parts into which walls have divided a floor the one that keeps its name: where somebody put that, else the largest. */
function namedPart(doc: Doc, page: Page, space: Shape, parts: readonly Floor[]): Floor {
  const name = isNameUnmoved(space) ? null : textOnPage(doc, page, space);
  const named = name && parts.find(({ pts }) => pointInPolygon(pts, centerOf(name)));
  return named || parts.reduce((most, part) => (sizeOf(part.pts) > sizeOf(most.pts) ? part : most));
}

/** What the spaces of a page fill that were fitted between walls, where that has changed. */
function following({ doc, before, changed, base, isGoingOn, now }: State): Following[] {
  const still = spaces(before, base, changed).filter(({ id }) => before.shapes[id] && !changed.has(id));
  if (still.length === 0) return [];
  const sides = sidesOfWalls(doc, before);
  const sidesNow = sidesOfWalls(doc, now);
  let after: ReadonlyMap<Floor, Floor> | undefined;
  const filled = (outline: readonly Point[]) =>
    floorsOf(doc, before).find(({ pts }) => isSameOutline(pts, outline)) ??
    floorsOf(doc, before).find(floor => isSameButWalls(outline, floor));
  /** What becomes of a floor; of one that new walls divide, what belongs to its space. */
  const nextOf = (was: Floor, space: Shape): Floor | undefined => {
    after ??= floorsAfter(doc, before, now);
    const next = after.get(was);
    const others = new Set([...after].flatMap(([from, to]) => (from === was ? [] : to)));
    const isKnown = (floor: Floor) => floorsOf(doc, before).some(({ pts }) => isSameOutline(pts, floor.pts));
    const parts = floorsOf(doc, now).filter(
      floor => floor === next || (!others.has(floor) && !isKnown(floor) && isMostlyIn(floor.pts, was.pts)),
    );
    return parts.length > 1 ? namedPart(doc, before, before.shapes[space.id]!, parts) : next;
  };
  /**
   * What a space fills now, whatever its outline; nothing when the walls around it stand as they stood. One whose walls had
   * a gap fills what they enclose when that is closed.
   */
  const inOutline = (space: Shape): Following | undefined => {
    const outline = outlineOf(doc, before, before.shapes[space.id]!);
    const was = filled(outline);
    const floor = was ? nextOf(was, space) : closed(outline);
    if (was && !floor) return { space, isOpen: true };
    return floor && !isSameOutline(floor.pts, outline) ? { space, floor } : undefined;
  };
  const closed = (outline: readonly Point[]): Floor | undefined =>
    floorsOf(doc, now).find(floor => {
      const { pts } = floor;
      if (!isMostlyIn(outline, pts) || !isMostlyIn(pts, outline)) return false;
      // Where several spaces lie on a floor there is still a gap between them.
      return !floorsOf(doc, before).some(was => isSameOutline(was.pts, pts)) && spacesOn(doc, before, floor).length < 2;
    });
  return still.flatMap(space => {
    if (isBent(doc, space)) return inOutline(space) ?? [];
    const stance = stanceOf(before, space);
    const into = invertMatrix(stance);
    const floor = floorOf(before, space, into);
    const middle = centerOf(floor);
    const enclosed = enclosedAt(before, seenFrom(sides, into), middle);
    const isFilled = enclosed && (isSameFloor(floor, enclosed.clear) || isSameFloor(floor, enclosed.box));
    if (!isFilled) {
      const room = enclosed
        ? undefined
        : besideStraightened(floor, enclosedAt(now, seenFrom(sidesNow, into), middle), changed);
      if (room) return isSameFloor(floor, room.clear) ? [] : { space, box: { stance, clear: room.clear } };
      // A wall that ends in the room, or only stands in it as yet, doesn't part it.
      return filled(outlineOf(doc, before, before.shapes[space.id]!)) ? (inOutline(space) ?? []) : [];
    }
    const straight = enclosedNow(doc, now, enclosed, into);
    const isSame = straight && isSameFloor(straight.box, enclosed.box) && isSameFloor(straight.clear, enclosed.clear);
    if (enclosed.isWhole && !(straight && isClosed(seenFrom(sidesNow, into), straight.box))) {
      const around = enclosedAt(now, seenFrom(sidesNow, into), middle);
      // A wall that has become shorter still parts the rooms.
      if (!around || !isSameFloor(around.box, enclosed.box)) return inOutline(space) ?? { space, isOpen: true };
    }
    const isEntered = ({ box }: Between) =>
      seenFrom(sidesNow, into).some(side => changed.has(side.wall) && runsInside(side, box));
    if (!straight) return inOutline(space) ?? [];
    const divided = !isGoingOn && isEntered(straight) ? inOutline(space) : undefined;
    if (divided) return divided;
    return isSame || isSameFloor(floor, straight.clear) ? [] : { space, box: { stance, clear: straight.clear } };
  });
}

/**
 * One that fills what walls divide off goes on filling it when they are moved, or others. Where a wall between rooms is
 * taken away, the only name that is left has the whole room; of two each keeps what it had.
 */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (!before) return;
  const isAbout = [...changed].some(id => isWall(before.shapes[id]) || isWall(base.shapes[id]));
  if (!isAbout && !isAnyGone(wallIds(before), base)) return;
  const now = edit.now();
  const all = following({ doc, before, changed, base, isGoingOn, now });
  const open = all.filter(({ isOpen }) => isOpen);
  const cover = (id: string, floor: Floor) => {
    coverFloor(doc, page, now, id, floor);
    changed.add(id);
  };
  const mayUnite = open.length > 0 && showsWalls(now);
  for (const { space } of mayUnite ? open : []) {
    const home = homeOf(doc, before, now, space);
    if (home && spacesOn(doc, now, home).every(other => other.id === space.id)) cover(space.id, home);
  }
  for (const { space, box, floor } of all) {
    if (floor) cover(space.id, floor);
    if (!box) continue;
    const { stance, clear } = box;
    const isOthers = open.some(({ space: other }) =>
      pointInRect(
        clear,
        apply(invertMatrix(stance), apply(worldMatrix(now, other), { x: other.w / 2, y: other.h / 2 })),
      ),
    );
    if (isOthers) continue;
    const place = intoFrame(now, now.shapes[space.id]!, apply(stance, centerOf(clear)));
    Object.assign(page.shapes[space.id]!, place, { w: clear.w, h: clear.h });
    changed.add(space.id);
  }
});
