import { AXES } from '../../core/geometry/axes.ts';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { liesOnOther, lyingOn } from '../../core/layout/lying-on.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';

/** Inches that stay between a class that grew and the next shape, if there were as many. */
const GAP = 0.4;

/** What stands beside a shape, in the same container or group. */
const besides = (page: Page, { id, parent, memberOf }: Shape): Shape[] =>
  Object.values(page.shapes).filter(
    other =>
      other.id !== id &&
      other.kind !== 'line' &&
      other.kind !== 'guide' &&
      other.parent === parent &&
      other.memberOf === memberOf &&
      takesPart(page, other) &&
      !isScenery(other),
  );

/** The shapes of a plain page on which a class lies now and didn't lie before. */
export function coveredBy(before: Page, page: Page, id: string): string[] {
  const [old, now] = [before.shapes[id], page.shapes[id]];
  if (!old || !now) return [];
  const [was, is] = [shapeBounds(before, old), shapeBounds(page, now)];
  return besides(page, now).flatMap(other => {
    const stood = before.shapes[other.id];
    const isNew = stood && !rectsIntersect(shapeBounds(before, stood), was);
    return isNew && rectsIntersect(shapeBounds(page, other), is, -0.01) ? other.id : [];
  });
}

/** The shapes of a plain page that were pushed over its edge; a page that grows has none. */
export function pushedOff(before: Page, page: Page): string[] {
  const isOn = (of: Page, id: string) =>
    rectInside(shapeBounds(of, of.shapes[id]!), { x: 0, y: 0, w: of.w, h: of.h }, 0.01);
  return page.root.filter(id => {
    const [old, now] = [before.shapes[id], page.shapes[id]!];
    return old && old !== now && now.kind !== 'line' && isOn(before, id) && !isOn(page, id);
  });
}

/**
 * The ways by which the neighbours of a class have to move that grew to the right and downwards, and theirs in turn. All
 * keep the gaps that they had, or a usual one.
 */
export function waysAside(page: Page, id: string, was: Rect): Map<string, Point> {
  const ways = new Map<string, Point>();
  const others = besides(page, page.shapes[id]!)
    .filter(other => !liesOnOther(page, other.id))
    .map(shape => ({ to: shape.id, box: shapeBounds(page, shape) }));
  const grown = [{ was, is: shapeBounds(page, page.shapes[id]!) }];
  // What is added while the loop runs is visited too.
  for (const { was, is } of grown) {
    for (const { to, box } of others) {
      if (ways.has(to) || rectsIntersect(box, was)) continue;
      const found = [AXES.x, AXES.y].flatMap(([at, size, side, breadth]) => {
        const gap = box[at] - was[at] - was[size];
        const by = is[at] + is[size] + Math.min(GAP, gap) - box[at];
        const isBeside = is[side] < box[side] + box[breadth] && box[side] < is[side] + is[breadth];
        return gap > -1e-6 && by > 1e-6 && isBeside ? { x: 0, y: 0, [at]: by } : [];
      });
      const [way] = found.sort((a, b) => a.x + a.y - b.x - b.y);
      if (!way) continue;
      // Marks go with what they are on.
      for (const moved of [to, ...lyingOn(page, to)]) ways.set(moved, way);
      grown.push({ was: box, is: { ...box, x: box.x + way.x, y: box.y + way.y } });
    }
  }
  return ways;
}
