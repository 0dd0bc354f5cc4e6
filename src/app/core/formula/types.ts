/** The unit a number is shown in; the number itself is in inches, radians, fractions or days. */
export type FormulaUnit =
  '' | 'in' | 'ft' | 'yd' | 'mi' | 'mm' | 'cm' | 'm' | 'km' | 'pt' | 'pc' | 'deg' | 'rad' | '%' | 'bool' | 'date';

export type ErrorCode = '#CIRC!' | '#REF!' | '#NAME?' | '#DIV/0!' | '#VALUE!' | '#N/A';

export type NumberValue = { k: 'n'; v: number; u: FormulaUnit };
export type ErrorValue = { k: 'e'; v: ErrorCode };
export type RefValue = { k: 'r'; sheet?: string; cell: string };

/** What a cell holds: a number ("n"), text ("s"), an error ("e"), a colour ("c") or a cell reference ("r"). */
export type CellValue = NumberValue | { k: 's'; v: string } | ErrorValue | { k: 'c'; v: string } | RefValue;

export type FormulaToken =
  | { t: 'num'; v: number; u: FormulaUnit }
  | { t: 'str'; v: string }
  | { t: 'id'; v: string }
  | { t: 'op'; v: string }
  | { t: 'end' };

/** A parsed formula. Trees are shared between all who evaluate the same text, so nobody changes them. */
export type FormulaNode =
  | { readonly t: 'num'; readonly v: number; readonly u: FormulaUnit }
  | { readonly t: 'str'; readonly v: string }
  | { readonly t: 'ref'; readonly sheet?: string; readonly cell: string }
  | { readonly t: 'neg'; readonly a: FormulaNode }
  | { readonly t: 'pct'; readonly a: FormulaNode }
  | { readonly t: 'bin'; readonly op: string; readonly a: FormulaNode; readonly b: FormulaNode }
  | { readonly t: 'call'; readonly name: string; readonly args: readonly FormulaNode[] };

/** What an evaluation asks of its caller. Functions that need a missing member give their neutral result. */
export interface EvalContext {
  /** The value of a cell; without a sheet, of the formula's own sheet. */
  ref(sheet: string | undefined, cell: string): CellValue;
  /** A fact by the lower-case name of its function, such as "pagename"; "text" is the shape's text. */
  info?(name: string, argument?: string): CellValue | undefined;
  /** The size of the shape's text in inches, wrapped at a width when one is given. */
  textSize?(width?: number): { w: number; h: number };
  /** A theme colour reference as "#" and six hexadecimal digits. */
  color?(reference: string): string;
  /** Carries out an action function such as GOTOPAGE. */
  act?(action: string, args: CellValue[]): CellValue | undefined;
  now?(): Date;
}
