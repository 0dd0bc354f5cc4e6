import type { Segment } from '../../../core/types/index.ts';
import { RELS_NS } from '../../../lib/namespaces.ts';
import type { XmlElement } from '../../../lib/plain-xml.ts';

/** A cell as the file holds it: value, formula and unit code. */
export interface VisioCell {
  v: string;
  f?: string;
  u?: string;
}

export type CellMap = Map<string, VisioCell>;

export interface VisioRow {
  /** Such as "MoveTo". */
  t: string;
  n?: string;
  ix?: string;
  /** The row of the master is not taken over. */
  del: boolean;
  cells: CellMap;
}

export interface VisioSection {
  n: string;
  ix?: string;
  del: boolean;
  cells: CellMap;
  /** By index, else by name or place. */
  rows: Map<string, VisioRow>;
}

/** What decides from which shape of a master a shape inherits. */
export interface ShapeNode {
  id: string;
  master?: string;
  masterShape?: string;
  children: this[];
  /** Of a master's shape: the master that it stands in, and the other one that its group there is based on. */
  home?: string;
  base?: string;
}

export interface CellSource {
  /** By name; those named "Geometry" also have their index behind a "|". */
  sections: Map<string, VisioSection>;
}

/** The cells and sections of a shape, a page or a style sheet. */
export interface VisioSheet extends CellSource {
  cells: CellMap;
}

/** Which style sheets give what a sheet does not say itself. */
export interface StyleLinks {
  lineStyle?: string;
  fillStyle?: string;
  textStyle?: string;
}

export interface ForeignData {
  /** Id of the relationship to the picture's part. */
  rel?: string;
  type: string;
  compression: string;
  /** The picture itself in Base64. */
  data?: string;
}

/** A shape as the file holds it. */
export interface RawShape extends ShapeNode, VisioSheet, StyleLinks {
  /** Such as "Shape", "Group", "Guide" or "Foreign". */
  type: string;
  name?: string;
  nameU?: string;
  text?: XmlElement;
  foreign?: ForeignData;
  /** It says itself which members it has, even if none. */
  listsMembers: boolean;
}

export interface VisioStyleSheet extends VisioSheet, StyleLinks {
  id: string;
  name: string;
}

/** The children of an element with a name, whatever its namespace. */
export const childElements = (element: XmlElement | undefined, name: string): XmlElement[] =>
  element ? Array.from(element.children).filter(child => child.localName === name) : [];

export const childElement = (element: XmlElement | undefined, name: string): XmlElement | undefined => {
  for (const child of element?.children ?? []) if (child.localName === name) return child;
  return undefined;
};

/** The attribute, or nothing. */
export const attr = (element: XmlElement, name: string): string | undefined => element.getAttribute(name) ?? undefined;

/** The id of a relationship that an element names. */
export const relOf = (element: XmlElement | undefined): string | undefined =>
  element?.getAttributeNS(RELS_NS, 'id') ?? element?.getAttribute('r:id') ?? undefined;

/** The cells of an element by name. */
function readCellMap(element: XmlElement): CellMap {
  const cells: CellMap = new Map();
  for (const cell of element.children) {
    if (cell.localName !== 'Cell') continue;
    const [f, u] = [cell.getAttribute('F'), cell.getAttribute('U')];
    const found: VisioCell = { v: cell.getAttribute('V') ?? '' };
    if (f !== null) found.f = f;
    if (u !== null) found.u = u;
    cells.set(cell.getAttribute('N') ?? '', found);
  }
  return cells;
}

/** Sections by name, control handles always as "Controls"; a geometry section has its index behind a "|". */
export function readSections(element: XmlElement): Map<string, VisioSection> {
  const sections = new Map<string, VisioSection>();
  for (const child of element.children) {
    if (child.localName !== 'Section') continue;
    const n = child.getAttribute('N') ?? '';
    const section: VisioSection = {
      n,
      del: child.getAttribute('Del') === '1',
      cells: readCellMap(child),
      rows: new Map(),
    };
    const ix = attr(child, 'IX');
    if (ix !== undefined) section.ix = ix;
    let place = 0;
    for (const row of child.children) {
      if (row.localName !== 'Row') continue;
      const found = readRow(row);
      section.rows.set(found.ix ?? found.n ?? String(place), found);
      place++;
    }
    sections.set(sectionKey(n, ix), section);
  }
  return sections;
}

export const sectionKey = (name: string, index = '0'): string =>
  name === 'Geometry' ? `Geometry|${index}` : name === 'Control' ? 'Controls' : name;

function readRow(element: XmlElement): VisioRow {
  const row: VisioRow = {
    t: element.getAttribute('T') ?? '',
    del: element.getAttribute('Del') === '1',
    cells: readCellMap(element),
  };
  const [n, ix] = [attr(element, 'N'), attr(element, 'IX')];
  if (n !== undefined) row.n = n;
  if (ix !== undefined) row.ix = ix;
  return row;
}

/** The style sheets that an element names. */
export function readStyleLinks(element: XmlElement): StyleLinks {
  const links: StyleLinks = {};
  for (const [key, name] of [
    ['lineStyle', 'LineStyle'],
    ['fillStyle', 'FillStyle'],
    ['textStyle', 'TextStyle'],
  ] as const) {
    const id = element.getAttribute(name);
    if (id !== null) links[key] = id;
  }
  return links;
}

/** Reads the cells and sections of an element. */
export type ReadSheet = (element: XmlElement) => VisioSheet;

export const readSheet: ReadSheet = element => ({ cells: readCellMap(element), sections: readSections(element) });

/** A shape with its sub-shapes; nothing for one that was deleted from its master's instance. */
function readRawShape(element: XmlElement, read: ReadSheet = readSheet): RawShape | undefined {
  if (element.getAttribute('Del') === '1') return undefined;
  const members = childElement(element, 'Shapes');
  const shape: RawShape = {
    id: element.getAttribute('ID') ?? '',
    type: element.getAttribute('Type') ?? 'Shape',
    ...read(element),
    ...readStyleLinks(element),
    children: readRawShapes(members, read),
    listsMembers: members !== undefined,
  };
  for (const [key, name] of [
    ['master', 'Master'],
    ['masterShape', 'MasterShape'],
    ['name', 'Name'],
    ['nameU', 'NameU'],
  ] as const) {
    const value = element.getAttribute(name);
    if (value !== null) shape[key] = value;
  }
  const text = childElement(element, 'Text');
  if (text) shape.text = text;
  const foreign = childElement(element, 'ForeignData');
  if (foreign) shape.foreign = readForeign(foreign);
  return shape;
}

/** The shapes in a "Shapes" element. */
export const readRawShapes = (list: XmlElement | undefined, read: ReadSheet = readSheet): RawShape[] =>
  childElements(list, 'Shape').flatMap(element => readRawShape(element, read) ?? []);

function readForeign(element: XmlElement): ForeignData {
  const foreign: ForeignData = {
    type: element.getAttribute('ForeignType') ?? '',
    compression: element.getAttribute('CompressionType') ?? '',
  };
  const link = childElement(element, 'Rel');
  const rel = relOf(link);
  if (rel !== undefined) foreign.rel = rel;
  if (!link) foreign.data = element.textContent?.trim() ?? '';
  return foreign;
}

/** Enters a shape of a master and all shapes below it. */
export function indexShapeTree<T extends ShapeNode>(
  shape: T,
  shapes: Map<string, T>,
  home: string,
  base?: string,
): void {
  shapes.set(shape.id, shape);
  Object.assign(shape, { home, ...(base !== undefined && { base }) });
  for (const child of shape.children) indexShapeTree(child, shapes, home, shape.master ?? base);
}

const UNITS: Record<string, string> = {
  MM: 'mm',
  CM: 'cm',
  M: 'm',
  FT: 'ft',
  F_I: 'ft',
  PT: 'pt',
  IN: 'in',
  IN_F: 'in',
};

/** The unit that a length is shown in; empty when its code is none that a page can have. */
export const visioUnit = (cell: VisioCell | undefined): string => UNITS[cell?.u?.toUpperCase() ?? ''] ?? '';

const endOf = (segment: Segment | undefined) => (!segment || segment[0] === 3 ? undefined : segment.slice(-2));

/** Whether two segments end at one point. */
export function sameEndPoint(a: Segment | undefined, b: Segment | undefined): boolean {
  const [one, other] = [endOf(a), endOf(b)];
  return one !== undefined && other !== undefined && one.every((value, i) => Math.abs(value - other[i]!) <= 1e-6);
}

/** The shapes of a master: all by id, and those that stand in no group. */
export interface MasterShapes<T> {
  shapes: Map<string, T>;
  top: readonly T[];
}

/**
 * The shapes that a shape inherits from, the nearest first, and the id of its master; `inherited` is that of its group.
 * Shapes of masters may be based on other masters.
 */
export function masterChain<T extends ShapeNode>(
  masters: ReadonlyMap<string, MasterShapes<T>>,
  shape: T,
  inherited?: string,
): { chain: T[]; masterId?: string } {
  const masterId = shape.master ?? inherited;
  const chain: T[] = [];
  for (let [at, id] = [shape, masterId]; id !== undefined; id = at.master ?? at.base) {
    const master = masters.get(id);
    const source =
      at.masterShape !== undefined
        ? master?.shapes.get(at.masterShape)
        : at.master !== undefined
          ? master?.top[0]
          : undefined;
    if (!source || chain.includes(source)) break;
    chain.push(source);
    at = source;
  }
  return { chain, ...(masterId !== undefined && { masterId }) };
}

/** The formula of a cell in a row, which the shape or else its master gives. */
export function inheritedFormula(
  shape: CellSource,
  chain: readonly CellSource[],
  section: string,
  row: string,
  cell: string,
): string | undefined {
  for (const { sections } of [shape, ...chain]) {
    const found = sections.get(section)?.rows.get(row)?.cells.get(cell);
    if (!found || /^inh$/i.test(found.f ?? '')) continue;
    return /^no formula$/i.test(found.f ?? '') ? undefined : found.f || undefined;
  }
  return undefined;
}
