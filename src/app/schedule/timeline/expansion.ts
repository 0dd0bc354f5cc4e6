/*
 * Works out, in the coordinates of a child timeline, where its first and last day lie on the bar
 * of its parent, and stores the two points in `sol.expand` if they differ from the stored ones.
 */
import { apply, invertMatrix, multiplyMatrix } from '../../core/geometry/matrix.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { timelineFraction } from '../../generators/business/timeline-scale.ts';
import { rounded } from '../../lib/round.ts';
import { barBottom } from './marker-place.ts';
import { isTimeline, recordOf } from './record.ts';

/**
 * Makes the guide lines of an expanded timeline lead to its days on the timeline that it expands; `draft` gives the record
 * to change. Says whether they changed.
 */
export function updateExpansion(
  page: Page,
  child: Shape,
  draft: () => Shape = () => child,
  parent = page.shapes[child.sol?.expandOf ?? ''],
): boolean {
  const old = child.sol?.expand;
  if (!isTimeline(parent)) {
    // `draft` is called only if there is something to remove, so an unchanged child isn't touched.
    if (old) delete draft().sol!.expand;
    return old !== undefined;
  }
  const intoChild = multiplyMatrix(invertMatrix(worldMatrix(page, child)), worldMatrix(page, parent));
  const period = recordOf(parent);
  const { start, end } = recordOf(child);
  const [from, to] = [start, end].map(day => {
    // A day outside the parent's period leads to the nearer end of its bar: a fraction of 1.2
    // becomes 1, which gives `parent.w`.
    const { x, y } = apply(intoChild, {
      x: clamp(timelineFraction(period, day), 0, 1) * parent.w,
      y: barBottom(parent),
    });
    // Rounding keeps tiny differences in the matrices from counting as a change in the comparison
    // below.
    return { x: rounded(x, 4), y: rounded(y, 4) };
  });
  const expand = { x0: from!.x, y0: from!.y, x1: to!.x, y1: to!.y };
  if (old && old.x0 === expand.x0 && old.y0 === expand.y0 && old.x1 === expand.x1 && old.y1 === expand.y1) return false;
  draft().sol!.expand = expand;
  return true;
}
