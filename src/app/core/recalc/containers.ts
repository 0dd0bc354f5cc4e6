import { fittedContainer } from '../pages/fit-container.ts';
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
    const fields = fittedContainer(work.page, container, { grows: autoResize === 'expand' });
    if (!fields) return;
    work.stretchMembers(container, fields.w! / (container.w || 1), fields.h! / (container.h || 1));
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
