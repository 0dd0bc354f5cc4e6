import type { Shape } from '../../core/types/index.ts';

/** Know cells of tables that stand fast: when one is cut, only its text goes, and rows of a spreadsheet spread from it. */
export const tableCells: ((shape: Shape) => boolean)[] = [];

export const isTableCell = (shape: Shape | undefined): boolean =>
  shape !== undefined && tableCells.some(isKnown => isKnown(shape));
