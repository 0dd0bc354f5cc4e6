import { isEqual } from '../equal.ts';
import type { CellValue } from '../formula/types.ts';
import { isError } from '../formula/value.ts';
import type { CellTarget } from '../model/sheet.ts';
import { scaleShape } from '../pages/size.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { namedCell, normalizeControlsName } from './names.ts';
import { docChange, docValue, pageChange, pageValue } from './page-cells.ts';
import { sectionChange, sectionValue } from './section-cells.ts';
import type { Change, ShapeCell } from './shape-cell.ts';

const belongs = (cell: ShapeCell, s: Shape): boolean =>
  cell.only === undefined || (cell.only === 'line') === (s.kind === 'line');

/** The value of a cell; nothing when the sheet has no such cell. */
export function getCell(doc: Doc, page: Page, target: CellTarget, name: string): CellValue | undefined {
  const full = normalizeControlsName(name);
  if (target.t === 'page') return pageValue(page, full);
  if (target.t === 'doc') return docValue(doc, full);
  const sheet = { doc, page, s: target.s };
  const cell = namedCell(full);
  if (cell) return belongs(cell, target.s) ? cell.read(sheet) : undefined;
  return sectionValue(sheet, full);
}

/** Writes a cell into the records, which may be a draft's; gives whether the cell took the value. */
export function setCell(doc: Doc, page: Page, target: CellTarget, name: string, value: CellValue): boolean {
  const change = cellChange(doc, page, target, name, value);
  if (!change) return false;
  if (target.t === 'shape') {
    const { children, w, h } = target.s;
    applyChange(target.s, change);
    const [fx, fy] = [target.s.w / (w || 1), target.s.h / (h || 1)];
    if (fx !== 1 || fy !== 1) for (const child of children ?? []) scaleShape(page, page.shapes[child], fx, fy);
  } else applyChange(target.t === 'page' ? page : doc, change);
  return true;
}

/** The fields that writing a cell gives the target's record; nothing when the cell refuses the value. */
export function cellChange(
  doc: Doc,
  page: Page,
  target: CellTarget,
  name: string,
  value: CellValue,
): Change<Shape> | Change<Page> | Change<Doc> | undefined {
  if (isError(value) || (value.k === 'n' && !Number.isFinite(value.v))) return undefined;
  const full = normalizeControlsName(name);
  if (target.t === 'page') return pageChange(page, full, value);
  if (target.t === 'doc') return docChange(doc, full, value);
  const sheet = { doc, page, s: target.s };
  const cell = namedCell(full);
  if (cell) return belongs(cell, target.s) ? cell.write?.(sheet, value) : undefined;
  return sectionChange(sheet, full, value);
}

/**
 * Puts a change into a record and touches only what differs. The record gets copies, since the change may hold parts
 * of other records. Gives whether anything differed.
 */
export function applyChange(record: object, change: object): boolean {
  const fields = record as Record<string, unknown>;
  let differs = false;
  for (const [key, value] of Object.entries(change)) {
    if (value === undefined) {
      if (!(key in fields)) continue;
      delete fields[key];
    } else {
      if (isEqual(fields[key], value)) continue;
      fields[key] = deepCopy(value);
    }
    differs = true;
  }
  return differs;
}
