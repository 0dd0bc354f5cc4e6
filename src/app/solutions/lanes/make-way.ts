import { AXES } from '../../core/geometry/axes.ts';
import { centerOf, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isLed } from '../../core/model/led.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { frameSeparators, heldBetween, isFrame } from './chart.ts';
import { isSame } from './dragged.ts';
import { heldIn, isPool } from './pool-lanes.ts';

/** Inches that charts and pools keep from each other at most when one of them grows. */
const BETWEEN = 0.5;

/** Whether a shape is a chart or a pool that stands on the page by itself. */
const isWhole = (shape: Shape | undefined): shape is Shape =>
  (isFrame(shape) || isPool(shape)) && shape.memberOf === undefined && shape.parent === undefined && !shape.angle;

const partsOf = (page: Page, chart: Shape): string[] =>
  isFrame(chart) ? [chart.id, ...frameSeparators(page, chart).map(({ id }) => id)] : [chart.id];

/** Whether a shape lies on the page by itself, and could belong to a lane. */
export function isLoose(page: Page, shape: Shape): boolean {
  if (shape.memberOf !== undefined || shape.sol?.cff || shape.kind === 'line' || shape.kind === 'guide') return false;
  return takesPart(page, shape) && !isScenery(shape) && !isLed(page, shape);
}

/** Whether a chart that grew has come over a shape which finds no place in it: on one of its steps, or across its edge. */
function isCrowded(page: Page, chart: Shape, shape: Shape): boolean {
  const [room, box] = [shapeBounds(page, chart), shapeBounds(page, shape)];
  if (!rectsIntersect(room, box, -1e-6)) return false;
  if (!pointInRect(room, centerOf(box))) return true;
  const held = isFrame(chart) ? heldBetween(page, chart, -Infinity, Infinity) : heldIn(page, chart);
  return held.some(id => {
    const step = page.shapes[id];
    return step && step.kind !== 'line' && rectsIntersect(shapeBounds(page, step), box, -1e-6);
  });
}

/**
 * The charts and pools behind one that grows move on as far as they must, instead of lying under it. So do the shapes there
 * that lie on the page by themselves, unless all find room in its lanes.
 */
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
        if (other === id || !first || !shape) return [];
        if (!(isWhole(first) && isWhole(shape)) && !(isLoose(before, first) && isLoose(page, shape))) return [];
        const place = shapeBounds(before, first);
        const isBeside = place[beside] >= old[beside] + old[width] || place[beside] + place[width] <= old[beside];
        return isBeside || place[at] < from - 1e-6 ? [] : { shape, was: place[at], is: shapeBounds(page, shape)[at] };
      });
      const isTight = behind.some(({ shape }) => !isWhole(shape) && isCrowded(page, chart, shape));
      const moving = isTight ? behind : behind.filter(({ shape }) => isWhole(shape));
      const gap = Math.min(BETWEEN, ...moving.map(place => place.was - from));
      const by = to + gap - Math.min(...moving.map(({ is }) => is));
      if (moving.length === 0 || by < 1e-6) continue;
      const ids = moving.flatMap(({ shape }) => partsOf(page, shape));
      move(ids, at === 'x' ? by : 0, at === 'y' ? by : 0);
    }
  }
});
