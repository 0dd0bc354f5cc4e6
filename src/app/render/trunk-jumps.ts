import type { Page } from '../core/types/index.ts';
import { computeJumps, type JumpPoint, type PageJumps } from './jumps.ts';
import { type PageTrunks, sharedTrunks } from './trunks.ts';

const NEAR = 1e-3;

/** The last result for each map of jumps. */
const cache = new WeakMap<PageJumps, { trunks: PageTrunks; out: PageJumps }>();
/** What is left of a list of jumps, so that the line isn't drawn again as long as that stays. */
const lists = new WeakMap<readonly JumpPoint[], readonly JumpPoint[]>();

/** The jumps of a page's connectors as they are drawn: where a trunk of several crosses another line, only one jumps. */
export function drawnJumps(page: Page): PageJumps {
  const jumps = computeJumps(page);
  const trunks = sharedTrunks(page);
  if (jumps.size === 0 || trunks.size === 0) return jumps;
  const old = cache.get(jumps);
  if (old?.trunks === trunks) return old.out;

  const isNear = (a: number, b: number) => Math.abs(a - b) < NEAR;
  /** Whether the line that is drawn in place of the one crossed jumps itself. */
  const isJumpedBack = (id: string, { p, by }: JumpPoint) =>
    trunks.get(by)?.some(({ box, by: front }) => {
      const isThere =
        p.x > box.x - NEAR && p.x < box.x + box.w + NEAR && p.y > box.y - NEAR && p.y < box.y + box.h + NEAR;
      return (
        isThere && jumps.get(front)?.some(back => back.by === id && isNear(back.p.x, p.x) && isNear(back.p.y, p.y))
      );
    });
  const out = new Map<string, readonly JumpPoint[]>();
  for (const [id, points] of jumps) {
    const left = points.filter(point => !isJumpedBack(id, point));
    const before = lists.get(points);
    if (left.length === points.length) out.set(id, points);
    else if (left.length > 0) {
      const isAsBefore = before?.length === left.length && left.every((point, i) => point === before[i]);
      if (!isAsBefore) lists.set(points, left);
      out.set(id, isAsBefore ? before : left);
    }
  }
  cache.set(jumps, { trunks, out });
  return out;
}
