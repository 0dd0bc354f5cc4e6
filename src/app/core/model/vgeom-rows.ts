import type { FormulaUnit } from '../formula/types.ts';

/** The cells of each row type that can be kept raw, in the order in which files hold them. */
export const VGEOM_ROW_CELLS: Readonly<Record<string, readonly string[]>> = {
  MoveTo: ['X', 'Y'],
  LineTo: ['X', 'Y'],
  RelMoveTo: ['X', 'Y'],
  RelLineTo: ['X', 'Y'],
  ArcTo: ['X', 'Y', 'A'],
  EllipticalArcTo: ['X', 'Y', 'A', 'B', 'C', 'D'],
  RelEllipticalArcTo: ['X', 'Y', 'A', 'B', 'C', 'D'],
  RelCubBezTo: ['X', 'Y', 'A', 'B', 'C', 'D'],
  RelQuadBezTo: ['X', 'Y', 'A', 'B'],
  Ellipse: ['X', 'Y', 'A', 'B', 'C', 'D'],
};

export const VGEOM_ROW_TYPES: ReadonlySet<string> = new Set(Object.keys(VGEOM_ROW_CELLS));

/** Inches, or a plain number for fractions, angles and ratios. */
export function vgeomCellUnit(type: string, column: string): FormulaUnit {
  const plain = type.startsWith('Rel') || (type === 'EllipticalArcTo' && (column === 'C' || column === 'D'));
  return plain ? '' : 'in';
}
