import { alongHooks } from '../../canvas/clipboard/copy-hooks.ts';
import { frameOf, frameSeparators, isFrame, isLane } from './chart.ts';

/** Lanes are copied with the phases of their chart: they make a chart of their own where they come to none. */
alongHooks.push((page, ids) => {
  const lanes = ids.flatMap(id => (isLane(page.shapes[id]) ? page.shapes[id]! : []));
  const frames = new Set(lanes.flatMap(lane => frameOf(page, lane) ?? []));
  return [...frames]
    .filter(frame => isFrame(frame) && !ids.includes(frame.id))
    .flatMap(frame => frameSeparators(page, frame).map(({ id }) => id));
});
