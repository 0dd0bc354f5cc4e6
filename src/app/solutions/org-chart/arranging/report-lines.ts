import { makeRoute } from '../../../core/connectors/route/route.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { topAncestor } from '../../../core/model/tree.ts';
import type { Page, Point, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { managerOf, orgEndPoints, reportOf } from '../positions.ts';
import { type Placed, RIGHT, TOP, type Trunk } from './arrangement.ts';

/**
 * Glues the reporting lines to the sides at which they belong and frees them from bends made by hand. Those of a column
 * share its trunk.
 */
export function glueLines(page: Page, before: Page, lines: ReadonlyMap<string, Pick<Placed, 'ends' | 'trunk'>>): void {
  const usual = orgEndPoints(before);
  const now = plain(page);
  for (const id in now.shapes) {
    const line = now.shapes[id]!;
    const { sol, conn } = line;
    if (!conn?.begin || !conn.end || !(sol?.orgLine || leadsToReport(now, line))) continue;
    const report = topAncestor(now, conn.end.shape);
    const { ends, trunk } = lines.get(report) ?? { ends: usual };
    const points = trunk && trunkRoute(now, topAncestor(now, conn.begin.shape), report, ends[1], trunk);
    const { manual, ...kept } = conn;
    const isGlued = conn.begin.point === ends[0] && conn.end.point === ends[1];
    if (isGlued && (points ? isSameRoute(points, line.route) && manual : !manual)) continue;
    page.shapes[id]!.conn = {
      ...kept,
      ...(points && { manual: points.slice(1, -1) }),
      begin: { shape: conn.begin.shape, point: ends[0] },
      end: { shape: conn.end.shape, point: ends[1] },
    };
    if (points) Object.assign(page.shapes[id]!, makeRoute(points));
  }
}

/** Whether a connector is the one by which a position reports, though no command made it. */
function leadsToReport(page: Page, line: Shape): boolean {
  const joined = line.conn?.dynamic && line.parent === undefined ? reportOf(page, line) : undefined;
  return joined !== undefined && managerOf(page, joined.report) === joined.manager;
}

/** Out of the manager, over to where the line runs down, and into the position at one of its sides. */
function trunkRoute(page: Page, managerId: string, reportId: string, side: number, { lead, turn }: Trunk): Point[] {
  const manager = shapeBounds(page, page.shapes[managerId]!);
  const { x, y, w, h } = shapeBounds(page, page.shapes[reportId]!);
  const from = { x: manager.x + manager.w / 2, y: manager.y + manager.h };
  const to = side === TOP ? { x: x + w / 2, y } : { x: side === RIGHT ? x + w : x, y: y + h / 2 };
  const down = side === TOP ? to.x : lead === undefined ? from.x : x - lead;
  const level = manager.y + turn;
  const isBelow = Math.abs(from.x - down) < 1e-6;
  return [
    from,
    ...(isBelow
      ? []
      : [
          { x: from.x, y: level },
          { x: down, y: level },
        ]),
    ...(side === TOP ? [] : [{ x: down, y: to.y }]),
    to,
  ];
}

const isSameRoute = (a: readonly Point[], b: readonly Point[] | undefined): boolean =>
  a.length === b?.length && a.every((p, i) => pointDistance(p, b[i]!) < 1e-6);
