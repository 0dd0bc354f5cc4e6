/*
 * Turns a shape, page or document into the list of sections that the sheet shows, with the cells,
 * rows and groups in them. `sheetSections` puts the fixed sections first and adds those that
 * depend on the content, which the small row builders derive from the record or its geometry. The
 * result holds names of cells and not their values, apart from the texts of actions and events.
 * The `row` of each entry is what row-edits.ts later gets back to find the row.
 */
import type { CellTarget } from '../../core/model/sheet.ts';
import { VGEOM_ROW_CELLS } from '../../core/model/vgeom-rows.ts';
import { adjustsOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { DOC_SECTIONS, PAGE_SECTIONS, SHAPE_SECTIONS } from './fixed-sections.ts';

/** The sections to which rows can be added. */
export type RowSection =
  'User-defined Cells' | 'Shape Data' | 'Scratch' | 'Connection Points' | 'Hyperlinks' | 'Actions';

/**
 * Also the order of the Insert Section menu, which drops the names that do not suit the target.
 */
export const ROW_SECTIONS: readonly RowSection[] = [
  'User-defined Cells',
  'Shape Data',
  'Scratch',
  'Connection Points',
  'Hyperlinks',
  'Actions',
];

export interface SheetCell {
  cell: string;
  /** The name of the cell when missing. */
  label?: string;
}

/** A row that can be deleted; `row` names it there. */
export interface SheetRow {
  /**
   * A name, a number from 1 or an index from 0, depending on the section; `dropRow` reads it by
   * the same rule.
   */
  row: string;
  title: string;
  /**
   * Set where rows have names of their own; numbered rows and links leave it out.
   */
  renames?: boolean;
  cells: SheetCell[];
  /** The texts of an action. */
  action?: { menu: string; action: string };
}

export interface SheetSection {
  title: string;
  /** Rows can be added and deleted there. */
  rowSection?: RowSection;
  cells?: SheetCell[];
  rows?: SheetRow[];
  /** Rows under headings that stay as they are. */
  groups?: { title: string; cells: SheetCell[] }[];
  events?: Shape['events'];
}

/**
 * Splits a list of labels into cells: the prefix `Prop.Cost.` with "Label Type" gives
 * `Prop.Cost.Label` and `Prop.Cost.Type`, labelled by their last part.
 */
const named = (prefix: string, names: string): SheetCell[] =>
  names.split(' ').map(label => ({ cell: prefix + label, label }));

/** The distinct numbers of the rows of Scratch cells. */
export function scratchRows(cells: Readonly<Record<string, string>> = {}): number[] {
  // Names that are no Scratch cells give an empty list, which `flatMap` drops.
  const numbers = Object.keys(cells).flatMap(name => /^scratch\.[xyabcd](\d+)$/i.exec(name)?.[1] ?? []);
  // Sorted as numbers, so that 10 comes after 9: the cells X10, X9 and A9 give [9, 10]. `addRow`
  // relies on the last entry being the highest.
  return [...new Set(numbers.map(Number))].sort((a, b) => a - b);
}

/**
 * Prompts are listed for shapes; pages and documents pass false and get the value cell alone.
 */
function userRows({ user = {} }: Pick<Shape, 'user'>, hasPrompts: boolean): SheetRow[] {
  return Object.keys(user).map(name => ({
    row: name,
    title: name,
    renames: true,
    cells: [{ cell: `User.${name}` }, ...(hasPrompts ? [{ cell: `User.${name}.Prompt`, label: 'Prompt' }] : [])],
  }));
}

/**
 * Lists six cells for a row even if just one of them is stored, so the others can be filled in.
 */
const scratch = ({ cells }: Pick<Shape, 'cells'>): SheetRow[] =>
  scratchRows(cells).map(number => ({
    row: String(number),
    title: `Row ${number}`,
    cells: [...'XYABCD'].map(letter => ({ cell: `Scratch.${letter}${number}` })),
  }));

/**
 * The value cell is the bare `Prop.` name and sits between the two groups of sub-cells.
 */
const dataRows = ({ data = [] }: Shape): SheetRow[] =>
  data.map(({ key }) => ({
    row: key,
    title: key,
    renames: true,
    cells: [
      ...named(`Prop.${key}.`, 'Label Prompt Type Format'),
      { cell: `Prop.${key}` },
      ...named(`Prop.${key}.`, 'SortKey Invisible Verify'),
    ],
  }));

/**
 * Numbers from 1, as the cells do; deleting takes one off again to get the index. The points come
 * from the geometry, the same source `addRow` copies.
 */
const connectionRows = (doc: Doc, shape: Shape): SheetRow[] =>
  shapeGeometry(doc, shape).cxn.map((_, i) => ({
    row: String(i + 1),
    title: `Row ${i + 1}`,
    cells: 'X Y DirX DirY Type'.split(' ').map(column => ({ cell: `Connections.${column}${i + 1}` })),
  }));

/**
 * `row` is the index from 0 while title and cells count from 1, so the first link is row "0" with
 * cells of `Hyperlink.Row_1`.
 */
const linkRows = ({ links = [] }: Shape): SheetRow[] =>
  links.map((_, i) => ({
    row: String(i),
    title: `Row_${i + 1}`,
    cells: named(`Hyperlink.Row_${i + 1}.`, 'Description Address SubAddress NewWindow'),
  }));

/**
 * An unnamed action gets the empty text as its row, and the edits look for it in the same way.
 */
const actionRows = ({ actions = [] }: Shape): SheetRow[] =>
  actions.map(({ name = '', menu, action }) => ({
    row: name,
    title: name,
    renames: true,
    cells: named(`Actions.${name}.`, 'Checked Disabled'),
    action: { menu, action },
  }));

/**
 * A limit on the sections shown: of 15 paths the first 12 appear.
 */
const MOST_PATHS = 12;
/**
 * The position is the kind number of a segment: 0 gives MoveTo, 1 LineTo and 2 RelCubBezTo.
 * Segments of another kind get no row.
 */
const SEGMENT_ROWS = ['MoveTo', 'LineTo', 'RelCubBezTo'];

/** One section for each path, as files name its rows or as the outline has them. */
function geometrySections(doc: Doc, shape: Shape): SheetSection[] {
  // Stored rows keep the numbers they came with. Otherwise paths and rows are counted from 1,
  // after the segments without a row have been dropped, so those leave no gap.
  const outlines = shape.vgeom
    ? shape.vgeom.map(({ n, rows }) => ({ n, rows: rows.map(({ ix, t }) => ({ ix, t })) }))
    : shapeGeometry(doc, shape).paths.map(({ segs }, i) => ({
        n: i + 1,
        rows: segs.flatMap(([kind]) => SEGMENT_ROWS[kind] ?? []).map((t, at) => ({ ix: at + 1, t })),
      }));
  return outlines.slice(0, MOST_PATHS).map(({ n, rows }) => ({
    title: `Geometry ${n}`,
    cells: [{ cell: `Geometry${n}.NoFill` }, { cell: `Geometry${n}.NoLine` }],
    groups: rows.map(({ ix, t }) => ({
      title: `${t} ${ix}`,
      cells: (VGEOM_ROW_CELLS[t] ?? []).map(letter => ({ cell: `Geometry${n}.${letter}${ix}` })),
    })),
  }));
}

/** The cells of a shape's handles, or of the values that adjust its outline. */
const controlCells = (doc: Doc, shape: Shape): string[] =>
  shape.controls?.length
    ? shape.controls.flatMap(({ name }, i) => ['X', 'Y'].map(axis => `Controls.${name || `Row_${i + 1}`}.${axis}`))
    : Object.keys(adjustsOf(doc, shape)).map(name => `Controls.${name}`);

function shapeSections(doc: Doc, shape: Shape): SheetSection[] {
  // Lines get no connection points, geometry or controls.
  const hasOutline = shape.kind !== 'line';
  const controls = controlCells(doc, shape);
  // Empty sections are left out unless `always` is set. Connection Points sets it, so its heading
  // and insert button stay within reach before the first point exists.
  const rows = (rowSection: RowSection, list: SheetRow[], always = false): SheetSection[] =>
    list.length > 0 || always ? [{ title: rowSection, rowSection, rows: list }] : [];
  return [
    ...rows('User-defined Cells', userRows(shape, true)),
    ...rows('Shape Data', dataRows(shape)),
    ...rows('Scratch', scratch(shape)),
    ...(hasOutline ? rows('Connection Points', connectionRows(doc, shape), true) : []),
    ...(hasOutline ? geometrySections(doc, shape) : []),
    ...(hasOutline && controls.length > 0 ? [{ title: 'Controls', cells: controls.map(cell => ({ cell })) }] : []),
    ...rows('Hyperlinks', linkRows(shape)),
    ...rows('Actions', actionRows(shape)),
    { title: 'Events', events: shape.events ?? {} },
  ];
}

/** All sections of a sheet in the order in which they are shown. */
export function sheetSections(doc: Doc, page: Page, target: CellTarget): SheetSection[] {
  const shape = target.t === 'shape' ? target.s : undefined;
  const fixed = shape ? SHAPE_SECTIONS : target.t === 'page' ? PAGE_SECTIONS : DOC_SECTIONS;
  // Read for pages and documents alone; a shape goes through `shapeSections` instead.
  const record = target.t === 'page' ? page : doc;
  const rows = (rowSection: RowSection, list: SheetRow[]): SheetSection[] =>
    list.length > 0 ? [{ title: rowSection, rowSection, rows: list }] : [];
  // A fixed section without `only` suits every kind of shape, and one with it is asked about the
  // kind. Pages and documents take their whole list.
  return [
    ...fixed
      .filter(({ only }) => !shape || !only || only(shape.kind))
      .map(({ title, cells }) => ({ title, cells: cells.map(cell => ({ cell })) })),
    ...(shape
      ? shapeSections(doc, shape)
      : [...rows('User-defined Cells', userRows(record, false)), ...rows('Scratch', scratch(record))]),
  ];
}
