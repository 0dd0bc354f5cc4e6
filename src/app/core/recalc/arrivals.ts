import { pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../pages/bounds.ts';
import type { Point, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/**
 * Where connectors arrive at shapes. One that leaves a shape at the same place would look like a branch of those, so it
 * is routed after them and takes another side.
 */
export class Arrivals {
  private readonly places = new Map<string, readonly Point[]>();

  constructor(private readonly work: WorkPage) {}

  /** The same lines, those that lead to a shape before those that leave it; circles begin anywhere. */
  inOrder(lines: ReadonlySet<string>): string[] {
    const ordered = new Set<string>();
    const path: string[] = [];
    const seen = new Set<string>();
    for (const line of lines) {
      path.push(line);
      while (path.length > 0) {
        const id = path.at(-1)!;
        const earlier = seen.has(id) ? [] : this.leadingTo(this.work.get(id)).filter(other => lines.has(other));
        seen.add(id);
        const next = earlier.filter(other => !seen.has(other));
        if (next.length > 0) path.push(...next);
        else {
          path.pop();
          ordered.add(id);
        }
      }
    }
    return [...ordered];
  }

  /** The page points at which other connectors reach the shape that a connector leaves. */
  before(line: Shape): readonly Point[] {
    const from = line.conn?.begin;
    if (!from || from.point !== undefined || from.rel) return [];
    let places = this.places.get(from.shape);
    if (!places) {
      places = this.leadingTo(line).flatMap(id => {
        const other = this.work.get(id)!;
        return other.route ? pageRoutePoints(this.work.page, other).at(-1)! : [];
      });
      this.places.set(from.shape, places);
    }
    return places;
  }

  /** The other connectors that leave a shape where one of the lines arrives now. */
  met(lines: ReadonlySet<string>): Set<string> {
    const { index, page } = this.work;
    const met = new Set<string>();
    for (const id of lines) {
      const line = this.work.get(id)!;
      const shape = line.conn!.end?.shape;
      if (shape === undefined || !line.route) continue;
      const place = pageRoutePoints(page, line).at(-1)!;
      for (const other of index.glued.get(shape) ?? []) {
        const { conn, route } = this.work.get(other)!;
        if (lines.has(other) || !route || !conn!.dynamic || conn!.begin?.shape !== shape) continue;
        if (pointDistance(pageRoutePoints(page, this.work.get(other)!)[0]!, place) < 1e-6) met.add(other);
      }
    }
    return met;
  }

  /** To be told of every connector that has been routed anew. */
  note({ conn }: Shape): void {
    if (conn?.end) this.places.delete(conn.end.shape);
  }

  private leadingTo(line: Shape | undefined): string[] {
    const from = line?.conn?.begin?.shape;
    if (from === undefined) return [];
    return (this.work.index.glued.get(from) ?? []).filter(id => {
      const { begin, end } = this.work.get(id)?.conn ?? {};
      return end?.shape === from && begin?.shape !== from;
    });
  }
}
