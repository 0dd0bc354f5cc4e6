import { rectsIntersect } from '../../core/geometry/rect.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { lyingOn } from '../../core/layout/lying-on.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { fanOut } from './fanned-lines.ts';
import { asLaidOut, keepPlaced, notePlaces, type Placed } from './placed-topics.ts';
import { isLayout, pageTopics, rootTopics, subtree, type TopicLayout } from './topics.ts';

export const SPACING = 0.35;
const LEVEL_GAP = 0.6;

/** Moves a map off what it must not cover, the shortest way. */
export function makeRoom(page: Page, ids: readonly string[], taken: readonly Rect[]): Rect {
  let box = boundsOfIds(plain(page), ids)!;
  const from = box;
  for (let step = 0; step <= taken.length; step++) {
    const other = taken.find(rect => rectsIntersect(rect, box, -1e-6));
    if (!other) break;
    const ways = [
      { x: other.x + other.w + SPACING - box.x, y: 0 },
      { x: 0, y: other.y + other.h + SPACING - box.y },
    ];
    // Only to the right and down, or two neighbours could send it back and forth.
    const [way] = ways.sort((a, b) => a.x + a.y - b.x - b.y);
    box = { ...box, x: box.x + way!.x, y: box.y + way!.y };
  }
  moveShapes(page, ids, box.x - from.x, box.y - from.y);
  return box;
}

/** Moves topics away that lie on others since some are back where the user has placed them; these stay. */
function clearPlaced(page: Page, before: Page, ids: readonly string[], placed: Placed): void {
  const boxes = new Map(ids.map(id => [id, shapeBounds(page, plain(page.shapes[id]!))]));
  for (const id of ids.slice(1)) {
    if (placed.has(id)) continue;
    const others = ids.filter(other => other !== id).map(other => boxes.get(other)!);
    if (!others.some(box => rectsIntersect(box, boxes.get(id)!, -1e-6))) continue;
    boxes.set(id, makeRoom(page, [id, ...lyingOn(before, id)], others));
  }
}

interface Arranging {
  /** A topic of the map that is being worked on: the others make room for it. */
  edited?: string | undefined;
  /** A main topic whose map makes room for all others. */
  coming?: string | undefined;
  style?: TopicLayout;
  /** What the user has placed doesn't stay there. */
  afresh?: boolean;
}

/** Arranges the maps of a draft page, each round its main topic, which stays where it is. */
export function relayoutTopics(
  doc: Doc,
  page: Page,
  { edited, coming, style = isLayout(page.layout.bs) ? page.layout.bs : 'radial', afresh = false }: Arranging = {},
): void {
  const now = plain(page);
  if (pageTopics(now).length < 2) return;
  const maps = rootTopics(now).map(root => ({ root, ids: subtree(now, root) }));
  const first = maps.findIndex(({ ids }) => edited !== undefined && ids.includes(edited));
  if (first > 0) maps.unshift(...maps.splice(first, 1));
  const last = maps.findIndex(({ root }) => root === coming);
  if (last >= 0) maps.push(...maps.splice(last, 1));
  const done = new Set<string>();
  const taken: Rect[] = [];
  for (const map of maps) {
    const ids = map.ids.filter(id => !done.has(id));
    for (const id of ids) done.add(id);
    const withMarks = ids.flatMap(id => [id, ...lyingOn(now, id)]);
    if (ids.length > 1) {
      const main = { ...now.shapes[map.root]! };
      const order = afresh ? ids : subtree(asLaidOut(now, ids), map.root).filter(id => ids.includes(id));
      const options = { ids, order, center: map.root, spacing: SPACING, rankGap: LEVEL_GAP };
      layoutShapes(doc, page, style, { ...options, connectors: 'curved' });
      const { x, y } = page.shapes[map.root]!;
      moveShapes(page, withMarks, main.x - x, main.y - y);
      const laid = plain(page);
      const placed: Placed = afresh ? new Map() : keepPlaced(page, now, ids);
      if (placed.size > 0) clearPlaced(page, now, ids, placed);
      notePlaces(page, laid, ids, placed);
      if (style === 'radial') fanOut(page, map.root);
    }
    if (maps.length > 1) taken.push(makeRoom(page, withMarks, taken));
  }
  if (page.layout.bs !== style) page.layout.bs = style;
}
