import { connectorsOf } from '../model/glued-lines.ts';
import type { Page } from '../types/index.ts';
import { plain } from '../update.ts';
import { companionsOf, withContainerMembers } from './move.ts';

export type OrderMove = 'front' | 'back' | 'forward' | 'backward';

/**
 * Moves shapes of a draft page in the stacking order, each among its neighbours in the same group. Containers take along
 * what they hold and the connectors there, and nothing goes behind its container, where it could not be seen.
 */
export function reorderShapes(page: Page, ids: readonly string[], mode: OrderMove): void {
  const byParent = new Map<string | undefined, Set<string>>();
  for (const id of withHeld(plain(page), ids, mode)) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const chosen = byParent.get(shape.parent) ?? new Set();
    byParent.set(shape.parent, chosen.add(id));
  }
  for (const [parent, chosen] of byParent) {
    const holder = parent === undefined ? undefined : page.shapes[parent];
    const list = [...(holder ? (holder.children ?? []) : page.root)];
    const next = inFrontOfContainers(page, reordered(list, chosen, mode), chosen);
    if (next.every((id, i) => id === list[i])) continue;
    if (holder) holder.children = [...next];
    else page.root = [...next];
  }
}

/** The shapes with what their containers hold and the connectors of that, which these would cover. */
function withHeld(page: Page, ids: readonly string[], mode: OrderMove): Set<string> {
  const all = withContainerMembers(page, ids);
  const held = new Set([...all].filter(id => all.has(page.shapes[id]?.memberOf ?? '')));
  if (held.size === 0) return all;
  const isRising = mode === 'front' || mode === 'forward';
  const lines = connectorsOf(page, held).filter(id => {
    const { begin, end } = page.shapes[id]!.conn!;
    return isRising || (begin && end && all.has(begin.shape) && all.has(end.shape));
  });
  return new Set([...all, ...lines]);
}

function reordered(list: readonly string[], chosen: ReadonlySet<string>, mode: OrderMove): string[] {
  const others = list.filter(id => !chosen.has(id));
  const own = list.filter(id => chosen.has(id));
  if (mode === 'front') return [...others, ...own];
  if (mode === 'back') return [...own, ...others];
  // One step forward is one step backward seen from the other end.
  const next = mode === 'forward' ? [...list].reverse() : [...list];
  for (let i = 1; i < next.length; i++) {
    if (chosen.has(next[i]!) && !chosen.has(next[i - 1]!)) [next[i - 1], next[i]] = [next[i]!, next[i - 1]!];
  }
  return mode === 'forward' ? next.reverse() : next;
}

/** What a shape lies in, where it could not be seen behind: a container, or what takes it along such as a rack. */
function homeOf(page: Page, id: string): string | undefined {
  const { memberOf, glue2d } = page.shapes[id] ?? {};
  const holder = glue2d && page.shapes[glue2d.shape];
  return memberOf ?? (holder && companionsOf(page, holder).includes(id) ? holder.id : undefined);
}

function inFrontOfContainers(page: Page, list: readonly string[], chosen: ReadonlySet<string>): readonly string[] {
  const members = list.filter(id => chosen.has(id) && homeOf(page, id) !== undefined).reverse();
  const next = [...list];
  // A container that moves leaves its own members behind it: they follow in the next round.
  for (let hasMoved = members.length > 0; hasMoved; ) {
    hasMoved = false;
    for (const id of members) {
      const at = next.indexOf(id);
      const container = next.indexOf(homeOf(page, id)!);
      if (container <= at) continue;
      next.splice(at, 1);
      next.splice(container, 0, id);
      hasMoved = true;
    }
  }
  return next;
}
