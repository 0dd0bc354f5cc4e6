import { centerOf } from '../geometry/rect.ts';
import { shapeBounds, wayIntoFrame } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { connPoints } from '../style/geometry.ts';
import type { Point, Shape } from '../types/index.ts';

const isStill = (dx: number, dy: number) => Math.abs(dx) + Math.abs(dy) <= 1e-9;

/** Moves callouts with their targets, unless the edit moved them itself. Says whether one moved; `led` has them all. */
export function followTargets(work: WorkPage, callouts: readonly string[], led: Set<string>): boolean {
  const { before } = work;
  if (!before) return false;
  let isMoved = false;
  for (const id of callouts) {
    const callout = work.get(id)!;
    const targetId = callout.callout!.target!;
    if ((work.changed.has(id) && !led.has(id)) || !work.changed.has(targetId)) continue;
    const target = work.get(targetId);
    const [was, old] = [before.shapes[id], before.shapes[targetId]];
    if (!target || !was || !old) continue;
    const from = centerOf(shapeBounds(before, old));
    const to = centerOf(work.bounds(target));
    // Counted from where both were: a list may have taken the callout along with its target already.
    const way = wayIntoFrame(work.page, callout, { x: to.x - from.x, y: to.y - from.y });
    const place = { x: was.x + way.x, y: was.y + way.y };
    if (isStill(place.x - callout.x, place.y - callout.y)) continue;
    work.change(id, place);
    led.add(id);
    isMoved = true;
  }
  return isMoved;
}

/** The way from a shape's own connection point to the one that it is glued to; nothing when one of them is gone. */
function wayToGlue({ doc, page }: Pick<WorkPage, 'doc' | 'page'>, shape: Shape): Point | undefined {
  const { shape: targetId, point, from } = shape.glue2d!;
  const target = page.shapes[targetId];
  const to = target && connPoints(doc, page, target)[point]?.p;
  const own = connPoints(doc, page, shape)[from]?.p;
  return to && own && { x: to.x - own.x, y: to.y - own.y };
}

/** The way that a shape has to go to stand to its glue as before: one that was flipped in its place stands beside it. */
function wayBack(work: WorkPage, shape: Shape): Point | undefined {
  const { doc, before } = work;
  const way = wayToGlue(work, shape);
  const old = before?.shapes[shape.id];
  const usual = before && old?.glue2d === shape.glue2d && wayToGlue({ doc, page: before }, old!);
  return way && usual ? { x: way.x - usual.x, y: way.y - usual.y } : way;
}

const STANCE = ['w', 'h', 'angle'] as const;

/**
 * Decides on glued shapes that the edit changed while what they are glued to rests: one that was moved away as it is lets
 * go, and one that was turned or resized in its place is among those given, which have to be brought back to their glue.
 */
export function changedFollowers(work: WorkPage, followers: readonly string[]): Set<string> {
  const { before, changed } = work;
  const inPlace = new Set<string>();
  for (const id of followers) {
    const shape = work.get(id)!;
    const old = before?.shapes[id];
    if (!shape.glue2d || shape.glue2d !== old?.glue2d) continue;
    if (!changed.has(id) || changed.has(shape.glue2d.shape)) continue;
    if (isStill(shape.x - old.x, shape.y - old.y)) {
      if (STANCE.some(key => old[key] !== shape[key])) inPlace.add(id);
    } else if (old.w === shape.w && old.h === shape.h) {
      const way = wayToGlue(work, shape);
      if (!way || Math.hypot(way.x, way.y) > 1e-6) work.put(id, { glue2d: undefined });
    }
  }
  return inPlace;
}

/** Moves shapes that are glued point to point with their changed targets. Says whether one moved; `led` has them all. */
export function followGlue(work: WorkPage, followers: readonly string[], led: Set<string>): boolean {
  const moved = new Set<string>();
  // Ends, since no shape moves twice.
  for (let count = -1; count < moved.size; ) {
    count = moved.size;
    for (const id of followers) {
      const shape = work.get(id)!;
      if (!shape.glue2d || shape.parent || moved.has(id)) continue;
      if (!led.has(id) && (work.changed.has(id) || !work.changed.has(shape.glue2d.shape))) continue;
      const way = wayBack(work, shape);
      if (!way) {
        work.put(id, { glue2d: undefined });
        continue;
      }
      if (isStill(way.x, way.y)) continue;
      work.change(id, { x: shape.x + way.x, y: shape.y + way.y });
      moved.add(id);
      led.add(id);
    }
  }
  return moved.size > 0;
}
