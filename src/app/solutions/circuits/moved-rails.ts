import { railsAcross } from '../../canvas/tools/rails.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** The way by which a line with free ends was moved as it is. */
function wayOf(before: Page, base: Page, id: string): Point | null {
  const [was, line] = [before.shapes[id], base.shapes[id]];
  if (!was || !line || was === line || line.kind !== 'line' || line.parent || line.conn?.begin || line.conn?.end)
    return null;
  const [from, to] = [pageRoutePoints(before, was), pageRoutePoints(base, line)];
  if (!from[0] || !to[0]) return null;
  const [x, y] = [to[0].x - from[0].x, to[0].y - from[0].y];
  const isSame =
    from.length === to.length && from.every((p, i) => Math.hypot(p.x + x - to[i]!.x, p.y + y - to[i]!.y) < 1e-6);
  return isSame ? { x, y } : null;
}

type Rails = ReturnType<typeof railsAcross>;

/** The page before a drag is asked again with each move of it. */
const known = { x: new WeakMap<Page, Rails>(), y: new WeakMap<Page, Rails>() };

function railsOf(doc: Doc, page: Page, at: 'x' | 'y'): Rails {
  const rails = known[at].get(page) ?? railsAcross(plain(doc), page, at);
  known[at].set(page, rails);
  return rails;
}

/** The rail of a ladder diagram takes its junctions aside with it, and so the ends of the rungs, and its name everywhere. */
recalcHooks.add(({ before, base, doc, changed, move }) => {
  if (!before) return;
  for (const id of [...changed]) {
    const way = wayOf(before, base, id);
    if (!way) continue;
    for (const at of ['x', 'y'] as const) {
      if (Math.abs(way[at]) < 1e-6) continue;
      const rails = railsOf(doc, before, at);
      const parts = [...rails.values()].find(([rail]) => rail === id) ?? [];
      const left = parts.filter(part => base.shapes[part] === before.shapes[part]);
      const junctions = left.filter(part => rails.has(part));
      move(junctions, at === 'x' ? way.x : 0, at === 'y' ? way.y : 0);
      const names = left.filter(part => !rails.has(part));
      move(names, way.x, way.y);
    }
  }
});
