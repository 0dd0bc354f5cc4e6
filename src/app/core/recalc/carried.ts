import { isEqual } from '../equal.ts';
import { inflateRect, pointsBounds, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { shift } from '../pages/line-points.ts';
import { type Obstacle, obstaclesNear, settledObstacles } from '../routing/obstacles.ts';
import type { RouteResult } from '../routing/route.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

const MOVED: ReadonlySet<string> = new Set<keyof Shape>(['x', 'y', 'data']);

/** Inches that connectors keep from names, if there is room. */
const CLOSE = 0.1;

/** Routes of connectors that moved together with everything round them. */
export interface Carried {
  /** Everything on the page moved together. */
  isWhole: boolean;
  /** Null when the connector has to be routed. */
  route(line: Shape): RouteResult | null;
}

/** The way that a shape moved in an edit that changed no more of it than its data, such as the phase that it is in. */
function moveOf(doc: Doc, old: Shape | undefined, shape: Shape): { dx: number; dy: number } | null {
  if (!old) return null;
  const isOther = (key: string) => !MOVED.has(key) && shape[key as keyof Shape] !== old[key as keyof Shape];
  for (const key in shape) if (isOther(key)) return null;
  for (const key in old) if (isOther(key)) return null;
  if (shape.data !== old.data && !isEqual(shapeGeometry(doc, shape), shapeGeometry(doc, old))) return null;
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
    const move = moveOf(work.doc, before.shapes[id], shape);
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

  /**
   * Whether nothing but what moved together stood in an area, and nothing else stands where it went. The names of lanes and
   * phases count only where a connector runs.
   */
  const isAlone = (near: Rect, old: readonly Point[], now: readonly Point[]) => {
    const isOut = (way: readonly Point[]) => (o: Obstacle) =>
      together.has(o.id) || (o.isHeading === true && !isBeside(way, o.r));
    const there = { ...near, x: near.x + dx, y: near.y + dy };
    return settledObstacles(before).near(near).every(isOut(old)) && obstaclesNear(page, there).every(isOut(now));
  };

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
      const route = was.route.map(shift(dx, dy));
      if (!isWhole && !(begin && end && isAlone(searchedArea(before, begin.shape, end.shape), was.route, route)))
        return null;
      return { begin: route[0]!, end: route.at(-1)!, route, x: was.x + dx, y: was.y + dy, w: was.w, h: was.h };
    },
  };
}

/** Whether a way runs through a rectangle or close to it. */
const isBeside = (way: readonly Point[], r: Rect): boolean =>
  way.slice(1).some((to, i) => rectsIntersect(inflateRect(pointsBounds([way[i]!, to]), CLOSE), r));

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
