import { AXES } from '../../core/geometry/axes.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { frameSeparators, isFrame } from './chart.ts';
import { isSame } from './dragged.ts';
import { isPool } from './pool-lanes.ts';

/** Inches that charts and pools keep from each other at most when one of them grows. */
const BETWEEN = 0.5;

/** Whether a shape is a chart or a pool that stands on the page by itself. */
const isWhole = (shape: Shape | undefined): shape is Shape =>
  (isFrame(shape) || isPool(shape)) && shape.memberOf === undefined && shape.parent === undefined && !shape.angle;

const partsOf = (page: Page, chart: Shape): string[] =>
  isFrame(chart) ? [chart.id, ...frameSeparators(page, chart).map(({ id }) => id)] : [chart.id];

/** The charts and pools behind one that grows move on as far as they must, instead of lying under it. */
recalcHooks.add(({ before, changed, isGoingOn, now, move }) => {
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const was = before.shapes[id];
    if (!isWhole(was)) continue;
    for (const [at, size, beside, width] of [AXES.y, AXES.x]) {
      const page = now();
      const chart = page.shapes[id];
      if (!isWhole(chart)) break;
      const [old, box] = [shapeBounds(before, was), shapeBounds(page, chart)];
      const [from, to] = [old[at] + old[size], box[at] + box[size]];
      if (!isSame(old[at], box[at]) || to < from || isSame(from, to)) continue;
      const behind = page.root.flatMap(other => {
        const [first, shape] = [before.shapes[other], page.shapes[other]];
        if (other === id || !isWhole(first) || !isWhole(shape)) return [];
        const place = shapeBounds(before, first);
        const isBeside = place[beside] >= old[beside] + old[width] || place[beside] + place[width] <= old[beside];
        return isBeside || place[at] < from - 1e-6 ? [] : { shape, was: place[at], is: shapeBounds(page, shape)[at] };
      });
      const gap = Math.min(BETWEEN, ...behind.map(place => place.was - from));
      const by = to + gap - Math.min(...behind.map(({ is }) => is));
      if (behind.length === 0 || by < 1e-6) continue;
      const ids = behind.flatMap(({ shape }) => partsOf(page, shape));
      move(ids, at === 'x' ? by : 0, at === 'y' ? by : 0);
    }
  }
});
