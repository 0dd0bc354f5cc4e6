import { isSameRect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { containersUnder, setContainer } from '../../core/pages/containers.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameOf, isFrame, isLane } from './chart.ts';
import { TOLERANCE } from './dragged.ts';
import { AIR } from './land.ts';
import { writeLaneData } from './lane-data.ts';
import { layoutCffFrame } from './layout.ts';
import { isLoose } from './make-way.ts';
import { reach } from './pool-lanes.ts';

/** What lies in a lane or pool belongs to it, however that came there: it may have moved or grown until it lay there. */
recalcHooks.add(({ before, base, page, changed, isGoingOn, now }) => {
  if (!before || isGoingOn) return;
  const touched = [...changed].filter(id => isLane(base.shapes[id] ?? page.shapes[id]));
  if (touched.length === 0) return;
  const after = now();
  const isPlaced = (id: string) => {
    const [was, lane] = [before.shapes[id], after.shapes[id]];
    if (!lane || lane.parent !== undefined) return false;
    return !was || !isSameRect(shapeBounds(before, was), shapeBounds(after, lane), TOLERANCE);
  };
  const lanes = new Set(touched.filter(isPlaced));
  if (lanes.size === 0) return;
  const loose = after.root.filter(id => after.shapes[id] && isLoose(after, after.shapes[id]));
  const areaOf = (id: string) => after.shapes[id]!.w * after.shapes[id]!.h;
  const frames = new Set<string>();
  // A box joins only a lane that is larger, as if all had come after it.
  for (const [id, lane] of containersUnder(after, loose, { shapes: {} })) {
    // A picture behind a whole chart stays there.
    if (lane === undefined || !lanes.has(lane) || areaOf(id) > areaOf(lane)) continue;
    setContainer(page, id, lane);
    changed.add(id);
    changed.add(lane);
    const frame = frameOf(after, after.shapes[lane]);
    const step = shapeBounds(after, after.shapes[id]!);
    const now = plain(page);
    if (!isFrame(frame)) {
      reach(after, page, now.shapes[lane]!, step, changed, new Set());
      continue;
    }
    frames.add(frame.id);
    const { across, breadth } = axesOf(frame);
    const box = shapeBounds(now, now.shapes[lane]!);
    const more = step[across] + step[breadth] - box[across] - box[breadth];
    if (more > TOLERANCE) setBox(page, lane, { ...box, [breadth]: box[breadth] + more + AIR }, changed);
  }
  for (const id of frames) {
    layoutCffFrame(page, { id }, changed);
    writeLaneData(page, { id }, changed);
  }
});
