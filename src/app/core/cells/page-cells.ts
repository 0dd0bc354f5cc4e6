/*
 * Reads and changes the cells of a page and of the document by name. A name is looked up first
 * among the fixed cells, then by the part before its first point among the sections, such as the
 * user cells, which get the rest of the name. The value functions return what the cell holds, and
 * the change functions return the fields to replace without touching the record. Undefined stands
 * for a name that isn't found and, for changes, also for a value that is refused.
 */
import { isLengthUnit } from '../../lib/length-units.ts';
import type { CellValue, FormulaUnit } from '../formula/types.ts';
import { fromBase, toBase } from '../formula/units.ts';
import { numValue, textValue, unitOf } from '../formula/value.ts';
import type { Doc, DocProps, Page } from '../types/index.ts';
import { type Change, flag, inches, numberOf } from './shape-cell.ts';
import { FREE_SCRATCH, PROP, USER } from './text-sections.ts';

/** A cell of the page or the document; one that can't take a value refuses it by giving nothing. */
interface RecordCell<T> {
  read(record: T): CellValue;
  /**
   * A cell without this can only be read; `pageChange` and `docChange` then give undefined, just
   * as for a refused value.
   */
  write?(record: T, value: CellValue): Change<T> | undefined;
}

/**
 * NaN fails the comparison too, so it is refused along with 0 and negative numbers.
 */
const positive = (value: CellValue): number | undefined => (numberOf(value) > 0 ? numberOf(value) : undefined);

const side = (key: 'w' | 'h'): RecordCell<Page> => ({
  read: page => inches(page[key]),
  write: (_, value) => (positive(value) ? { [key]: numberOf(value) } : undefined),
});

const ruler = (key: 'fixedH' | 'fixedV' | 'zeroX' | 'zeroY' | 'originX' | 'originY'): RecordCell<Page> => ({
  read: page => inches(page.rg?.[key] ?? 0),
});

/**
 * Missing and unknown units count as inches, so the scale can always be converted.
 */
const lengthUnit = (unit: string | undefined): FormulaUnit => (unit !== undefined && isLengthUnit(unit) ? unit : 'in');

const no: RecordCell<unknown> = { read: () => flag(false) };

const PAGE_CELLS: Readonly<Record<string, RecordCell<Page>>> = {
  pagewidth: side('w'),
  pageheight: side('h'),
  pagescale: {
    read: page => inches(page.scale?.page ?? 1),
    // The scale is replaced as a whole, so the drawing side and its unit have to be passed on,
    // with 1 in where there was no scale.
    write: ({ scale }, value) => {
      const page = positive(value);
      return page ? { scale: { page, drawing: scale?.drawing ?? 1, unit: scale?.unit ?? 'in' } } : undefined;
    },
  },
  drawingscale: {
    read: ({ scale }) => {
      const unit = lengthUnit(scale?.unit);
      // The length is stored in its own unit but handed out in the base unit, with the unit beside
      // it: 1 ft is read as 12, marked as ft.
      return numValue(toBase(scale?.drawing ?? 1, unit), unit);
    },
    write: ({ scale }, value) => {
      const own = unitOf(value);
      // The unit that comes with the value wins; a truth value has none that measures a length, so
      // it keeps the unit of the page, as does a plain number.
      const unit = own && own !== 'bool' ? own : lengthUnit(scale?.unit);
      const drawing = fromBase(numberOf(value), unit);
      // This undoes the conversion in the read, so 24 given in ft is stored as 2. What isn't above
      // 0 is refused, as it can't serve as a scale.
      return drawing > 0 ? { scale: { page: scale?.page ?? 1, drawing, unit } } : undefined;
    },
  },
  drawingsizetype: {
    read: page => numValue(page.autoSize ? 1 : 0),
    // Only 1 turns the automatic size on; other numbers turn it off.
    write: (_, value) => ({ autoSize: numberOf(value) === 1 }),
  },
  pagelockreplace: no,
  pagelockduplicate: no,
  xgridspacing: ruler('fixedH'),
  ygridspacing: ruler('fixedV'),
  xrulerorigin: ruler('zeroX'),
  yrulerorigin: ruler('zeroY'),
  xgridorigin: ruler('originX'),
  ygridorigin: ruler('originY'),
  pageshapesplit: { read: () => numValue(1) },
};

const property = (key: keyof DocProps): RecordCell<Doc> => ({ read: doc => textValue(String(doc.props[key] ?? '')) });

const DOC_CELLS: Readonly<Record<string, RecordCell<Doc>>> = {
  title: property('title'),
  subject: property('subject'),
  creator: property('author'),
  manager: property('manager'),
  company: property('company'),
  category: property('category'),
  keywords: property('keywords'),
  description: property('comments'),
  doclockreplace: no,
  doclockduplicate: no,
  locktheme: { read: doc => flag(doc.protect?.styles) },
};

const PAGE_SECTIONS = { user: USER, prop: PROP, scratch: FREE_SCRATCH };
const DOC_SECTIONS = { user: USER, scratch: FREE_SCRATCH };

/** Finds a cell by its own name, else the section that the part before the first point names. */
function find<C, S>(cells: Readonly<Record<string, C>>, sections: Readonly<Record<string, S>>, name: string) {
  // Names match in any case because they are lowered here, so the keys of the cell and section
  // tables must be written in lower case.
  const key = name.toLowerCase();
  // `hasOwn` keeps inherited names such as "constructor" from passing as cells.
  if (Object.hasOwn(cells, key)) return { cell: cells[key] };
  const dot = key.indexOf('.');
  // Without a point `dot` is -1, and `slice(0, -1)` would cut the last letter, so that "Users"
  // would name the user section. The 0 gives an empty title instead, which no section has.
  const title = key.slice(0, Math.max(0, dot));
  // The rest is cut from the name as given, not from the lowered key, so "User.Third" passes on
  // "Third" with its capital.
  return Object.hasOwn(sections, title) ? { section: sections[title], rest: name.slice(dot + 1) } : {};
}

export function pageValue(page: Page, name: string): CellValue | undefined {
  const { cell, section, rest } = find(PAGE_CELLS, PAGE_SECTIONS, name);
  return cell ? cell.read(page) : section?.read(page, rest);
}

export function pageChange(page: Page, name: string, value: CellValue): Change<Page> | undefined {
  const { cell, section, rest } = find(PAGE_CELLS, PAGE_SECTIONS, name);
  return cell ? cell.write?.(page, value) : section?.write(page, rest, value);
}

export function docValue(doc: Doc, name: string): CellValue | undefined {
  const { cell, section, rest } = find(DOC_CELLS, DOC_SECTIONS, name);
  return cell ? cell.read(doc) : section?.read(doc, rest);
}

export function docChange(doc: Doc, name: string, value: CellValue): Change<Doc> | undefined {
  const { cell, section, rest } = find(DOC_CELLS, DOC_SECTIONS, name);
  return cell ? cell.write?.(doc, value) : section?.write(doc, rest, value);
}
