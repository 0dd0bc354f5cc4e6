import { shapeBounds } from '../../core/model/frame.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { isDraft } from '../../core/update.ts';

/** What a shape may be used for, by the layers it is on. */
export type Purpose = 'snap' | 'glue';

export interface Target {
  shape: Shape;
  /** In page coordinates. */
  bounds: Rect;
}

const kept = new WeakMap<Page, Target[]>();

/** The shapes of a page that can take part in snapping, with their bounds; kept for as long as the page is the same. */
function allTargets(page: Page): Target[] {
  const known = kept.get(page);
  if (known) return known;
  const targets: Target[] = [];
  const visit = (ids: readonly string[]) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape || shape.hidden || shape.kind === 'guide') continue;
      targets.push({ shape, bounds: shapeBounds(page, shape) });
      if (shape.children && shape.beh?.snapMembers !== false) visit(shape.children);
    }
  };
  visit(page.root);
  if (!isDraft(page)) kept.set(page, targets);
  return targets;
}

/** Whether the layers of a shape or guide let it take part. */
export function layerAllows(page: Page, { layers }: { layers?: string[] }, purpose: Purpose): boolean {
  return !layers?.length || !page.layers.some(layer => layer[purpose] === false && layers.includes(layer.id));
}

/** The shapes whose bounds meet a rectangle, back to front; those in excluded groups are excluded too. */
export function snapTargets(
  page: Page,
  { x, y, w, h }: Rect,
  exclude: ReadonlySet<string>,
  purpose: Purpose = 'snap',
): Target[] {
  const isExcluded = (shape: Shape) => {
    for (let up: Shape | undefined = shape; up; up = up.parent ? page.shapes[up.parent] : undefined) {
      if (exclude.has(up.id)) return true;
    }
    return false;
  };
  return allTargets(page).filter(
    ({ shape, bounds }) =>
      bounds.x <= x + w &&
      bounds.x + bounds.w >= x &&
      bounds.y <= y + h &&
      bounds.y + bounds.h >= y &&
      !isExcluded(shape) &&
      layerAllows(page, shape, purpose),
  );
}
