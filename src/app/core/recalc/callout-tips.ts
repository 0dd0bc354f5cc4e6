import { centerOf } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { pointedAt } from '../pages/callout-tip.ts';
import { adjustsOf } from '../style/geometry.ts';
import type { Page, Shape } from '../types/index.ts';

/** Adjust values in 100,000ths of the size that differ by less are equal. */
const TOLERANCE = 500;

const isSame = (a: Record<string, number>, b: Record<string, number>) =>
  Object.keys(a).every(key => Math.abs(a[key]! - (b[key] ?? 0)) < TOLERANCE);

/** How a callout lies to its target. */
function stance(page: Page, callout: Shape, target: Shape): number[] {
  const [a, b] = [shapeBounds(page, callout), shapeBounds(page, target)];
  const [from, to] = [centerOf(a), centerOf(b)];
  return [from.x - to.x, from.y - to.y, a.w, a.h, b.w, b.h];
}

/** Callouts that pointed at their targets still do after one of the two has moved. */
export function keepPointing(work: WorkPage, callouts: readonly string[]): void {
  const { doc, before, changed } = work;
  if (!before) return;
  for (const id of callouts) {
    const callout = work.get(id)!;
    const targetId = callout.callout!.target!;
    if (callout.parent || (!changed.has(id) && !changed.has(targetId))) continue;
    const target = work.get(targetId);
    const old = before.shapes[id];
    const oldTarget = before.shapes[targetId];
    if (!target || !oldTarget || old?.callout?.target !== targetId) continue;
    const was = stance(before, old, oldTarget);
    if (stance(work.page, callout, target).every((value, i) => Math.abs(value - was[i]!) < 1e-6)) continue;
    const aimed = pointedAt(doc, before, old, oldTarget);
    if (!aimed || !isSame(aimed, adjustsOf(doc, old))) continue;
    // With another shape it may have no tip any more.
    const adj = pointedAt(doc, work.page, callout, target);
    if (adj && !isSame(adj, adjustsOf(doc, callout))) work.put(id, { adj });
  }
}
