import type { Page } from '../../core/types/index.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { isRecord } from '../../lib/untrusted.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The id of the process step that the shape stands for. */
    dvId?: string;
    /** A connector that was drawn from a table of steps. */
    dvConn?: boolean;
    /**
     * What the diagram said of the step when it and its table were last brought together; of a lane or phase, what the
     * table calls it.
     */
    dvSaid?: Partial<Record<Role, string>>;
    /** What stood in the other columns of its row then. */
    dvCells?: Readonly<Record<string, string>>;
  }
}

export const DV_COLUMNS = [
  'Process Step ID',
  'Process Step Description',
  'Next Step ID',
  'Connector Label',
  'Shape Type',
  'Function',
  'Phase',
  'Alt Text',
] as const;

/** What the columns of a table of steps hold, in the order of their table. */
export const ROLES = ['id', 'desc', 'next', 'label', 'type', 'lane', 'phase', 'alt'] as const;
export type Role = (typeof ROLES)[number];

/** The column of each role. */
export type ColumnMap = Partial<Record<Role, string>> & { id: string; desc: string };

/** Where the process diagram of a page comes from. */
export interface DataVisualizerLink {
  /** The workbook. */
  path: string;
  sheet: string;
  map: ColumnMap;
  kind: 'flow' | 'cff';
  dir: 'tb' | 'lr';
}

/** What a page says of its source, as far as it is sound. */
export function linkOf({ dv }: Page): DataVisualizerLink | undefined {
  if (!isRecord(dv) || typeof dv.path !== 'string' || !isRecord(dv.map)) return undefined;
  const { map } = dv;
  const columns = Object.fromEntries(ROLES.flatMap(role => (typeof map[role] === 'string' ? [[role, map[role]]] : [])));
  if (!columns.id || !columns.desc) return undefined;
  return {
    path: dv.path,
    sheet: typeof dv.sheet === 'string' ? dv.sheet : '',
    map: columns as ColumnMap,
    kind: dv.kind === 'cff' ? 'cff' : 'flow',
    dir: dv.dir === 'lr' ? 'lr' : 'tb',
  };
}

/**
 * The ids of the rows when a page and its table were last brought together, with how many rows had each; nothing in
 * drawings that don't know.
 */
export function knownRows({ dv }: Page): ReadonlyMap<unknown, number> | undefined {
  if (!isRecord(dv) || !Array.isArray(dv.rows)) return undefined;
  const times = new Map<unknown, number>();
  for (const id of dv.rows) times.set(id, (times.get(id) ?? 0) + 1);
  return times;
}

export type StepRow = Record<string, string>;

export const headerOf = ({ rows }: Pick<TableSheet, 'rows'>): string[] =>
  (rows[0] ?? []).map((name, i) => name.trim() || `Column ${i + 1}`);

/** The rows of a table that aren't blank, each cell by the name of its column. */
export function rowsOf(table: Pick<TableSheet, 'rows'>): StepRow[] {
  const header = headerOf(table);
  return table.rows
    .slice(1)
    .filter(row => row.some(cell => cell.trim() !== ''))
    .map(row => Object.fromEntries(header.map((name, i) => [name, row[i]?.trim() ?? ''])));
}

/** The items of a cell that lists several. */
export const listOf = (cell: string): string[] =>
  cell
    .split(/[,;]/)
    .map(item => item.trim())
    .filter(Boolean);

/** The steps that a row leads to, with what is written on the way there. */
export function nextOf(row: StepRow, { next, label }: ColumnMap): { id: string; label: string }[] {
  const ids = next === undefined ? [] : listOf(row[next] ?? '');
  const cell = label === undefined ? '' : (row[label] ?? '');
  if (ids.length === 1) return [{ id: ids[0]!, label: cell }];
  const labels = cell.split(/[,;]/).map(item => item.trim());
  return ids.map((id, i) => ({ id, label: labels[i] ?? '' }));
}

/** The phase of each row: one that names none goes on with the phase before. */
export function phaseNames(rows: readonly StepRow[], { phase }: ColumnMap): string[] {
  let name = '';
  return rows.map(row => {
    name = (phase && row[phase]?.replace(/\s+/g, ' ')) || name;
    return name;
  });
}
