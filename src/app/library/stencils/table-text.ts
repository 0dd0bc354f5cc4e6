import type { Style } from '../../core/types/index.ts';
import { REVISION_COLUMNS } from '../../generators/form-grid.ts';
import { TYPED_ROW } from '../../generators/typed-rows.ts';

/**
 * The look of a text that fills a drawn table: a line for each row, tabs between the columns. The row's height and the
 * columns' beginnings, but for the first, are inches.
 */
export const tableText = (size: number, row: number, columns: readonly number[]): Pick<Style, 'para' | 'block'> => ({
  para: {
    align: 'left',
    lineSpacing: (72 * row) / size,
    tabs: columns.map(x => ({ pos: 72 * x, align: 'left' })),
  },
  block: { vAlign: 'top', marginT: 0, marginB: 0 },
});

/** The same for a revision table of that width. */
export const revisionText = (w: number, row = TYPED_ROW) =>
  tableText(
    7,
    row,
    REVISION_COLUMNS.slice(1).map(({ from }) => from * w),
  );
