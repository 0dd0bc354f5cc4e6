import { apply } from '../../core/geometry/matrix.ts';
import { intoBox, parentMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isTimeline, timelineParts } from './record.ts';

/** How far from a timeline, in inches, something may be dropped to belong to it. */
const REACH = 4;

/** The timeline of a plain page that a shape lies next to. What lies beyond its ends is thrice as far away. */
export function nearestTimeline(page: Page, shape: Shape, reach = REACH): Shape | undefined {
  const pin = apply(parentMatrix(page, shape), shape);
  let best: Shape | undefined;
  let least = Infinity;
  for (const id of timelineParts(page)) {
    const timeline = page.shapes[id]!;
    if (id === shape.id || !isTimeline(timeline) || !takesPart(page, timeline)) continue;
    // A timeline that shows an interval at large takes its days from it.
    if (timeline.sol.expandSrc === shape.id) continue;
    const { x, y } = intoBox(page, timeline, pin);
    const beyond = Math.max(0, -x, x - timeline.w);
    const score = 3 * beyond + Math.abs(y - timeline.h / 2);
    if (score >= least || score > reach) continue;
    best = timeline;
    least = score;
  }
  return best;
}
