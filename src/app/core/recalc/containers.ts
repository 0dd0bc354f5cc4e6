import { centerOf, isSameRect, unionRect } from '../geometry/rect.ts';
import { intoFrame } from '../model/frame.ts';
import { containerBox } from '../model/tree.ts';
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
  const boxes = members.flatMap(id => work.get(id) ?? []).map(member => work.bounds(member));
  if (boxes.length === 0) return null;
  const inner = boxes.reduce((all, box) => unionRect(all, box));
  const old = work.bounds(container);
  const fitted = containerBox(container.cont!, inner);
  const box = autoResize === 'expand' ? unionRect(fitted, old) : fitted;
  if (isSameRect(box, old, 1e-6)) return null;
  const { w, h } = box;
  const { x, y } = intoFrame(work.page, container, centerOf(box));
  return { w, h, x: x + ((container.locX ?? 0.5) - 0.5) * w, y: y + ((container.locY ?? 0.5) - 0.5) * h };
}
