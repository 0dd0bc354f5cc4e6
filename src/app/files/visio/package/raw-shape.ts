import type { Segment } from '../../../core/types/index.ts';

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
}

export interface CellSource {
  /** By name; those named "Geometry" also have their index behind a "|". */
  sections: Map<string, VisioSection>;
}

/** The cells of an element by name. */
export function readCellMap(element: Element): CellMap {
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

/** Enters a shape and all shapes below it. */
export function indexShapeTree<T extends ShapeNode>(shape: T, shapes: Map<string, T>): void {
  shapes.set(shape.id, shape);
  for (const child of shape.children) indexShapeTree(child, shapes);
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

/** The master's shape that a shape inherits from, if any, and the master's id; `inherited` is that of its group. */
export function masterChain<T extends ShapeNode>(
  masters: ReadonlyMap<string, MasterShapes<T>>,
  shape: T,
  inherited?: string,
): { chain: T[]; masterId?: string } {
  const masterId = shape.master ?? inherited;
  const master = masterId === undefined ? undefined : masters.get(masterId);
  const source =
    shape.masterShape !== undefined
      ? master?.shapes.get(shape.masterShape)
      : shape.master !== undefined
        ? master?.top[0]
        : undefined;
  return { chain: source ? [source] : [], ...(masterId !== undefined && { masterId }) };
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
