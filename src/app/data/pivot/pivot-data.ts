import { addReference } from '../../core/registries/references.ts';

export type TotalFn = 'count' | 'sum' | 'avg' | 'min' | 'max';

export interface PivotTotal {
  /** May be empty for a count of rows. */
  col: string;
  fn: TotalFn;
}

export type PivotSort = 'asc' | 'desc' | 'totalAsc' | 'totalDesc';

export interface PivotBreak {
  col: string;
  sort?: PivotSort;
  /** Values that are left out. */
  hide?: string[];
  /** Master of the nodes, a rectangle when missing. */
  shape?: string;
}

export type PivotDirection = 'tb' | 'bt' | 'lr' | 'rl';

/** What a PivotDiagram is made from. Nodes are named by their keys, see `pivot-key.ts`. */
export interface PivotData {
  /** Id of the recordset. */
  rs: string;
  totals: PivotTotal[];
  breaks: Record<string, PivotBreak>;
  /** Nodes whose breakdown is hidden. */
  collapsed: string[];
  /** Values that are shown as one node each, by the node above. */
  merged: Record<string, string[][]>;
  dir?: PivotDirection;
  /** Shown unless false. */
  legend?: boolean;
  /** Stands in the top node, the recordset's name when missing. */
  title?: string;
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
