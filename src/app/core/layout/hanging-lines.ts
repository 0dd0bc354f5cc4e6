import { PlaceIndex } from '../geometry/place-index.ts';
import { inflateRect, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import type { Page, Rect } from '../types/index.ts';

/** Inches from a shape within which a line is drawn up to it. */
const TOUCHING = 0.05;
/** Inches; a longer line leads to something elsewhere. */
const LONGEST = 2;

/**
 * The short lines that belong to one of some shapes alone, by its id: glued to it at one end and free at the other, or drawn
 * up to it. They go where it goes. `holderOf` gives the shape among them that holds another; `taps` follow the lines on which
 * they end.
 */
export function hangingLines(
  page: Page,
  nodeIds: readonly string[],
  holderOf: (id: string) => string | undefined,
  taps: ReadonlySet<string>,
): Map<string, string[]> {
  const hanging = new Map<string, string[]>();
  let places: PlaceIndex<{ id: string; r: Rect }> | undefined;
  for (const id of page.root) {
    const line = page.shapes[id];
    if (line?.kind !== 'line' || !line.conn || (line.conn.begin && line.conn.end) || taps.has(id)) continue;
    if (!takesPart(page, line) || isOnLockedLayer(page, line)) continue;
    const points = pageRoutePoints(page, line);
    const [first, last] = [points[0]!, points.at(-1)!];
    if (pointDistance(first, last) > LONGEST) continue;
    const glue = line.conn.begin ?? line.conn.end;
    let holder = glue && holderOf(glue.shape);
    if (!glue) {
      places ??= new PlaceIndex(nodeIds.map(id => ({ id, r: shapeBounds(page, page.shapes[id]!) })));
      const ends = [first, last].map(end => inflateRect(pointsBounds([end]), TOUCHING));
      const touched = new Set(ends.flatMap(end => places!.near(end)).map(({ id }) => id));
      if (touched.size === 1) [holder] = touched;
    }
    if (holder === undefined) continue;
    hanging.set(holder, [...(hanging.get(holder) ?? []), id]);
  }
  return hanging;
}
