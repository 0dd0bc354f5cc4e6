import { relationRules } from '../registries/rules.ts';
import type { Page, Shape } from '../types/index.ts';

export const isConnector = ({ kind, conn }: Shape): boolean => kind === 'line' && conn !== undefined;

/** Whether a line says something of the two shapes at its ends, such as a relationship or a message. */
export const isRelation = ({ master = '' }: Shape): boolean => relationRules.some(rule => rule(master));

/** Ids of the connectors glued to one of the shapes. */
export function connectorsOf(page: Page, ids: ReadonlySet<string>): string[] {
  const found: string[] = [];
  for (const id in page.shapes) {
    const { kind, conn } = page.shapes[id]!;
    if (kind !== 'line' || !conn) continue;
    if ((conn.begin && ids.has(conn.begin.shape)) || (conn.end && ids.has(conn.end.shape))) found.push(id);
  }
  return found;
}
