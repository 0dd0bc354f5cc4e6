import { rectInside, unionRect } from '../geometry/rect.ts';
import type { Page, Rect, Shape } from '../types/index.ts';
import { keptBounds } from './bounds.ts';
import { changedSince, shapesBefore } from './found-on-page.ts';

const kept = new WeakMap<Page['shapes'], Rect | null>();

/**
 * The rectangle around all shapes of a plain page. After an edit only the changed ones are looked at, unless one of them
 * stood at its edge.
 */
export function boundsOfAll(page: Page): Rect | null {
  let bounds = kept.get(page.shapes);
  if (bounds === undefined) {
    bounds = boundsAfterEdit(page) ?? around(page, null, page.root);
    kept.set(page.shapes, bounds);
  }
  return bounds;
}

/** The rectangle around another one and the top-level shapes among some. */
function around(page: Page, bounds: Rect | null, ids: readonly string[]): Rect | null {
  let all = bounds;
  for (const id of ids) {
    const shape = page.shapes[id];
    if (shape && !shape.parent) all = unionRect(all, keptBounds(page, shape));
  }
  return all;
}

function boundsAfterEdit(page: Page): Rect | null {
  const shapes = shapesBefore(page);
  const old = shapes && kept.get(shapes);
  if (!old) return null;
  const ids = [...(changedSince({ shapes }, page) ?? [])];
  const isWithin = (shape: Shape | undefined) =>
    !shape || shape.parent !== undefined || rectInside(keptBounds(page, shape), old, -1e-9);
  return ids.every(id => isWithin(shapes[id])) ? around(page, old, ids) : null;
}
