import type { DataRow, Recordset } from '../../core/types/index.ts';
import { atOnce } from '../../lib/pieces.ts';
import { orderOf } from '../value-order.ts';
import type { PivotBreak, PivotData } from './pivot-data.ts';
import { keyOf, type PivotStep } from './pivot-key.ts';
import { pivotAggregate } from './totals.ts';

export interface PivotNode {
  key: string;
  path: PivotStep[];
  label: string;
  /** In the order of the diagram's totals. */
  totals: number[];
  /** Master of the shape, a rectangle when missing. */
  shape?: string;
  /** The column by which the node is broken down; its children are there unless it is collapsed. */
  column?: string;
  isCollapsed?: boolean;
  children: PivotNode[];
}

const MOST_LEVELS = 12;

export const valueLabel = (value: string): string => value || '(blank)';

const cellOf = ({ cells }: DataRow, column: string): string => cells[column] ?? '';

/** The rows by the values of a column, in the order in which these come first. */
export function rowsByValue(rows: readonly DataRow[], column: string): Map<string, DataRow[]> {
  const groups = new Map<string, DataRow[]>();
  for (const row of rows) {
    const value = cellOf(row, column);
    const group = groups.get(value);
    if (group) group.push(row);
    else groups.set(value, [row]);
  }
  return groups;
}

/** The rows that a node stands for. */
export const rowsOf = ({ rows }: Recordset, path: readonly PivotStep[]): readonly DataRow[] =>
  path.reduce<readonly DataRow[]>(
    (left, [column, values]) => left.filter(row => values.includes(cellOf(row, column))),
    rows,
  );

/** The values that each child stands for: first the merged ones, then every other by itself. */
function groupsOf(values: ReadonlySet<string>, merged: readonly string[][] = []): string[][] {
  const left = new Set(values);
  const groups = merged.map(group => group.filter(value => left.delete(value))).filter(group => group.length > 0);
  return [...groups, ...[...left].map(value => [value])];
}

function inOrder(nodes: readonly PivotNode[], sort: PivotBreak['sort'] = 'asc'): PivotNode[] {
  const down = sort === 'desc' || sort === 'totalDesc' ? -1 : 1;
  const byTotal = sort === 'totalAsc' || sort === 'totalDesc';
  const byLabel = atOnce(orderOf(nodes.map(({ label }) => label)));
  const totalOf = (at: number) => nodes[at]!.totals[0] ?? 0;
  const order = (a: number, b: number) => down * (byTotal ? totalOf(a) - totalOf(b) : byLabel(a, b));
  return [...nodes.keys()].sort(order).map(at => nodes[at]!);
}

/** The nodes of a diagram from the top down. */
export function buildPivotTree(data: PivotData, recordset: Recordset): PivotNode {
  const build = (path: PivotStep[], label: string, rows: readonly DataRow[], shape?: string): PivotNode => {
    const key = keyOf(path);
    const totals = data.totals.map(total => pivotAggregate(rows, total));
    const node: PivotNode = { key, path, label, totals, children: [], ...(shape && { shape }) };
    const breakdown = Object.hasOwn(data.breaks, key) ? data.breaks[key]! : undefined;
    if (!breakdown || path.length >= MOST_LEVELS || !recordset.columns.includes(breakdown.col)) return node;
    const { col, hide = [], sort, shape: below } = breakdown;
    node.column = col;
    if (data.collapsed.includes(key)) return { ...node, isCollapsed: true };
    const byValue = rowsByValue(rows, col);
    const shown = new Set([...byValue.keys()].filter(value => !hide.includes(value)));
    const children = groupsOf(shown, data.merged[key]).map(values =>
      build(
        [...path, [col, values]],
        values.map(valueLabel).join(', '),
        values.length === 1 ? byValue.get(values[0]!)! : rows.filter(row => values.includes(cellOf(row, col))),
        below,
      ),
    );
    node.children = inOrder(children, sort);
    return node;
  };
  return build([], data.title ?? recordset.name, recordset.rows);
}
