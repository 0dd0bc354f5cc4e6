import { pointInRect } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { takesPart } from '../../core/pages/layers.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';

/** Lets a shape with a text say how large it is, once. */
export function showArea(shape: Shape): void {
  const shows = shape.text?.paras.some(({ runs }) => runs.some(({ f }) => f?.type === 'area'));
  if (shape.text && !shows) shape.text.paras.push({ runs: [{ t: '', f: { type: 'area' } }] });
}

const BOX = ['x', 'y', 'w', 'h', 'angle'] as const;

/** Whether a space covers exactly what a room encloses. */
const fills = (space: Shape, room: Shape): boolean =>
  space.parent === room.parent && BOX.every(key => Math.abs((space[key] ?? 0) - (room[key] ?? 0)) < 1e-6);

function fill(space: Shape, room: Shape): void {
  for (const key of BOX) {
    if (room[key] !== undefined) space[key] = room[key];
    else delete space[key as 'angle'];
  }
}

function isRectangular(doc: Doc, shape: Shape): boolean {
  const geom = geomOf(doc, shape);
  return geom.t === 'preset' && geom.p === 'rect';
}

/** The rectangular room around the middle of a new space that no other space fills. */
function emptyRoomAround(doc: Doc, page: Page, space: Shape): Shape | undefined {
  const shapes = Object.values(page.shapes);
  return shapes.findLast(room => {
    if (room.kind === 'line' || room.parent !== undefined || !isWall(room) || !isRectangular(doc, room)) return false;
    if (!takesPart(page, room) || !pointInRect({ x: 0, y: 0, w: room.w, h: room.h }, intoBox(page, room, space))) {
      return false;
    }
    return !shapes.some(other => other.sol?.space && other !== space && fills(other, room));
  });
}

/**
 * A space tells how large it is, and lies under what stands in it. One that is dropped into a room fills it and takes over
 * its name.
 */
dropHooks.add((id, { sol }) => {
  if (!sol?.space) return;
  const { doc, docPage } = store;
  const room = emptyRoomAround(doc, docPage, docPage.shapes[id]!);
  store.exec('Add Space', (_, page) => {
    const space = page.shapes[id]!;
    if (room) fill(space, room);
    if (room && hasText(room)) {
      space.text = deepCopy(room.text)!;
      delete page.shapes[room.id]!.text;
    }
    showArea(space);
    reorderShapes(page, [id], 'back');
  });
});

const spaces = shapesOfKind(({ sol, kind }) => kind !== 'line' && sol?.space === true);

/** A space that fills a room goes on filling it. */
recalcHooks.add((_doc, before, page, changed, base) => {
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
