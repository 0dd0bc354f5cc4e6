import type { RefreshConflict } from '../../core/store/state.ts';
import type { Doc } from '../../core/types/index.ts';

/** What the user still has to see to after a refresh: not shapes that were deleted since, nor rows that have a shape now. */
export function openConflicts({ pages }: Doc, conflicts: readonly RefreshConflict[]): readonly RefreshConflict[] {
  const hasShape = ({ rs, row }: RefreshConflict) =>
    pages.some(({ shapes }) => Object.values(shapes).some(({ dlink }) => dlink?.rs === rs && dlink.row === row));
  return conflicts.filter(conflict => {
    const { shape, page, row } = conflict;
    if (shape !== undefined) return pages.some(({ id, shapes }) => id === page && shapes[shape]);
    return row === undefined || !hasShape(conflict);
  });
}
