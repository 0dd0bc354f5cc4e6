import { keptBounds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';

/** What a shape may be used for, by the layers it is on. */
export type Purpose = 'snap' | 'glue';

export interface Target {
  shape: Shape;
  /** In page coordinates. */
  bounds: Rect;
}

const kept = new WeakMap<Page, Target[]>();
/** By record, for top-level shapes: the bounds of others depend on their groups too. */
const keptTops = new WeakMap<Shape, Target>();

function topTarget(page: Page, shape: Shape): Target {
  const known = keptTops.get(shape);
  if (known) return known;
  const target = { shape, bounds: keptBounds(page, shape) };
  keptTops.set(shape, target);
  return target;
}

/** The visible shapes of a plain page with their bounds, back to front; kept for as long as the page is the same. */
export function allTargets(page: Page): readonly Target[] {
  const known = kept.get(page);
  if (known) return known;
  const targets: Target[] = [];
  const visit = (ids: readonly string[], isTop: boolean) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape || !takesPart(page, shape)) continue;
      targets.push(isTop ? topTarget(page, shape) : { shape, bounds: shapeBounds(page, shape) });
      if (shape.children) visit(shape.children, false);
    }
  };
  visit(page.root, true);
  kept.set(page, targets);
  return targets;
}

const keptEdges = new WeakMap<readonly Target[], Float64Array>();

/** The left, top, right and bottom edge of each target, in a row: thousands of records take longer to read. */
function edgesOf(targets: readonly Target[]): Float64Array {
  const known = keptEdges.get(targets);
  if (known) return known;
  const edges = new Float64Array(4 * targets.length);
  for (const [i, { bounds }] of targets.entries()) {
    const { x, y, w, h } = bounds;
    edges.set([x, y, x + w, y + h], 4 * i);
  }
  keptEdges.set(targets, edges);
  return edges;
}

/** The targets whose bounds meet a rectangle, back to front. */
function targetsNear(page: Page, { x, y, w, h }: Rect): Target[] {
  const targets = allTargets(page);
  const edges = edgesOf(targets);
  return targets.filter((_, i) => {
    const at = 4 * i;
    return edges[at]! <= x + w && edges[at + 2]! >= x && edges[at + 1]! <= y + h && edges[at + 3]! >= y;
  });
}

/** Whether the layers of a shape or guide let it take part. */
export function layerAllows(page: Page, { layers }: { layers?: string[] }, purpose: Purpose): boolean {
  return !layers?.length || !page.layers.some(layer => layer[purpose] === false && layers.includes(layer.id));
}

/**
 * The shapes whose bounds meet a rectangle, back to front. Those in excluded groups are excluded too, as are the members
 * of groups that keep them to themselves.
 */
export function snapTargets(page: Page, area: Rect, exclude: ReadonlySet<string>, purpose: Purpose = 'snap'): Target[] {
  const isExcluded = (shape: Shape) => {
    if (exclude.has(shape.id)) return true;
    for (let up = page.shapes[shape.parent ?? '']; up; up = page.shapes[up.parent ?? '']) {
      if (exclude.has(up.id) || up.beh?.snapMembers === false) return true;
    }
    return false;
  };
  return targetsNear(page, area).filter(({ shape }) => !isExcluded(shape) && layerAllows(page, shape, purpose));
}
