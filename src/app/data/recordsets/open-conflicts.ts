import type { RefreshConflict } from '../../core/store/state.ts';
import type { DataLink, Doc } from '../../core/types/index.ts';
import { rowsById } from './recordset.ts';

/**
 * What the user still has to see to after a refresh: not shapes that were deleted or linked to another row since, nor rows that
 * have a shape now.
 */
export function openConflicts(
  { pages, recordsets }: Doc,
  conflicts: readonly RefreshConflict[],
): readonly RefreshConflict[] {
  const hasShape = ({ rs, row }: RefreshConflict) =>
    pages.some(({ shapes }) => Object.values(shapes).some(({ dlink }) => dlink?.rs === rs && dlink.row === row));
  const isInData = (link: DataLink | undefined) => {
    const recordset = recordsets.find(({ id }) => id === link?.rs);
    return recordset !== undefined && rowsById(recordset).has(link!.row);
  };
  return conflicts.filter(conflict => {
    const { kind, shape, page, row } = conflict;
    if (row !== undefined && hasShape(conflict)) return false;
    if (shape === undefined) return true;
    const there = pages.find(({ id }) => id === page)?.shapes[shape];
    return there !== undefined && !(kind === 'missing' && isInData(there.dlink));
  });
}
