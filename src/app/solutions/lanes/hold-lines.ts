import { rectInside } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { changedSince, idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { settledHooks } from '../../core/registries/hooks.ts';
import type { ConnEnd, Doc, Page, Shape } from '../../core/types/index.ts';
import { plain, update } from '../../core/update.ts';
import { axesOf, frameLanes, frameOf, isFrame } from './chart.ts';
import { isLaidOut, layoutCffFrame } from './layout.ts';
import { lengthen } from './lengthen.ts';
import { isPool, poolAround } from './pool-lanes.ts';

/** Inches between a line and the edge of its chart; half a line of text has room there. */
const AIR = 0.15;
/** What lies on the edge is within it. */
const A_LITTLE = 0.01;

const chartsOn = idsOfKind(shape => isFrame(shape) || isPool(shape));

/** The chart that a step belongs to, or its pool; in one that is turned nothing is put in order. */
function wholeOf(page: Page, step: Shape): Shape | undefined {
  const frame = frameOf(page, step);
  if (frame) return isLaidOut(page, frame) ? frame : undefined;
  const home = page.shapes[step.memberOf ?? ''];
  const pool = isPool(home) ? poolAround(page, home) : undefined;
  return pool?.angle || pool?.parent !== undefined ? undefined : pool;
}

/** The chart or pool that a connector joins two steps of, unless one stands beyond its end: then the user has made it shorter. */
function chartOf(page: Page, { conn }: Shape): Shape | undefined {
  const at = (end: ConnEnd | undefined) => {
    const step = end && page.shapes[topAncestor(page, end.shape)];
    const frame = step && wholeOf(page, step);
    return frame && rectInside(shapeBounds(page, step), shapeBounds(page, frame), A_LITTLE) ? frame : undefined;
  };
  const frame = at(conn?.begin);
  return frame && frame === at(conn?.end) ? frame : undefined;
}

/** How far the lines among some shapes run beyond the ends of their charts, across their lanes and along them. */
function beyond(page: Page, ids: Iterable<string>): Map<string, { across: number; along: number }> {
  const found = new Map<string, { across: number; along: number }>();
  for (const id of ids) {
    const line = page.shapes[id];
    // What the user has bent runs where it is meant to.
    const frame = line?.kind === 'line' && line.conn && !line.conn.manual ? chartOf(page, line) : undefined;
    if (!frame) continue;
    const { along, length, across, breadth } = axesOf(frame);
    const box = shapeBounds(page, frame);
    const way = pageRoutePoints(page, line!);
    const over = (at: 'x' | 'y', size: 'w' | 'h') => Math.max(...way.map(p => p[at])) - box[at] - box[size];
    const was = found.get(frame.id) ?? { across: 0, along: 0 };
    found.set(frame.id, {
      across: Math.max(was.across, over(across, breadth)),
      along: Math.max(was.along, over(along, length)),
    });
  }
  return found;
}

/**
 * What joins the steps of a chart lies within it: where lines find no room between the steps and the end of the chart on a
 * draft page, its last lane gets broader, or all lanes longer. So does a pool.
 */
export function holdLines(page: Page, ids: Iterable<string>): void {
  for (const [id, over] of beyond(plain(page), ids)) {
    const now = plain(page);
    const frame = now.shapes[id]!;
    const { along, length, breadth } = axesOf(frame);
    const more = (by: number) => (by > A_LITTLE ? by + AIR : 0);
    if (!isFrame(frame)) {
      const box = shapeBounds(now, frame);
      const [longer, broader] = [more(over.along), more(over.across)];
      setBox(page, id, { ...box, [length]: box[length] + longer, [breadth]: box[breadth] + broader });
      continue;
    }
    const last = frameLanes(now, frame).at(-1);
    if (last && over.across > A_LITTLE) {
      const box = shapeBounds(now, last);
      setBox(page, last.id, { ...box, [breadth]: box[breadth] + over.across + AIR });
      layoutCffFrame(page, frame);
    }
    const box = shapeBounds(now, frame);
    if (over.along > A_LITTLE) lengthen(page, id, box[along] + box[length], over.along + AIR);
  }
}

/** Only now is it known where the lines run. */
settledHooks.add((before, after) => {
  const todo = after.pages.flatMap((page, at) => {
    const old = before.pages.find(({ id }) => id === page.id);
    if (!old || old.shapes === page.shapes || chartsOn(page).length === 0) return [];
    const ids = [...(changedSince(old, page) ?? Object.keys(page.shapes))];
    const isOver = [...beyond(page, ids).values()].some(over => Math.max(over.across, over.along) > A_LITTLE);
    return isOver ? { at, ids } : [];
  });
  if (todo.length === 0) return after;
  return update(after, (doc: Doc) => {
    for (const { at, ids } of todo) holdLines(doc.pages[at]!, ids);
  });
});
