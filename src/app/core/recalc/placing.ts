import { autoSizeBox, setPageBox } from '../pages/auto-size.ts';
import { keptBounds } from '../pages/bounds.ts';
import { containersUnder, groupsUnder, setContainer } from '../pages/containers.ts';
import { addToGroup } from '../pages/group.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { indexOf } from './page-index.ts';
import { recalcAfterEdit } from './recalc.ts';

export interface Placing {
  /** The edit is shown while it goes on: what is drawn out of a container leaves it, but nothing joins one yet. */
  isGoingOn?: boolean;
  /** Shapes are only put in order: each stays in the container that it is in. */
  arranges?: boolean;
}

export interface Followed {
  doc: Doc;
  /** How far everything moved on pages that grew at their left or top. */
  shifts: ReadonlyMap<string, Point>;
}

const NO_SHIFTS: ReadonlyMap<string, Point> = new Map();

/**
 * All that follows from an edit. Shapes that it put somewhere belong to the groups and containers that they lie on now,
 * what depends on the changed shapes is brought up to date, and pages that size themselves cover what is on them.
 */
export function followEdit(base: Doc, changed: Doc, how: Placing = {}): Followed {
  const placed = how.arranges ? changed : takeIn(base, changed, how.isGoingOn === true);
  const doc = recalcAfterEdit(base, placed, update);
  return doc === base || how.isGoingOn ? { doc, shifts: NO_SHIFTS } : fitPages(base, doc);
}

/** Pairs of pages, before and after, whose shapes an edit changed. */
function* touched(base: Doc, doc: Doc): Iterable<{ old: Page; page: Page; at: number }> {
  for (const [at, page] of doc.pages.entries()) {
    if (base.pages[at] === page) continue;
    const old = base.pages[at]?.id === page.id ? base.pages[at] : base.pages.find(({ id }) => id === page.id);
    if (old && old.shapes !== page.shapes) yield { old, page, at };
  }
}

const isScenery = ({ sol }: Shape) => sol !== undefined && ('background' in sol || 'border' in sol);

/**
 * Whether an edit put a shape where it is: it is new, or it moved as it is. What changed its size, its group or its
 * container stays where the edit has it.
 */
function isPlaced(old: Page, shape: Shape): boolean {
  const was = old.shapes[shape.id];
  if (shape.parent !== undefined || shape.kind === 'line' || shape.kind === 'guide' || isScenery(shape)) return false;
  if (!was) return shape.memberOf === undefined && !shape.children?.some(id => old.shapes[id]);
  if (was.parent !== undefined || was.memberOf !== shape.memberOf) return false;
  return (was.x !== shape.x || was.y !== shape.y) && was.w === shape.w && was.h === shape.h;
}

function takeIn(base: Doc, doc: Doc, isGoingOn: boolean): Doc {
  let next = doc;
  for (const { old, page, at } of touched(base, doc)) {
    const mayHold = indexOf(old).of('takers').length > 0;
    const ids: string[] = [];
    let hasTaker = mayHold;
    for (const id in page.shapes) {
      const shape = page.shapes[id]!;
      if (shape === old.shapes[id]) continue;
      hasTaker ||= shape.cont !== undefined;
      if (isPlaced(old, shape)) ids.push(id);
    }
    if (!hasTaker || ids.length === 0) continue;
    const groups = isGoingOn ? new Map<string, string[]>() : groupsUnder(page, ids);
    const grouped = new Set([...groups.values()].flat());
    const containers = containersUnder(
      page,
      ids.filter(id => !grouped.has(id)),
    );
    next = update(next, draft => {
      const target = draft.pages[at]!;
      for (const [group, members] of groups) addToGroup(target, group, members);
      for (const [id, container] of containers) {
        if (!isGoingOn) setContainer(target, id, container);
        else if (page.shapes[id]!.memberOf !== undefined) setContainer(target, id, undefined);
      }
    });
  }
  return next;
}

/** Whether the edit left a shape at another place or with another size, or took one away. */
function isMoved(old: Page, page: Page): boolean {
  let kept = 0;
  for (const id in page.shapes) {
    const [was, is] = [old.shapes[id], page.shapes[id]!];
    if (was) kept++;
    if (was === is || is.parent !== undefined) continue;
    if (!was || was.parent !== undefined) return true;
    const [a, b] = [keptBounds(old, was), keptBounds(page, is)];
    if (a.x !== b.x || a.y !== b.y || a.w !== b.w || a.h !== b.h) return true;
  }
  return kept < indexOf(old).count;
}

function fitPages(base: Doc, doc: Doc): Followed {
  const shifts = new Map<string, Point>();
  let sized = doc;
  for (const { old, page, at } of touched(base, doc)) {
    const box = page.autoSize && isMoved(old, page) ? autoSizeBox(page) : null;
    if (!box) continue;
    sized = update(sized, draft => {
      const by = setPageBox(draft.pages[at]!, box);
      if (by.x || by.y) shifts.set(page.id, by);
    });
  }
  return { doc: sized === doc ? doc : recalcAfterEdit(doc, sized, update), shifts };
}
