import { isEqual } from '../equal.ts';
import { inflateRect, unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { shift } from '../pages/line-points.ts';
import { obstaclesNear, settledObstacles } from '../routing/obstacles.ts';
import type { RouteResult } from '../routing/route.ts';
import type { Page, Rect, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** Routes of connectors that moved together with everything round them. */
export interface Carried {
  /** Everything on the page moved together. */
  isWhole: boolean;
  /** Null when the connector has to be routed. */
  route(line: Shape): RouteResult | null;
}

/** The way that a shape moved in an edit that changed nothing else of it. */
function moveOf(old: Shape | undefined, shape: Shape): { dx: number; dy: number } | null {
  if (!old) return null;
  const isOther = (key: string) => key !== 'x' && key !== 'y' && shape[key as keyof Shape] !== old[key as keyof Shape];
  for (const key in shape) if (isOther(key)) return null;
  for (const key in old) if (isOther(key)) return null;
  return { dx: shape.x - old.x, dy: shape.y - old.y };
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-9;

/** Null unless several top-level shapes moved by the same way. */
export function carriedRoutes(work: WorkPage, before: Page): Carried | null {
  let way: { dx: number; dy: number } | null = null;
  const together = new Set<string>();
  for (const id of work.changed) {
    const shape = work.get(id);
    if (!shape || shape.parent || shape.kind === 'line') continue;
    const move = moveOf(before.shapes[id], shape);
    if (!move) continue;
    way ??= move;
    if (isSame(move.dx, way.dx) && isSame(move.dy, way.dy)) together.add(id);
  }
  if (!way || together.size < 2) return null;
  const { dx, dy } = way;
  const { page } = work;
  const isWhole = page.root.every(id => together.has(id) || page.shapes[id]!.kind === 'line');
  /** A member of a group is carried when it stayed as it was within the group. */
  const isCarried = (id: string | undefined): boolean =>
    id !== undefined &&
    (together.has(id) || (page.shapes[id] === before.shapes[id] && isCarried(page.shapes[id]?.parent)));

  /** Whether nothing but what moved together stood in an area, and nothing else stands where it went. */
  const isAlone = (near: Rect) =>
    [settledObstacles(before).near(near), obstaclesNear(page, { ...near, x: near.x + dx, y: near.y + dy })].every(
      obstacles => obstacles.every(({ id }) => together.has(id)),
    );

  return {
    isWhole,
    route(line) {
      const was = before.shapes[line.id];
      const { begin, end } = line.conn!;
      const isEndCarried = (side: 'begin' | 'end') => {
        const glue = line.conn![side];
        if (glue) return isCarried(glue.shape);
        // An end that hangs free goes along with its line.
        const [old, now] = [was?.[side], line[side]];
        return old !== undefined && now !== undefined && isSame(now.x - old.x, dx) && isSame(now.y - old.y, dy);
      };
      if (line.parent || !was?.route?.length || !leadsAsBefore(was, line, dx, dy)) return null;
      if (!isEndCarried('begin') || !isEndCarried('end')) return null;
      if (!isWhole && !(begin && end && isAlone(searchedArea(before, begin.shape, end.shape)))) return null;
      const by = shift(dx, dy);
      const route = was.route.map(by);
      return { begin: route[0]!, end: route.at(-1)!, route, x: was.x + dx, y: was.y + dy, w: was.w, h: was.h };
    },
  };
}

/** Whether nothing of a connector changed but that a way which was shaped by hand went along. */
function leadsAsBefore({ conn: was }: Shape, { conn }: Shape, dx: number, dy: number): boolean {
  if (was === conn) return true;
  const manual = was?.manual?.map(shift(dx, dy));
  return manual !== undefined && isEqual({ ...was, manual }, conn, 1e-9);
}

/** Where obstacles matter to a connector between two shapes. */
function searchedArea(page: Page, a: string, b: string): Rect {
  const area = unionRect(shapeBounds(page, page.shapes[a]!), shapeBounds(page, page.shapes[b]!));
  return inflateRect(area, Math.min(6, Math.max(2, (area.w + area.h) / 2)));
}
