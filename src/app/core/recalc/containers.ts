import { pointsBounds } from '../geometry/rect.ts';
import { intoFrame } from '../model/frame.ts';
import { containerMargin, headingInsets } from '../model/tree.ts';
import type { Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** Makes containers that follow their members enclose them, the inner ones first. Says whether one was resized. */
export function resizeContainers(work: WorkPage, containers: readonly string[]): boolean {
  let isResized = false;
  const done = new Set<string>();
  const resize = (id: string) => {
    if (done.has(id)) return;
    done.add(id);
    const { members, autoResize } = work.get(id)!.cont!;
    for (const member of members) if (work.get(member)?.cont) resize(member);
    const container = work.get(id)!;
    if (members.length === 0 || (autoResize !== 'expand' && autoResize !== 'fit')) return;
    if (!work.changed.has(id) && !members.some(member => work.changed.has(member))) return;
    if (isTurned(work, container)) return;
    const fields = aroundMembers(work, container);
    if (!fields) return;
    work.change(id, fields);
    isResized = true;
  };
  containers.forEach(resize);
  return isResized;
}

/** Whether a shape or a group around it is turned. */
const isTurned = (work: WorkPage, { angle, parent }: Shape): boolean => {
  const group = parent === undefined ? undefined : work.get(parent);
  return Boolean(angle) || (group !== undefined && isTurned(work, group));
};

function aroundMembers(work: WorkPage, container: Shape): Partial<Shape> | null {
  const { members, autoResize } = container.cont!;
  const margin = containerMargin(container.cont!);
  const boxes = members.flatMap(id => work.get(id) ?? []).map(member => work.bounds(member));
  if (boxes.length === 0) return null;
  const inset = headingInsets(container.cont);
  const inner = pointsBounds(
    boxes.flatMap(({ x, y, w, h }) => [
      { x, y },
      { x: x + w, y: y + h },
    ]),
  );
  const old = work.bounds(container);
  let left = inner.x - margin - inset.l;
  let top = inner.y - margin - inset.t;
  let right = inner.x + inner.w + margin + inset.r;
  let bottom = inner.y + inner.h + margin + inset.b;
  if (autoResize === 'expand') {
    left = Math.min(left, old.x);
    top = Math.min(top, old.y);
    right = Math.max(right, old.x + old.w);
    bottom = Math.max(bottom, old.y + old.h);
  }
  const moved =
    Math.abs(left - old.x) + Math.abs(top - old.y) + Math.abs(right - old.x - old.w) + Math.abs(bottom - old.y - old.h);
  if (moved < 1e-6) return null;
  const w = right - left;
  const h = bottom - top;
  const center = { x: left + w / 2, y: top + h / 2 };
  const { x, y } = container.parent ? intoFrame(work.page, container, center) : center;
  return { w, h, x: x + ((container.locX ?? 0.5) - 0.5) * w, y: y + ((container.locY ?? 0.5) - 0.5) * h };
}
