/*
 * Works out which top-level shapes belong to which room of walls, and registers two rules with the
 * answer: one for what comes along with a room, one for what is copied with it. Both go through
 * the same lookup, which sorts a page's shapes into rooms once and keeps the result for that
 * page's shapes object.
 */
import { pointInPolygon } from '../../core/geometry/polyline.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { emptyPage, pageDoc } from '../../core/model/empty-page.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { companionRules, copiedWithRules } from '../../core/registries/rules.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { clearOutlines } from '../../render/plan/clear-room.ts';
import { isRoomOfWalls } from '../../render/plan/rooms.ts';

const roomsOn = idsOfKind(shape => isRoomOfWalls(shape) && shape.parent === undefined);

/** Rooms have the outlines of built-in masters, or their own. */
const NO_DOC = pageDoc(emptyPage());

/** For each room of walls what is in it, and in its walls. */
type Held = ReadonlyMap<string, readonly string[]>;

/**
 * Holds only while a changed page gets a new shapes object: shapes altered in place would still
 * get the old answer.
 */
const known = new WeakMap<Page['shapes'], Held>();

function heldOn(page: Page): Held {
  const last = known.get(page.shapes);
  if (last) return last;
  const held = new Map<string, string[]>();
  const sizeOf = ({ w, h }: Shape) => w * h;
  const rooms = roomsOn(page).map(id => page.shapes[id]!);
  // Smallest first, so that the search below ends at the innermost room: a chair in a 3 by 3 room
  // within a 10 by 8 one goes to the former, 9 before 80.
  rooms.sort((a, b) => sizeOf(a) - sizeOf(b));
  const outlines = new Map(rooms.map(room => [room.id, clearOutlines(NO_DOC, room)]));
  for (const id of rooms.length > 0 ? page.root : []) {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line' || shape.kind === 'guide' || isScenery(shape)) continue;
    const wall = shape.sol?.inWall?.id;
    const isIn = (room: Shape) => {
      if (room.id === id || sizeOf(shape) > sizeOf(room)) return false;
      // The outlines are in the room's own frame, so the centre is brought there, too.
      const center = intoBox(page, room, centerOf(shapeBounds(page, shape)));
      return outlines.get(room.id)!.some(pts => pointInPolygon(pts, center));
    };
    // What names a wall belongs to that one wherever its centre lies.
    const home = wall === undefined ? rooms.find(isIn)?.id : wall;
    if (home === undefined) continue;
    const others = held.get(home);
    if (others) others.push(id);
    else held.set(home, [id]);
  }
  known.set(page.shapes, held);
  return held;
}

const heldIn = (page: Page, room: Shape): readonly string[] =>
  isRoomOfWalls(room) ? (heldOn(page).get(room.id) ?? []) : [];

/** Floors, doors and windows follow their walls by themselves. */
const isPartOfRoom = ({ sol }: Shape): boolean => Boolean(sol?.space || sol?.inWall);

/** Furniture goes where the room goes that it is in. */
companionRules.push((draft, room) => {
  const page = original(draft);
  return heldIn(page, room).filter(id => !isPartOfRoom(page.shapes[id]!));
});

// Unlike the rule above, this one keeps floors, doors and windows.
copiedWithRules.push(heldIn);
