import type { Page } from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';

/** Gives a shape of a draft page a name by which its copies stay in step. */
export function syncIdOf(page: Page, id: string): string {
  const shape = page.shapes[id]!;
  if (!shape.sol?.syncId) shape.sol = { ...shape.sol, syncId: `sync${newId('')}` };
  return shape.sol!.syncId!;
}
