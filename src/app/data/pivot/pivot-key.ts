/** One step down from the top: a column, and which of its values the node stands for. */
export type PivotStep = [column: string, values: string[]];

/** Names a node by the way that leads to it. */
export const keyOf = (path: readonly PivotStep[]): string => (path.length > 0 ? JSON.stringify(path) : '');

export const pathOf = (key: string): PivotStep[] => (key ? (JSON.parse(key) as PivotStep[]) : []);

export const parentKey = (key: string): string => keyOf(pathOf(key).slice(0, -1));

/** Whether a node lies anywhere below another. */
export function isBelow(key: string, top: string): boolean {
  const path = pathOf(key);
  const above = pathOf(top);
  return path.length > above.length && keyOf(path.slice(0, above.length)) === top;
}
