import { apply } from '../../core/geometry/matrix.ts';
import { intoBox, localMatrix } from '../../core/model/frame.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import {
  drawnLayout,
  type UmlClass,
  type UmlRow,
  umlLayout,
  umlScale,
  umlSize,
} from '../../generators/business/uml-class.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** One row of a class: its name, or a place among its attributes or operations. */
export interface RowRef {
  /** The shape. */
  id: string;
  section: UmlRow['section'];
  index: number;
  /** The row comes into being when it has a text; it goes before the one that has its place now. */
  isNew?: boolean;
}

/** A shape that stands for a class. */
export function isClass(shape: Shape): shape is Shape & { sol: { uml: UmlClass } } {
  const uml: unknown = shape.sol?.uml;
  const isRows = (rows: unknown) => Array.isArray(rows) && rows.every(row => typeof row === 'string');
  return isRecord(uml) && typeof uml.name === 'string' && isRows(uml.attrs) && isRows(uml.ops);
}

export const umlOf = ({ sol }: Shape): UmlClass => sol?.uml ?? { name: 'Class', attrs: [], ops: [] };

/** The rows of a class with their places, from the name to the last operation. */
const umlRows = (shape: Shape): UmlRow[] => drawnLayout(shape).rows;

/** The row at a page point; the first, new one of a compartment that is empty. */
export function umlRowAt(page: Page, shape: Shape, point: Point): RowRef {
  const uml = umlOf(shape);
  const { header, opsTop, rows } = drawnLayout(shape);
  const y = intoBox(page, shape, point).y / umlScale(shape);
  if (y < header) return { id: shape.id, section: 'name', index: 0 };
  const section = y < opsTop ? 'attrs' : 'ops';
  const count = uml[section].length;
  if (count === 0) return { id: shape.id, section, index: 0, isNew: true };
  const below = rows.filter(row => row.section === section && row.index > 0 && row.y <= y);
  return { id: shape.id, section, index: below.length };
}

export const umlRowText = (uml: UmlClass, { section, index, isNew }: RowRef): string =>
  section === 'name' ? uml.name : ((isNew ? undefined : uml[section][index]) ?? '');

/** The class with new rows of these texts from a place on; behind the name they become attributes. */
export function withRows(uml: UmlClass, row: RowRef, [first = '', ...more]: readonly string[]): UmlClass {
  const next = withRowText(uml, row, first);
  const { section, index } = rowBehind(row, first);
  if (section === 'name') return next;
  return { ...next, [section]: next[section].toSpliced(index, 0, ...more) };
}

/** The class with another text in a row; an attribute or operation without text goes. */
export function withRowText(uml: UmlClass, { section, index, isNew }: RowRef, typed: string): UmlClass {
  const text = typed.trim();
  if (section === 'name') return text ? { ...uml, name: text } : uml;
  const rows = [...uml[section]];
  rows.splice(index, isNew ? 0 : 1, ...(text ? [text] : []));
  return { ...uml, [section]: rows };
}

/** The row for a new entry behind one whose text was just entered. */
export function rowBehind({ id, section, index }: RowRef, text: string): RowRef {
  if (section === 'name') return { id, section: 'attrs', index: 0, isNew: true };
  return { id, section, index: text.trim() ? index + 1 : index, isNew: true };
}

/** The next or previous row of a class after the text of one was entered, round from the last to the name. */
export function rowBeside(shape: Shape, { section, index }: RowRef, text: string, back: boolean): RowRef {
  const rows = umlRows(shape);
  const found = rows.findIndex(row => row.section === section && row.index === index);
  // The row behind one that was emptied has its place.
  const isGone = section !== 'name' && !text.trim() && found >= 0;
  const to = Math.max(0, found) + (back ? -1 : isGone ? 0 : 1);
  const row = rows[(to + rows.length) % rows.length]!;
  return { id: shape.id, section: row.section, index: row.index };
}

/** Gives a class of a draft page other rows. It becomes as large as they need, and never smaller. */
export function setUml(shape: Shape, uml: UmlClass): void {
  const scale = umlScale(shape);
  const { isSized } = umlOf(shape);
  shape.sol = { ...shape.sol, uml: { ...uml, ...(isSized && { isSized }) } };
  growToRows(shape, scale);
  growTo(shape, { w: shape.w, h: scale * umlLayout(umlOf(shape), shape.w / scale).height });
}

/** Makes a class of a draft page as large as its rows need, with letters so many times larger than usual. */
export function growToRows(shape: Shape, scale: number): void {
  const { w, h } = umlSize(umlOf(shape), { w: shape.w / scale, h: shape.h / scale });
  growTo(shape, { w: scale * w, h: scale * h });
}

/** Its top left corner stays in its place. */
function growTo(shape: Shape, { w, h }: { w: number; h: number }): void {
  if (w - shape.w < 1e-9 && h - shape.h < 1e-9) return;
  const size = { w: Math.max(w, shape.w), h: Math.max(h, shape.h) };
  const [was, is] = [shape, { ...plain(shape), ...size }].map(box => apply(localMatrix(box), { x: 0, y: 0 }));
  Object.assign(shape, size, { x: shape.x + was!.x - is!.x, y: shape.y + was!.y - is!.y });
}
