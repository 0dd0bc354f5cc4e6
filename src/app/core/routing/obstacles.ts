import { rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { plainTextOf } from '../model/rich-text.ts';
import type { Page, Rect, Shape } from '../types/index.ts';

export interface Obstacle {
  id: string;
  r: Rect;
}

/** The obstacles of the pages met in the running batch. */
let batch: Map<Page, Obstacle[]> | null = null;

/** Routes many connectors of one page with shared obstacles: nothing but lines may move while it works. */
export function routingBatch<T>(work: () => T): T {
  if (batch) return work();
  batch = new Map();
  try {
    return work();
  } finally {
    batch = null;
  }
}

/** The top-level shapes that connectors go round. */
export function routeObstacles(page: Page): readonly Obstacle[] {
  const known = batch?.get(page);
  if (known) return known;
  const obstacles: Obstacle[] = [];
  for (const id of page.root) {
    const shape = page.shapes[id];
    if (shape && isObstacle(shape)) obstacles.push({ id, r: shapeBounds(page, shape) });
  }
  batch?.set(page, obstacles);
  return obstacles;
}

function isObstacle(shape: Shape): boolean {
  const { kind, hidden, cont, beh, sol } = shape;
  if (kind === 'line' || kind === 'guide' || hidden || cont) return false;
  if (beh && (beh.placeStyle === 'noRoute' || (beh.isTextBox && !plainTextOf(shape)))) return false;
  return !sol || !('cff' in sol || 'background' in sol);
}

/** What stands in the way of a connector: not the shapes that it is glued to, nor the groups round them. */
export function connectorObstacles(page: Page, line: Shape, near?: Rect): Rect[] {
  const own = new Set([line.id]);
  for (const glue of [line.conn?.begin, line.conn?.end]) {
    for (let id = glue?.shape; id; id = page.shapes[id]?.parent) own.add(id);
  }
  const found: Rect[] = [];
  for (const { id, r } of routeObstacles(page)) {
    if ((!near || rectsIntersect(r, near, 1e-9)) && !own.has(id)) found.push(r);
  }
  return found;
}
