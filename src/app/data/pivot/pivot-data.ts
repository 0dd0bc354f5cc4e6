import { flag, list, oneOf, or, record, table, text } from '../../core/records/kind.ts';
import { point } from '../../core/records/look.ts';
import { addReference } from '../../core/registries/references.ts';
import type { Point, Shape } from '../../core/types/index.ts';

export type TotalFn = 'count' | 'sum' | 'avg' | 'min' | 'max';

export interface PivotTotal {
  /** May be empty for a count of rows. */
  col: string;
  fn: TotalFn;
}

export type PivotSort = 'asc' | 'desc' | 'totalAsc' | 'totalDesc';

/** How a node is broken down. */
export interface PivotBreak {
  col: string;
  sort?: PivotSort;
  /** Values that are left out. */
  hide?: string[];
  /** Master of the nodes, a rectangle when missing. */
  shape?: string;
}

export type PivotDirection = 'tb' | 'bt' | 'lr' | 'rl';

/** What a PivotDiagram is made from. Records are by the keys of nodes, see `pivot-key.ts`. */
export interface PivotData {
  /** Id of the recordset. */
  rs: string;
  totals: PivotTotal[];
  breaks: Record<string, PivotBreak>;
  /** Nodes whose breakdown is hidden. */
  collapsed: string[];
  /** Groups of values that are shown as one node each. */
  merged: Record<string, string[][]>;
  dir?: PivotDirection;
  /** Shown unless false. */
  legend?: boolean;
  /** Stands in the top node; the recordset's name when missing. */
  title?: string;
  /** How far the top node had to give way so that all of the diagram is on the page. */
  pushed?: Point;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** On the top node. */
    pivot?: PivotData;
    /** The top node of the diagram that a shape belongs to. */
    pivotOf?: string;
    pivotRole?: 'node' | 'break' | 'line' | 'legend';
    pivotKey?: string;
  }
}

addReference({ at: 'sol.pivotOf' });

const DIRECTIONS = { tb: 1, bt: 1, lr: 1, rl: 1 } as const;
const SORTS = { asc: 1, desc: 1, totalAsc: 1, totalDesc: 1 } as const;
const FUNCTIONS = { count: 1, sum: 1, avg: 1, min: 1, max: 1 } as const;

export const isDirection = (value: unknown): value is PivotDirection => Object.keys(DIRECTIONS).includes(String(value));
export const isSort = (value: unknown): value is PivotSort => Object.keys(SORTS).includes(String(value));

export const pivotTotal = record<PivotTotal>({ col: or(text, () => ''), fn: oneOf(FUNCTIONS) }, {});

const pivotData = record<PivotData>(
  {
    rs: or(text, () => ''),
    totals: or(list(pivotTotal), () => []),
    breaks: or(
      table(record<PivotBreak>({ col: text }, { sort: oneOf(SORTS), hide: list(text), shape: text })),
      () => ({}),
    ),
    collapsed: or(list(text), () => []),
    merged: or(table(list(list(text))), () => ({})),
  },
  { dir: oneOf(DIRECTIONS), legend: flag, title: text, pushed: point },
);

/** What a shape keeps as the top node of a diagram; drawings may hold anything there. */
export const pivotDataOf = (shape: Shape | undefined): PivotData | undefined =>
  shape?.sol?.pivot === undefined ? undefined : pivotData(shape.sol.pivot, []);
