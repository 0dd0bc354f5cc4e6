import { centerOf, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { stepGap } from './auto-connect.ts';

const DOWN = ['y', 'h', 'x', 'w'] as const;
const ACROSS = ['x', 'w', 'y', 'h'] as const;

/**
 * A new step of a draft page that hides the steps before or after it gets room between them: what follows moves on. Steps
 * in containers and lanes stay, for these have edges of their own.
 */
export function makeRoom(page: Page, step: string, before: string, after: string): void {
  const now = plain(page);
  const shapes = [step, before, after].map(id => now.shapes[id]);
  if (shapes.some(shape => !shape || shape.parent || shape.memberOf)) return;
  const [own, from, to] = shapes.map(shape => shapeBounds(now, shape!)) as [Rect, Rect, Rect];
  if (!rectsIntersect(own, from) && !rectsIntersect(own, to)) return;
  const axis = [DOWN, ACROSS].find(
    ([at, size, side, breadth]) =>
      from[side] < to[side] + to[breadth] &&
      to[side] < from[side] + from[breadth] &&
      (from[at] + from[size] <= to[at] || to[at] + to[size] <= from[at]),
  );
  if (!axis) return;

  const [at, size] = axis;
  const way = to[at] > from[at] ? 1 : -1;
  const gap = stepGap(now);
  const room = way > 0 ? to[at] - from[at] - from[size] : from[at] - to[at] - to[size];
  const shift = Math.max(0, own[size] + 2 * gap - room);
  const start = (way > 0 ? from[at] + from[size] : from[at]) + way * (gap + own[size] / 2);
  const spare = Math.max(0, room - own[size] - 2 * gap);
  const along = Math.min(spare, Math.max(0, way * (centerOf(own)[at] - start)));
  const move = (ids: string[], by: number) =>
    moveShapes(page, ids, at === 'x' ? way * by : 0, at === 'y' ? way * by : 0);
  move([step], way * (start - centerOf(own)[at]) + along);
  if (shift === 0) return;
  const isFurther = (id: string) => {
    const box = shapeBounds(now, now.shapes[id]!);
    return way > 0 ? box[at] > to[at] - 1e-6 : box[at] + box[size] < to[at] + to[size] + 1e-6;
  };
  move(followers(now, after, before, isFurther), shift);
}

/** A step and those that connectors lead to from it, as far as they lie further on. */
function followers(page: Page, first: string, except: string, isFurther: (id: string) => boolean): string[] {
  const next = new Map<string, string[]>();
  for (const { conn } of Object.values(page.shapes)) {
    if (!conn?.begin || !conn.end) continue;
    const ends = next.get(conn.begin.shape);
    if (ends) ends.push(conn.end.shape);
    else next.set(conn.begin.shape, [conn.end.shape]);
  }
  const found = new Set([first]);
  // What is added while the loop runs is visited too.
  for (const id of found) {
    for (const other of next.get(id) ?? []) {
      const shape = page.shapes[other];
      if (other !== except && shape && !shape.parent && !shape.memberOf && isFurther(other)) found.add(other);
    }
  }
  return [...found];
}
