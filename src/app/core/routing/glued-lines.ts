/*
 * Tells connectors from other shapes, and scans a page for those glued to given shapes.
 */
import type { Page, Shape } from '../types/index.ts';

export const isConnector = ({ kind, conn }: Shape): boolean => kind === 'line' && conn !== undefined;

/** Ids of the connectors glued to one of the shapes. */
export function connectorsOf(page: Page, ids: ReadonlySet<string>): string[] {
  const found: string[] = [];
  for (const id in page.shapes) {
    const { kind, conn } = page.shapes[id]!;
    if (kind !== 'line' || !conn) continue;
    // A connector with both ends on these shapes is still listed once.
    if ((conn.begin && ids.has(conn.begin.shape)) || (conn.end && ids.has(conn.end.shape))) found.push(id);
  }
  return found;
}
