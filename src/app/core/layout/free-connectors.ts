import { type MeantWay, meanWay } from '../connectors/meant-ways.ts';
import { connectorObstacles, routingBatch } from '../connectors/route/obstacles.ts';
import { runsThrough } from '../geometry/polyline.ts';
import { centerOf, inflateRect, pointInRect, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { meantEndRules, pinRules } from '../registries/rules.ts';
import type { Conn, ConnEnd, Page, RouteStyle, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

/**
 * Has connectors of a draft page that has been laid out find their own ways anew; `ways` tells how some are meant to run. A
 * `route` is what dynamic ones become. Where no shape `hasMoved`, those stay that had no other way to find.
 */
export function freeConnectors(
  page: Page,
  ids: Iterable<string>,
  ways: ReadonlyMap<string, MeantWay>,
  route: RouteStyle | 'keep' | undefined,
  hasMoved: boolean,
): void {
  const now = plain(page);
  routingBatch(() => {
    // Where one line of a hierarchy has to bend, all of its kind do.
    const hanging = new Set([...ways].flatMap(([id, { hangs }]) => (hangs ? id : [])));
    const bent = new Set([...hanging].flatMap(id => (isBlocked(now, now.shapes[id]!) ? [now.shapes[id]!.master] : [])));
    for (const id of ids) {
      const line = now.shapes[id]!;
      const isBent = line.conn!.route === 'straight' && hanging.has(id) && bent.has(line.master);
      const freed = freeConnector(now, line, route ?? (isBent ? 'rightAngle' : undefined));
      // A new record has the connector routed again, also where its own shapes stand as before.
      if (freed === line.conn && !hasMoved) continue;
      const conn = { ...freed };
      const way = ways.get(id);
      if (way) meanWay(conn, way);
      page.shapes[id]!.conn = conn;
    }
  });
}

/**
 * Has a connector on a page that has been laid out find its own way; the same record when it did already. Without a
 * `route` to take it keeps its own, but for a straight one that would run through a shape.
 */
function freeConnector(page: Page, line: Shape, route: RouteStyle | 'keep' | undefined): Conn {
  const conn = line.conn!;
  const { manual, ...freed } = conn;
  let isChanged = manual !== undefined;
  const wanted = route ?? (isBlocked(page, line) ? 'rightAngle' : 'keep');
  if (conn.dynamic && wanted !== 'keep' && wanted !== conn.route) {
    freed.route = wanted;
    isChanged = true;
  }
  for (const end of ['begin', 'end'] as const) {
    const glue = conn[end];
    if (!glue || keepsPlace(page, conn, glue)) continue;
    freed[end] = { shape: glue.shape };
    isChanged = true;
  }
  return isChanged ? freed : conn;
}

/** Whether a layout leaves an end of a connector at the place of its shape where it is held. */
export function keepsPlace(page: Page, conn: Conn, glue: ConnEnd): boolean {
  // What taps a line at a place of it leaves its shape on the side where that is now.
  const isTap = !conn.begin || !conn.end;
  if (!conn.dynamic && !isTap) return true;
  return !isOnSide(glue) || [...meantEndRules, ...pinRules].some(rule => rule(page, glue));
}

/** Whether an end is held at a side of its shape. Held further in, it is meant for what is there. */
const isOnSide = ({ point, rel }: ConnEnd): boolean =>
  point !== undefined || (rel !== undefined && [rel.x, rel.y].some(part => part === 0 || part === 1));

/** Whether a straight connector runs through a shape between the two that it joins. */
function isBlocked(page: Page, line: Shape): boolean {
  const { route, begin, end } = line.conn!;
  if (route !== 'straight' || !begin || !end) return false;
  const [from, to] = [begin, end].map(({ shape }) => centerOf(shapeBounds(page, page.shapes[shape]!)));
  return connectorObstacles(page, line, pointsBounds([from!, to!])).some(box => {
    const inner = inflateRect(box, -0.03);
    // What holds a shape, or lies behind it, isn't between the two.
    return !pointInRect(inner, from!) && !pointInRect(inner, to!) && runsThrough(from!, to!, inner);
  });
}
