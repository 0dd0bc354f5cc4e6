import { rectInside } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { update } from '../../../core/update.ts';
import { fitRoom } from './container-room.ts';

/** Inches by which a member may stand over the edge of its container. */
const OVER = 0.005;
/** Containers of a page, each of which is compared with every shape. */
const MOST = 200;
/** Containers that one shape may belong to, such as a lane and a phase. */
const HOMES = 4;

/** The containers that each shape lies on, the smallest first; not those around another of them. */
function containersOf(page: Page): Map<string, string[]> {
  const found = new Map<string, string[]>();
  const shapes = page.root.map((id, place) => ({ id, place, box: shapeBounds(page, page.shapes[id]!) }));
  const containers = shapes.filter(({ id }) => page.shapes[id]!.cont?.kind === 'container');
  if (containers.length === 0 || containers.length > MOST) return found;
  type Placed = (typeof shapes)[number];
  const liesOn = (one: Placed, other: Placed) => other.place < one.place && rectInside(one.box, other.box, OVER);
  containers.sort((a, b) => a.box.w * a.box.h - b.box.w * b.box.h);
  for (const shape of shapes) {
    if (page.shapes[shape.id]!.kind === 'line') continue;
    const nearest: Placed[] = [];
    for (const container of containers) {
      if (nearest.length === HOMES) break;
      if (liesOn(shape, container) && !nearest.some(other => liesOn(other, container))) nearest.push(container);
    }
    const ids = nearest.map(({ id }) => id);
    if (ids.length) found.set(shape.id, ids);
  }
  return found;
}

/**
 * Lets containers hold the shapes that lie on them, since binary files don't tell which do. Lists stay empty: they would
 * put whatever they hold in a row.
 */
export function joinUnlistedMembers(doc: Doc): Doc {
  return update(doc, draft => {
    for (const [i, page] of doc.pages.entries()) {
      const containers = containersOf(page);
      for (const [id, found] of containers) {
        const { shapes } = draft.pages[i]!;
        shapes[id]!.memberOf = found[0]!;
        for (const container of found) shapes[container]!.cont!.members.push(id);
      }
      for (const id of new Set([...containers.values()].flat())) {
        fitRoom(draft.pages[i]!, draft.pages[i]!.shapes[id]!);
      }
    }
  });
}
