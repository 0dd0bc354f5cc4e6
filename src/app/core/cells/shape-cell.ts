import { roundAt, toNumber } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';
import { boolValue, colorValue, numValue } from '../formula/value.ts';
import type { ColorRef, Doc, Page, Shape } from '../types/index.ts';

/** Where a cell of a shape is read and written. The records may be drafts or plain ones. */
export interface ShapeSheet {
  doc: Doc;
  page: Page;
  s: Shape;
}

/** The fields that a write gives the record; undefined takes a field away. An empty change was accepted, too. */
export type Change<T> = Partial<T>;

/** A cell with a name of its own, as a view onto the fields of the shape. */
export interface ShapeCell {
  read(sheet: ShapeSheet): CellValue;
  /** Read-only without it. */
  write?(sheet: ShapeSheet, value: CellValue): Change<Shape>;
  /** Only lines have it, or only other shapes. */
  only?: 'line' | 'box';
  /**
   * What to say, before its text, of a value that a person can't give the cell. Without it the cell takes what it then
   * reads.
   */
  refusal?(value: CellValue): string | undefined;
}

export type ShapeCells = Readonly<Record<string, ShapeCell>>;

/** How cells read what is written into them. */

export function numberOf(value: CellValue): number {
  if (value.k !== 'n' && value.k !== 's') return 0;
  const number = toNumber(value);
  return typeof number === 'number' ? number : 0;
}

export const wholeOf = (value: CellValue): number => Math.round(numberOf(value)) + 0;

export const isYes = (text: string): boolean => /^(?:true|1|yes)$/i.test(text);

export function truthOf(value: CellValue): boolean {
  return value.k === 'n' ? value.v !== 0 : value.k === 's' && isYes(value.v);
}

/** A flag that is there when true and gone when false. */
export const flagOf = (value: CellValue): true | undefined => truthOf(value) || undefined;

/** How cells show what the records hold. */

export const inches = (v: number): CellValue => numValue(v, 'in');
export const flag = (v: boolean | undefined): CellValue => boolValue(Boolean(v));
export const colorOrZero = (v: ColorRef | null | undefined): CellValue => (v ? colorValue(v) : numValue(0));

/** Degrees of the records, counted in radians by the cells. */
export const angleValue = (degrees = 0): CellValue => numValue((degrees * Math.PI) / 180, 'deg');

/** The angle for the record; a turn too small to see is none. */
export function degreesOf(value: CellValue, decimals: number): number | undefined {
  return roundAt((numberOf(value) * 180) / Math.PI, decimals) || undefined;
}
