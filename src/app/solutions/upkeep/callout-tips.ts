import { isEqual } from '../../core/equal.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { tipOf, tippedAt } from '../../core/pages/callout-tip.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';

/** What a tip points at: its callout's own target, or the foremost shape under it. */
function pointedTo(page: Page, callout: Shape, tip: Point): string | undefined {
  const { target } = callout.callout ?? {};
  if (target) return target;
  return page.root.findLast(id => {
    const shape = page.shapes[id]!;
    return id !== callout.id && shape.kind !== 'line' && pointInRect(shapeBounds(page, shape), tip);
  });
}

const isInPlace = (a: Shape, b: Shape) =>
  (['x', 'y', 'w', 'h', 'angle', 'flipX', 'flipY'] as const).every(field => a[field] === b[field]);

const isMoved = (before: Page, base: Page, id: string): boolean => {
  const [was, now] = [before.shapes[id], base.shapes[id]];
  return was !== undefined && now !== undefined && !isInPlace(was, now);
};

// A tip that somebody has placed stays there when its callout is moved or gets another size, unless what it points at moves
// too.
recalcHooks.add(({ doc, before, page, changed, base }) => {
  if (!before) return;
  for (const id of changed) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was?.adj || !now || was.parent || now.parent || isInPlace(was, now)) continue;
    if (!isEqual(was.adj, now.adj) || !isEqual(was.geom, now.geom)) continue;
    const tip = tipOf(doc, before, was);
    if (!tip) continue;
    const at = pointedTo(before, was, tip);
    const others = at === undefined ? [...changed].filter(other => other !== id) : [at];
    if (others.some(other => isMoved(before, base, other))) continue;
    const adj = tippedAt(doc, now, intoBox(base, now, tip));
    if (adj) page.shapes[id]!.adj = adj;
  }
});
