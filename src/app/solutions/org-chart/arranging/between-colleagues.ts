import { pointInRect, rectsIntersect } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import type { Page, Rect } from '../../../core/types/index.ts';
import { directReports, managerOf, orgLayoutStyle, orgShapes, pageDirection } from '../positions.ts';
import { inLayoutOrder, standsAside } from './sibling-order.ts';
import type { TeamOrder } from './team-order.ts';

/** Who is dropped so near the edge of a card, in parts of its side, is meant to stand beside it. */
const EDGE = 1 / 6;

const isInColumns = (page: Page, manager: string): boolean => {
  const direction = pageDirection(page);
  return direction ? direction === 'lr' : /^(v|side)/.test(orgLayoutStyle(page, manager));
};

/** The place between two cards that stand in a row or column; nothing where they don't. */
function gapBetween(a: Rect, b: Rect, isColumn: boolean): Rect | undefined {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  const [right, bottom] = [Math.min(a.x + a.w, b.x + b.w), Math.min(a.y + a.h, b.y + b.h)];
  if (isColumn) {
    const [from, to] = [a.y + (1 - EDGE) * a.h, b.y + EDGE * b.h];
    return x < right && from < to ? { x, y: from, w: right - x, h: to - from } : undefined;
  }
  const [from, to] = [a.x + (1 - EDGE) * a.w, b.x + EDGE * b.w];
  return y < bottom && from < to ? { x: from, y, w: to - from, h: bottom - y } : undefined;
}

/**
 * The new order of a team among whom somebody was dropped on a plain page, between two of them; `team` goes along with who was.
 * Who has the place already, and lies on nobody there, may stay a little aside.
 */
export function droppedBetween(page: Page, id: string, team: ReadonlySet<string>): Required<TeamOrder> | undefined {
  const own = shapeBounds(page, page.shapes[id]!);
  const now = managerOf(page, id);
  const boss = page.shapes[now ?? ''];
  // The team that somebody leaves is as wide as it was without.
  const still = boss
    ? { ...page, shapes: { ...page.shapes, [id]: { ...page.shapes[id]!, x: boss.x, y: boss.y } } }
    : page;
  const isOn = (other: string) => rectsIntersect(shapeBounds(page, page.shapes[other]!), own);
  for (const manager of orgShapes(page)) {
    if (team.has(manager)) continue;
    const reports = directReports(page, manager).filter(one => !page.shapes[one]!.hidden && !standsAside(page, one));
    const others = inLayoutOrder(
      still,
      reports.filter(one => one !== id),
      manager,
    );
    for (const [at, next] of others.entries()) {
      const last = others[at - 1];
      if (last === undefined) continue;
      const [a, b] = [last, next].map(one => shapeBounds(page, page.shapes[one]!)) as [Rect, Rect];
      const gap = gapBetween(a, b, isInColumns(page, manager));
      if (!gap || !pointInRect(gap, page.shapes[id]!)) continue;
      return manager === now || isOn(last) || isOn(next) ? { manager, ids: others.toSpliced(at, 0, id) } : undefined;
    }
  }
  return undefined;
}
