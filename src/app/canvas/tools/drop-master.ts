import type { Master, Point } from '../../core/types/index.ts';
import { notBuilt } from '../../lib/not-built.ts';

/**
 * Places a master on the current page as if the user had dropped it, its pin at a page point. With the id of a connector
 * the new shape goes between the shapes that it joins.
 */
export function dropMaster(_master: Master, _at: Point, _connector?: string): void {
  notBuilt('dropMaster');
}
