import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { axesOf, frameLanes, isFrame, isLane } from './chart.ts';
import { dressLike } from './new-chart.ts';

/** A lane that is dropped into a chart gets as broad as the one before it, and looks like it. */
dropHooks.add(id => {
  const now = store.docPage;
  const lane = now.shapes[id];
  const frame = isLane(lane) ? now.shapes[lane.memberOf ?? ''] : undefined;
  if (!isFrame(frame)) return;
  const lanes = frameLanes(now, frame);
  const at = lanes.findIndex(other => other.id === id);
  const like = lanes[at - 1] ?? lanes[at + 1];
  if (!like) return;
  const { breadth } = axesOf(frame);
  store.exec(
    'Insert Swimlane',
    (_, page) => {
      dressLike(page.shapes[id]!, like);
      setBox(page, id, { ...shapeBounds(now, lane!), [breadth]: shapeBounds(now, like)[breadth] });
    },
    { arranges: true },
  );
});
