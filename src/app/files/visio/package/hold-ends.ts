import { heldGlue } from '../../../canvas/snap/glue.ts';
import { pageRoutePoints } from '../../../core/model/bounds.ts';
import type { Doc, Page } from '../../../core/types/index.ts';

/**
 * Connectors that came with bends of their own stay with them where they leave and meet their shapes: there may stand what
 * the line is about, such as the name of a signal.
 */
export function holdEnds(doc: Doc, page: Page): void {
  for (const line of Object.values(page.shapes)) {
    const { conn } = line;
    if (!conn?.manual) continue;
    const way = pageRoutePoints(page, line);
    if (conn.begin) conn.begin = heldGlue(doc, page, conn.begin, way[0]!);
    if (conn.end) conn.end = heldGlue(doc, page, conn.end, way.at(-1)!);
  }
}
