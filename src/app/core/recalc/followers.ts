import { centerOf, pointDistance } from '../geometry/rect.ts';
import { shapeBounds, wayIntoFrame } from '../model/frame.ts';
import { connPoints } from '../style/geometry.ts';
import type { Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

const isStill = (dx: number, dy: number) => Math.abs(dx) + Math.abs(dy) <= 1e-9;

/** Moves callouts with their targets, unless the edit moved them itself. */
export function followTargets(work: WorkPage, callouts: readonly string[]): void {
  const { before } = work;
  if (!before) return;
  for (const id of callouts) {
    const callout = work.get(id)!;
    const targetId = callout.callout!.target!;
    if (work.changed.has(id) || !work.changed.has(targetId)) continue;
    const target = work.get(targetId);
    const old = before.shapes[targetId];
    if (!target || !old) continue;
    const from = centerOf(shapeBounds(before, old));
    const to = centerOf(work.bounds(target));
    const by = { x: to.x - from.x, y: to.y - from.y };
    if (isStill(by.x, by.y)) continue;
    const { x, y } = wayIntoFrame(work.page, callout, by);
    work.change(id, { x: callout.x + x, y: callout.y + y });
  }
}

/** Whether the edit moved a shape, as it is, away from the resting one that it is glued to. */
function isTornOff({ doc, page, before, changed }: WorkPage, shape: Shape): boolean {
  const { id, glue2d, x, y, w, h, angle } = shape;
  const old = before?.shapes[id];
  if (!glue2d || !old || !changed.has(id) || changed.has(glue2d.shape)) return false;
  if ((old.x === x && old.y === y) || old.w !== w || old.h !== h || old.angle !== angle) return false;
  const target = page.shapes[glue2d.shape];
  const to = target && connPoints(doc, page, target)[glue2d.point]?.p;
  const from = connPoints(doc, page, shape)[glue2d.from]?.p;
  return !to || !from || pointDistance(to, from) > 1e-6;
}

/** Moves shapes that are glued point to point with their changed targets. */
export function followGlue(work: WorkPage, followers: readonly string[]): void {
  for (const id of followers) if (isTornOff(work, work.get(id)!)) work.put(id, { glue2d: undefined });
  // Ends, since no shape moves twice.
  for (let moved = true; moved; ) {
    moved = false;
    for (const id of followers) {
      const shape = work.get(id)!;
      const { glue2d } = shape;
      if (!glue2d || shape.parent || work.changed.has(id) || !work.changed.has(glue2d.shape)) continue;
      const target = work.get(glue2d.shape);
      const to = target && connPoints(work.doc, work.page, target)[glue2d.point]?.p;
      const from = connPoints(work.doc, work.page, shape)[glue2d.from]?.p;
      if (!to || !from) {
        work.put(id, { glue2d: undefined });
        continue;
      }
      const dx = to.x - from.x;
      const dy = to.y - from.y;
      if (isStill(dx, dy)) continue;
      work.change(id, { x: shape.x + dx, y: shape.y + dy });
      moved = true;
    }
  }
}
