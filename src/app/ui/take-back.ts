import { startOf } from '../core/pages/auto-size.ts';
import { deleteShapes } from '../core/pages/delete.ts';
import { store } from '../core/store/store.ts';
import type { Point } from '../core/types/index.ts';

/**
 * Takes a shape that was dropped back from the page, as if it had never been there. Sheets that came with it at the left or
 * the top go, too: gives where its middle was on the page as it is then.
 */
export function takeBack(id: string): Point | undefined {
  const page = store.docPage;
  const shape = page.shapes[id];
  if (!shape) return undefined;
  store.exec('Delete', (_, page) => deleteShapes(page, [id], { ofItself: true }), { select: [] });
  store.forgetShape(id);
  const [was, is] = [startOf(page), startOf(store.docPage)];
  return { x: shape.x + is.x - was.x, y: shape.y + is.y - was.y };
}
