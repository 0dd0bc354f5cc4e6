import { AXES } from '../geometry/axes.ts';
import { rectInside, rectsIntersect, unionRect } from '../geometry/rect.ts';
import { liesOnOther, lyingOn } from '../layout/lying-on.ts';
import { isChartPart } from '../model/chart-part.ts';
import { editFew } from '../model/edit-few.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { shapeBounds } from '../model/frame.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { setContainer } from '../pages/containers.ts';
import { isTaker, standsFree } from '../pages/covered.ts';
import { takesIn } from '../pages/drop-target.ts';
import { moveFreely } from '../pages/move.ts';
import { seenBox } from '../pages/seen-box.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';

/** Inches that remain between a container that grew and what stands beside it, if there were so many. */
const AIR = 0.15;
const TOLERANCE = 1e-6;

const containersOn = idsOfKind(({ cont }) => cont?.kind === 'container');

/** Something beside a container: where it stood before that grew, and where it stands now. */
interface Neighbour {
  shape: Shape;
  was: Rect;
  is: Rect;
}

type Way = readonly [axis: 'x' | 'y', sign: 1 | -1];
const WAYS: readonly Way[] = [
  ['y', 1],
  ['x', 1],
  ['y', -1],
  ['x', -1],
];

/** How far a box is from another one that lies in a direction of it; below 0 where it reaches into that. */
function gapTo(from: Rect, to: Rect, [axis, sign]: Way): number {
  const [at, size] = AXES[axis];
  return sign > 0 ? to[at] - from[at] - from[size] : from[at] - to[at] - to[size];
}

const isInRow = (a: Rect, b: Rect, [axis]: Way): boolean => {
  const [, , side, breadth] = AXES[axis];
  return a[side] < b[side] + b[breadth] - TOLERANCE && b[side] < a[side] + a[breadth] - TOLERANCE;
};

/** How far something must go on since another thing takes up more room, or has moved; both keep their distance up to `AIR`. */
function missing(from: { was: Rect; is: Rect }, to: { was: Rect; is: Rect }, way: Way): number {
  const gap = gapTo(from.was, to.was, way);
  if (gap < -TOLERANCE || !isInRow(from.is, to.is, way)) return 0;
  return Math.max(0, Math.min(gap, AIR) - gapTo(from.is, to.is, way));
}

/**
 * Containers that got larger by themselves after an edit than it left them. One that was made too small for what it holds
 * only gets back what it had before.
 */
function grownOn(before: Page | undefined, made: Page, settled: Page): string[] {
  if (made.shapes === settled.shapes) return [];
  return containersOn(settled).filter(id => {
    const [was, is] = [made.shapes[id], settled.shapes[id]!];
    if (!was || was === is || is.angle || is.parent !== undefined || isChartPart(is)) return false;
    const old = before?.shapes[id];
    const had = [shapeBounds(made, was), ...(old ? [shapeBounds(before!, old)] : [])];
    return !had.some(box => rectInside(shapeBounds(settled, is), box, TOLERANCE));
  });
}

/** What a page needs for a container that grew: the ways of others, and those that the container takes in. */
function roomFor(first: Doc, at: number, settled: Doc, id: string): { moves: Map<string, Point>; held: string[] } {
  const [before, now] = [first.pages[at]!, settled.pages[at]!];
  const container = now.shapes[id]!;
  const own = { was: shapeBounds(before, before.shapes[id]!), is: shapeBounds(now, container) };
  const beside = now.root.flatMap((other): Neighbour[] => {
    const shape = now.shapes[other]!;
    if (other === id || !before.shapes[other] || shape.memberOf !== container.memberOf || !standsFree(now, shape))
      return [];
    if ((isChartPart(shape) && !shape.cont) || liesOnOther(now, other)) return [];
    // What lies on it, such as a name below it, goes along.
    const whole = [other, ...lyingOn(now, other)].filter(id => before.shapes[id]);
    const boxOf = (doc: Doc, page: Page) =>
      whole.map(id => seenBox(doc, page, page.shapes[id]!)).reduce((all, box) => unionRect(all, box));
    return [{ shape, was: boxOf(first, before), is: boxOf(settled, now) }];
  });
  const moves = new Map<string, Point>();
  const held: string[] = [];
  const members = container.cont!.members.flatMap(member => now.shapes[member] ?? []);
  for (const one of beside) {
    const needed = WAYS.flatMap(way => {
      const by = missing(own, one, way);
      return by > TOLERANCE ? [{ way, by }] : [];
    }).sort((a, b) => a.by - b.by)[0];
    if (!needed) continue;
    const finds = !one.shape.cont && rectInside(one.is, own.is) && isTaker(now, container);
    if (
      finds &&
      takesIn(now, container, one.shape, { x: one.is.x + one.is.w / 2, y: one.is.y + one.is.h / 2 }) &&
      !members.some(member => member.kind !== 'line' && rectsIntersect(seenBox(settled, now, member), one.is))
    ) {
      held.push(one.shape.id);
      continue;
    }
    push(one, needed.way, needed.by);
  }
  // At the upper or left edge of a page that stays as it is, the container itself gives way.
  const back = { x: beyondPage('x'), y: beyondPage('y') };
  return back.x + back.y > TOLERANCE ? { moves: new Map([[id, back]]), held: [] } : { moves, held };

  function beyondPage(axis: 'x' | 'y'): number {
    const missing = beside.map(({ shape, is }) => (is[axis] < 0 ? 0 : -is[axis] - (moves.get(shape.id)?.[axis] ?? 0)));
    return now.autoSize ? 0 : Math.max(0, ...missing);
  }

  /** Moves something on, and what stands behind it. */
  function push(one: Neighbour, way: Way, by: number): void {
    const [axis, sign] = way;
    const gone = moves.get(one.shape.id) ?? { x: 0, y: 0 };
    if (sign * gone[axis] > by - TOLERANCE || isOnLockedLayer(now, one.shape)) return;
    moves.set(one.shape.id, { ...gone, [axis]: sign * by });
    const there = { was: one.was, is: { ...one.is, [axis]: one.is[axis] + sign * by } };
    for (const other of beside) {
      if (other === one) continue;
      const more = missing(there, other, way);
      if (more > TOLERANCE) push(other, way, more);
    }
  }
}

/**
 * What stands beside a container that grew makes room, and what the container now wholly covers belongs to it. `base` is the
 * drawing before an edit, `first` as that left it, `made` the same with the room that was made so far, `settled` with all that followed from that.
 * Gives `made` when nothing is in the way.
 */
export function roomBeside(base: Doc, first: Doc, made: Doc, settled: Doc): Doc {
  let next = made;
  for (const [at, page] of settled.pages.entries()) {
    const old = made.pages[at];
    if (old?.id !== page.id || first.pages[at]?.id !== page.id) continue;
    const before = base.pages.find(other => other.id === page.id);
    const homes = new Set<string | undefined>();
    for (const id of grownOn(before, old, page)) {
      // Two that stand beside each other would both make room.
      const { memberOf } = page.shapes[id]!;
      if (!first.pages[at]!.shapes[id] || homes.has(memberOf)) continue;
      const { moves, held } = roomFor(first, at, settled, id);
      if (moves.size === 0 && held.length === 0) continue;
      homes.add(memberOf);
      next = editFew(next, draft => {
        const target = draft.pages[at]!;
        for (const member of held) setContainer(target, member, id);
        const isHeld = (other: string) => isOnLockedLayer(page, page.shapes[other]);
        for (const [other, by] of moves) moveFreely(target, [other, ...lyingOn(page, other)], by.x, by.y, isHeld);
      });
    }
  }
  return next;
}
