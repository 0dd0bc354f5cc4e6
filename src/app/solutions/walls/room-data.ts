import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { DataGraphicPos, Doc, Page, Shape } from '../../core/types/index.ts';
import '../../data/graphics/data-graphic.tsx';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isObstacle, isOn, type Obstacle, obstaclesOn } from './obstacles.ts';

const telling = shapesOfKind(shape => isRoom(shape) && shape.dg !== undefined);

/** Where a room can show its data: in its corners, then at the middle of its walls. */
const PLACES: readonly DataGraphicPos[] = (['left', 'right', 'center'] as const).flatMap(h =>
  (['top', 'bottom'] as const).map(v => ({ h, v })),
);

/** The place at which the data of a room cover nothing; none where they don't at their usual one, or do everywhere. */
function clearPlace(doc: Doc, page: Page, room: Shape, obstacles: readonly Obstacle[]): DataGraphicPos | undefined {
  const bounds = shapeBounds(page, room);
  const isClear = (dataAt?: DataGraphicPos) => {
    const { dataAt: _, ...sol } = room.sol ?? {};
    const box = extrasBounds(doc, page, { ...room, children: undefined, sol: { ...sol, ...(dataAt && { dataAt }) } });
    return !box || (rectInside(box, bounds, 0.05) && !obstacles.some(one => isOn(one, box)));
  };
  return isClear() ? undefined : PLACES.find(isClear);
}

/** What rooms show of their data keeps clear of doors and furniture. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  const rooms = telling(before, base, changed);
  if (rooms.length === 0) return;
  const now = edit.now();
  const moved = [...changed].flatMap(id =>
    [before.shapes[id], now.shapes[id]].flatMap((shape, i) =>
      shape && (isRoom(shape) || isObstacle(i ? now : before, shape)) ? shapeBounds(i ? now : before, shape) : [],
    ),
  );
  for (const { id } of rooms) {
    const room = now.shapes[id]!;
    const bounds = shapeBounds(now, room);
    if (!moved.some(box => rectsIntersect(box, bounds))) continue;
    const there = now.root.filter(one => one !== id && rectsIntersect(shapeBounds(now, now.shapes[one]!), bounds));
    const obstacles = obstaclesOn(doc, now, there).filter(({ isData, isName }) => !isData && !isName);
    const place = clearPlace(doc, now, room, obstacles);
    const { dataAt } = room.sol ?? {};
    if (place?.h === dataAt?.h && place?.v === dataAt?.v) continue;
    const target = page.shapes[id]!;
    if (place) target.sol = { ...room.sol, dataAt: place };
    else delete target.sol!.dataAt;
    changed.add(id);
  }
}, 'last');
