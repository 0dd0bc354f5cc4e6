import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder, descendants, topAncestor } from '../../core/model/tree.ts';
import { processOf } from '../../core/process/steps.ts';
import type { Page, Shape } from '../../core/types/index.ts';

/** The shapes of a plain page that were drawn from rows, in groups too. */
export const rowShapes = (page: Page): Shape[] =>
  allIdsInOrder(page).flatMap(id => {
    const shape = page.shapes[id]!;
    return shape.kind !== 'line' && !shape.cont && !shape.sol?.background && shape.sol?.dvId ? shape : [];
  });

/** Those, and the steps of a flowchart that the user has drawn beside them. */
export function allSteps(page: Page): Shape[] {
  const drawn = new Set(rowShapes(page));
  const isOwn = (shape: Shape) => shape.master?.startsWith('flow.') && !shape.cont && takesPart(page, shape);
  const own = new Set(processOf(page).steps.filter(isOwn));
  return allIdsInOrder(page).flatMap(id => {
    const shape = page.shapes[id]!;
    return drawn.has(shape) || own.has(shape) ? shape : [];
  });
}

/** The one of some shapes that a shape is, or is a part of. */
export function oneAround(page: Page, id: string, ids: { has(id: string): boolean }): string | undefined {
  for (let at: string | undefined = id; at !== undefined; at = page.shapes[at]?.parent) if (ids.has(at)) return at;
  return undefined;
}

/** What moves with a step: itself, or a group that holds no other one. */
export function unitOf(page: Page, id: string): string | undefined {
  const top = topAncestor(page, id);
  if (top === id) return id;
  return descendants(page, top).filter(other => page.shapes[other]?.sol?.dvId).length === 1 ? top : undefined;
}
