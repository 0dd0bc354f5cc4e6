/*
 * Takes the JSON text from one user row of an imported shape, swaps the shape numbers in it for
 * new ids, and spreads the result over the shape's record, control handles and, for plan lines,
 * route. Ids are swapped first, because handles look up their glued shape on the page by its new
 * id.
 */
import { pointsBounds } from '../../../core/geometry/rect.ts';
import { solutionData } from '../../../core/records/shape.ts';
import type { ControlHandle, Page, Shape, SolutionData } from '../../../core/types/index.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import type { PageImportState } from './page-state.ts';
import type { ShapeCells } from './shape-cells.ts';

/** The user row that holds what diagram types keep with a shape. */
const ROW = 'qvSol';

/** Lines that draw themselves by these records, whatever outline the file shows. */
const isPlanRecord = (record: unknown): boolean => isRecord(record) && ('dim' in record || 'wall' in record);

/**
 * Broken text gives undefined like missing text, so one bad row doesn't stop the import; the
 * isRecord checks of the callers then pass over it.
 */
function parsed(text: string | undefined): unknown {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}

export const isPlanLine = (cells: ShapeCells): boolean => {
  const value = cells.user(ROW);
  return value !== undefined && isPlanRecord(parsed(value));
};

/** Puts the new ids of shapes where the record names them by their numbers. */
function withIds(value: unknown, idMap: ReadonlyMap<string, string>): unknown {
  if (Array.isArray(value)) return value.map(item => withIds(item, idMap));
  if (!isRecord(value)) return value;
  const entries = Object.entries(value);
  // An object with $ref as its single key stands for a shape: where '7' maps to 'a', { $ref: 7 }
  // becomes 'a', or null if the number is unknown. With a second key it is plain data.
  if (entries.length === 1 && entries[0]![0] === '$ref') return idMap.get(String(entries[0]![1])) ?? null;
  return Object.fromEntries(entries.map(([key, item]) => [key, withIds(item, idMap)]));
}

/** Gives shapes back what diagram types kept with them. */
export function restoreSolutionData({ page, idMap }: PageImportState): void {
  for (const shape of Object.values(page.shapes)) {
    const value = shape.user?.[ROW];
    if (value === undefined) continue;
    // The row leaves the user cells even if its text turns out not to be a record.
    const { [ROW]: _, ...others } = shape.user!;
    if (Object.keys(others).length) shape.user = others;
    else delete shape.user;
    const record = withIds(parsed(value), idMap);
    if (isRecord(record)) restore(page, shape, record);
  }
}

function restore(page: Page, shape: Shape, { _genText, _taps, ...record }: Record<string, unknown>): void {
  if (Array.isArray(_taps)) shape.controls = _taps.flatMap(tap => tapOf(page, tap) ?? []);
  const sol = solutionData(record, []) as SolutionData | undefined;
  if (sol && Object.keys(sol).length) shape.sol = sol;
  if (_genText === true) delete shape.text;
  const { begin, end, conn } = shape;
  if (shape.kind !== 'line' || !isPlanRecord(record) || !begin || !end) return;
  // The bounds are taken anew from the two ends, to match a route that has lost its bends.
  Object.assign(shape, { route: [begin, end], ...pointsBounds([begin, end]) });
  if (!conn) return;
  shape.conn = { ...conn, route: 'straight', dynamic: false };
  delete shape.conn.manual;
}

function tapOf(page: Page, tap: unknown): ControlHandle | undefined {
  if (!isRecord(tap) || typeof tap.x !== 'number' || typeof tap.y !== 'number') return undefined;
  const handle: ControlHandle = { name: typeof tap.name === 'string' ? tap.name : 'Row_1', x: tap.x, y: tap.y };
  const glue = isRecord(tap.glue) ? tap.glue.shape : tap.glue;
  if (typeof glue === 'string' && page.shapes[glue]) {
    handle.glue = { ...(isRecord(tap.glue) && tap.glue), shape: glue };
  }
  // A handle whose glue names no shape of the page is kept, unglued.
  return handle;
}
