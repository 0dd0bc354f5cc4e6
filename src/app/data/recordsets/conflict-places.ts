import type { RefreshConflict } from '../../core/store/state.ts';
import type { Doc, Shape } from '../../core/types/index.ts';

const shapeOf = ({ pages }: Doc, { page, shape }: RefreshConflict): Shape | undefined =>
  pages.find(({ id }) => id === page)?.shapes[shape ?? ''];

/**
 * Conflicts as the user can follow them after a refresh: each names a place where its shape is and can be seen, and copies of
 * a shape on several pages are named once.
 */
export function conflictsInSight(before: Doc, now: Doc, conflicts: readonly RefreshConflict[]): RefreshConflict[] {
  const told = new Set<string>();
  return conflicts.flatMap(conflict => {
    const shape = shapeOf(now, conflict);
    const { dlink, sol } = shape ?? shapeOf(before, conflict) ?? {};
    if (!conflict.shape || !dlink || !sol?.syncId) return conflict;
    const key = JSON.stringify([conflict.kind, sol.syncId]);
    if (told.has(key)) return [];
    told.add(key);
    if (shape && !shape.hidden) return conflict;
    const copy = copyInSight(now, sol.syncId);
    if (copy || shape) return { ...conflict, ...copy };
    const { page: _, shape: __, ...about } = conflict;
    return about;
  });
}

function copyInSight({ pages }: Doc, syncId: string): Pick<RefreshConflict, 'page' | 'shape'> | undefined {
  for (const { id: page, shapes } of pages) {
    const copy = Object.values(shapes).find(({ sol, hidden }) => sol?.syncId === syncId && !hidden);
    if (copy) return { page, shape: copy.id };
  }
  return undefined;
}
