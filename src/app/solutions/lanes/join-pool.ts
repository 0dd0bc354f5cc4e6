import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { headingInsets } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { isOpen } from '../../core/pages/drop-target.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { mayChange } from '../../core/store/may-change.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { axesOf } from './chart.ts';
import { setBox } from './layout.ts';
import { isPool, lanesOf, stack } from './pool-lanes.ts';

/**
 * Makes a pool on a draft page a lane of another one, behind the lanes whose middle lies before a place across the page.
 * The first lane takes in what the pool holds. A pool that is divided by hand is left alone.
 */
function joinPool(page: Page, poolId: string, id: string, at: number): void {
  const now = plain(page);
  const pool = now.shapes[poolId]!;
  const members = pool.cont!.members.filter(member => member !== id);
  const lanes = lanesOf(now, { ...pool, cont: { ...pool.cont!, members } });
  if (lanes.length === 0 && members.some(member => isPool(now.shapes[member]))) return;
  const box = shapeBounds(now, pool);
  const { across, breadth } = axesOf(pool);
  setContainer(page, id, poolId);
  page.shapes[id]!.text = textOf('Lane');
  if (lanes.length === 0) {
    const { l, t, r, b } = headingInsets(pool.cont);
    setBox(page, id, { x: box.x + l, y: box.y + t, w: box.w - l - r, h: box.h - t - b });
    for (const member of members) setContainer(page, member, id);
    return;
  }
  const boxes = lanes.map(lane => ({ id: lane.id, box: shapeBounds(now, lane) }));
  const isBefore = ({ box }: (typeof boxes)[number]) => box[across] + box[breadth] / 2 <= at;
  const before = boxes.findLastIndex(isBefore);
  boxes.splice(before + 1, 0, { id, box: boxes[Math.max(0, before)]!.box });
  const end = stack(page, pool, boxes, box[across], new Set());
  setBox(page, poolId, { ...box, [breadth]: end - box[across] });
}

/** Adds a lane behind a lane of a pool, or as the last one of a pool; one without lanes gets two. */
export function insertPoolLane(selected: Shape): void {
  const { shapes } = store.docPage;
  const home = shapes[selected.memberOf ?? ''];
  const pool = isPool(home) ? home : selected;
  if (!mayChange(pool.id)) return;
  const hasLanes = pool.cont!.members.some(id => isPool(shapes[id]));
  const like = pool === selected ? (lanesOf(store.docPage, pool).at(-1) ?? pool) : selected;
  const at = pool === selected ? Infinity : centerOf(shapeBounds(store.docPage, selected))[axesOf(pool).across];
  store.exec(
    'Insert Swimlane',
    (doc, page) => {
      const add = () => {
        const { x, y, w, h } = like;
        const lane = placeMaster(doc, page, builtinMaster('bpmn.pool')!, x, y, { w, h });
        const { cont, sol, style, quick } = deepCopy(like);
        Object.assign(lane, { sol, cont: { ...cont, members: [] } }, style && { style }, quick && { quick });
        joinPool(page, pool.id, lane.id, at);
        return lane.id;
      };
      if (!hasLanes) add();
      return [add()];
    },
    { arranges: true },
  );
}

/** A pool that is dropped on another one becomes a lane of it. */
dropHooks.add((id, master) => {
  const page = store.docPage;
  const shape = page.shapes[id];
  if (master.id !== 'bpmn.pool' || !isPool(shape) || shape.parent !== undefined) return;
  const at = centerOf(shapeBounds(page, shape));
  const isUnder = (pool: Shape | undefined) =>
    isPool(pool) &&
    pool !== shape &&
    !pool.memberOf &&
    !pool.parent &&
    !pool.angle &&
    isOpen(page, pool) &&
    pool.sol?.dir === shape.sol?.dir &&
    pointInRect(shapeBounds(page, pool), at);
  const pool = page.root.findLast(other => isUnder(page.shapes[other]));
  if (pool === undefined) return;
  store.exec('Insert Swimlane', (_, draft) => joinPool(draft, pool, id, at[axesOf(shape).across]), {
    select: [id],
    arranges: true,
  });
});
