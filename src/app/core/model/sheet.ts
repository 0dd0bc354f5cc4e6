import type { Page, Shape } from '../types/index.ts';

/** The sheet that a cell belongs to. The page and the document are those passed with the call. */
export type CellTarget = { t: 'shape'; s: Shape } | { t: 'page' } | { t: 'doc' };

/** The name by which formulas always find a shape, such as "Sheet.7". */
export const sheetName = (shape: Pick<Shape, 'id'>): string => `Sheet.${sheetNumber(shape)}`;

export const sheetNumber = (shape: Pick<Shape, 'id'>): number => Number(shape.id.slice(1)) || 0;

/** The shape of the page that a formula calls by name or number. */
export function shapeByName(page: Page, sheet: string): Shape | undefined {
  const numbered = shapeByNumber(page, sheet);
  if (numbered) return numbered;
  const name = sheet.toLowerCase();
  return Object.values(page.shapes).find(shape => shape.name.toLowerCase() === name);
}

/** "Process.7" and "Sheet.7" both name the shape s7. */
export function shapeByNumber(page: Page, sheet: string): Shape | undefined {
  const number = /^[a-z_][\w ]*\.(\d+)$/i.exec(sheet)?.[1];
  return number === undefined ? undefined : page.shapes[`s${number}`];
}
