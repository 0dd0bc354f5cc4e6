import { centerOf } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import type { Page, Shape } from '../types/index.ts';
import { containerAt, dropGroupAt, isOpen } from './drop-target.ts';
import { withContainerMembers } from './move.ts';

/** The shapes of a list that lie on their page by themselves and are no lines. */
function loose(page: Page, ids: readonly string[]): Shape[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    return shape && !shape.parent && shape.kind !== 'line' ? shape : [];
  });
}

/** The groups that take in what was dropped on them, each with the shapes that it gets. */
export function groupsUnder(page: Page, ids: readonly string[]): Map<string, string[]> {
  const skip = new Set(ids);
  const joining = new Map<string, string[]>();
  for (const shape of loose(page, ids)) {
    if (shape.kind === 'group' && shape.beh?.acceptDrop) continue;
    const group = dropGroupAt(page, centerOf(shapeBounds(page, shape)), skip);
    if (group) joining.set(group.id, [...(joining.get(group.id) ?? []), shape.id]);
  }
  return joining;
}

const noLargerContainers = (page: Page, { w, h }: Shape): string[] =>
  Object.values(page.shapes).flatMap(other => (other.cont && other.w * other.h < w * h + 1e-6 ? other.id : []));

/**
 * The shapes that lie in another container than the one that they belong to and may leave it, each with the one that it
 * lies in. What wasn't on the page `before` is new there: a new container joins only larger ones, since a copy lies almost
 * where its original does.
 */
export function containersUnder(
  page: Page,
  ids: readonly string[],
  before: Pick<Page, 'shapes'> = page,
): Map<string, string | undefined> {
  const along = withContainerMembers(page, ids);
  const moving = new Map<string, string | undefined>();
  for (const shape of loose(page, ids)) {
    // A container that moved along still holds what it held.
    const home = page.shapes[shape.memberOf ?? ''];
    if (home && (along.has(home.id) || !isOpen(page, home))) continue;
    const isNewOne = shape.cont !== undefined && !before.shapes[shape.id];
    const skip = isNewOne ? new Set([...along, ...noLargerContainers(page, shape)]) : along;
    const container = containerAt(page, centerOf(shapeBounds(page, shape)), skip, shape)?.id;
    if (container !== shape.memberOf) moving.set(shape.id, container);
  }
  return moving;
}

/**
 * Makes a shape of a draft page a member of a container, or of none; it comes to lie in front of it. What is on a locked
 * layer stays where it is.
 */
export function setContainer(page: Page, id: string, containerId: string | undefined): void {
  const shape = page.shapes[id]!;
  if (isOnLockedLayer(page, shape)) return;
  const old = shape.memberOf && page.shapes[shape.memberOf]?.cont;
  if (old) old.members = old.members.filter(member => member !== id);
  const container = containerId === undefined ? undefined : page.shapes[containerId];
  if (!containerId || !container?.cont) {
    delete shape.memberOf;
    return;
  }
  shape.memberOf = containerId;
  if (!container.cont.members.includes(id)) container.cont.members.push(id);
  sendBehind(page, containerId, id);
}

/** Puts a container, or a rack, behind something that is in it, and what holds the container behind that. */
export function sendBehind(page: Page, containerId: string, member: string): void {
  const at = page.root.indexOf(member);
  const above = page.root.indexOf(containerId);
  if (at < 0 || above < at) return;
  page.root.splice(above, 1);
  page.root.splice(at, 0, containerId);
  const outer = page.shapes[containerId]?.memberOf;
  if (outer !== undefined) sendBehind(page, outer, containerId);
}
