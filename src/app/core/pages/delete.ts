import { notBuilt } from '../../lib/not-built.ts';
import type { Page } from '../types/index.ts';

/** Deletes shapes of a draft page and heals or removes the connectors glued to them. */
export function deleteShapes(
  _page: Page,
  _ids: readonly string[],
  _options: { connectors?: boolean; heal?: boolean } = {},
): void {
  notBuilt('deleteShapes');
}
