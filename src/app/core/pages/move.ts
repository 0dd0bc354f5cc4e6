import { notBuilt } from '../../lib/not-built.ts';
import type { Page } from '../types/index.ts';

/** Moves shapes of a draft page by a page offset, with the members of their containers. */
export function moveShapes(
  _page: Page,
  _ids: readonly string[],
  _dx: number,
  _dy: number,
  _options: { withMembers?: boolean } = {},
): void {
  notBuilt('moveShapes');
}
