import { isEqual } from '../equal.ts';
import { rectInside } from '../geometry/rect.ts';
import { keptBounds } from '../model/bounds.ts';
import { pageChanges, touchedSince } from '../model/changes.ts';
import { isCopiedPage } from '../model/copied.ts';
import { editFew } from '../model/edit-few.ts';
import { shapeBounds } from '../model/frame.ts';
import { isLed } from '../model/led.ts';
import { indexOf } from '../model/page-index.ts';
import { SAME_LENGTH } from '../model/paper.ts';
import { isScenery } from '../model/scenery.ts';
import { autoSizeBox, fittedBox, innerBox, setPageBox, shownBounds } from '../pages/auto-size.ts';
import { containersUnder, groupsUnder, sendBehind, setContainer } from '../pages/containers.ts';
import { coveredBy, isTaker } from '../pages/covered.ts';
import { addToGroup } from '../pages/group.ts';
import { lowestHidden } from '../pages/lowest-hidden.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { recalcAfterEdit } from './recalc.ts';

/** Pages whose shapes an edit changed, which it lets size themselves, or which are new, with what they were before. */
function* touched(base: Doc, doc: Doc): Iterable<{ old: Page | undefined; page: Page; at: number }> {
  for (const [at, page] of doc.pages.entries()) {
    if (base.pages[at] === page) continue;
    const old = base.pages[at]?.id === page.id ? base.pages[at] : base.pages.find(({ id }) => id === page.id);
    if (old?.shapes !== page.shapes || old.autoSize !== page.autoSize) yield { old, page, at };
  }
}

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

/** Shapes that an edit put somewhere join the groups and containers that they lie on, and leave others. */
export function takeIn(base: Doc, doc: Doc, isGoingOn: boolean): Doc {
  const next = joinUnder(base, doc, isGoingOn);
  return isGoingOn ? next : takeCovered(base, next);
}

/** What a container holds since an edit dropped, moved or sized it there: what it wholly covers now. */
function newlyCovered(old: Page, page: Page, container: Shape): string[] {
  const was = old.shapes[container.id];
  const { members } = container.cont!;
  // A copy has all that it holds.
  if (!was && members.length > 0 && !members.some(id => old.shapes[id])) return [];
  const covered = coveredBy(page, container);
  if (covered.length === 0 || !was || was.w !== container.w || was.h !== container.h) return covered;
  const before = new Set(coveredBy(old, was));
  return covered.filter(id => !before.has(id));
}

const isPut = (was: Shape | undefined, { x, y, w, h }: Shape): boolean =>
  !was || was.x !== x || was.y !== y || was.w !== w || was.h !== h;

/** Containers that an edit put somewhere hold what they wholly cover there, and new or larger ones hide nothing. */
function takeCovered(base: Doc, doc: Doc): Doc {
  let next = doc;
  for (const { old, page, at } of touched(base, doc)) {
    if (!old) continue;
    const put = [...pageChanges(old, page).changed].filter(id => {
      const shape = page.shapes[id]!;
      return shape.cont && isTaker(page, shape) && isPut(old.shapes[id], shape);
    });
    // The inner ones first: the outer ones then hold these.
    const areaOf = (id: string) => page.shapes[id]!.w * page.shapes[id]!.h;
    for (const id of put.sort((a, b) => areaOf(a) - areaOf(b))) {
      const now = next.pages[at]!;
      const container = now.shapes[id]!;
      const covered = newlyCovered(old, now, container);
      const was = old.shapes[id];
      const isSpread = was ? was.w !== container.w || was.h !== container.h : container.cont!.members.length === 0;
      const hidden = isSpread ? lowestHidden(now, shapeBounds(now, container), id) : undefined;
      if (covered.length === 0 && hidden === undefined) continue;
      next = editFew(next, draft => {
        const target = draft.pages[at]!;
        for (const shape of covered) setContainer(target, shape, id);
        if (hidden !== undefined) sendBehind(target, id, hidden);
      });
    }
  }
  return next;
}

function joinUnder(base: Doc, doc: Doc, isGoingOn: boolean): Doc {
  let next = doc;
  for (const { old, page, at } of touched(base, doc)) {
    if (!old) continue;
    const ids: string[] = [];
    let hasTaker = false;
    for (const id of pageChanges(old, page).changed) {
      const shape = page.shapes[id]!;
      hasTaker ||= shape.cont !== undefined;
      if (isPlaced(old, shape)) ids.push(id);
    }
    if (ids.length > 0) hasTaker ||= indexOf(old).of('takers').length > 0;
    if (!hasTaker || ids.length === 0) continue;
    const groups = isGoingOn ? new Map<string, string[]>() : groupsUnder(page, ids);
    const grouped = new Set([...groups.values()].flat());
    const containers = containersUnder(
      page,
      ids.filter(id => !grouped.has(id)),
      old,
    );
    next = editFew(next, draft => {
      const target = draft.pages[at]!;
      for (const [group, members] of groups) addToGroup(target, group, members);
      for (const [id, container] of containers) {
        const shape = page.shapes[id]!;
        const home = isGoingOn || isLed(page, shape) ? undefined : container;
        if (home !== shape.memberOf) setContainer(target, id, home);
      }
    });
  }
  return next;
}

/** Puts the shapes of a draft page that was laid out all at once into the containers that they lie in. */
export function fillContainers(page: Page): void {
  const now = plain(page);
  const empty = { ...now, shapes: {} };
  for (const id of now.root) {
    const shape = now.shapes[id]!;
    if (!isPlaced(empty, shape) || isLed(now, shape)) continue;
    const home = containersUnder(now, [id], empty).get(id);
    if (home !== undefined) setContainer(page, id, home);
  }
}

/**
 * Whether an edit may ask for another page size: it made the page, lets it size itself, left a shape beyond it, or changed what
 * lies at an edge that has grown.
 */
function mayNeedSize(base: Doc, doc: Doc, old: Page | undefined, page: Page): boolean {
  if (!page.autoSize || page.bg || (!old && isCopiedPage(page))) return false;
  if (!old?.autoSize) return true;
  const inner = innerBox(page);
  const boundsOf = (on: Page, shape: Shape | undefined) =>
    shape && !shape.hidden && shape.parent === undefined
      ? shownBounds(on === page ? doc : base, on, shape, inner)
      : undefined;
  const isInside = (bounds: Rect | undefined) => !bounds || rectInside(bounds, inner, SAME_LENGTH);
  for (const id of touchedSince(old, page)) {
    const [was, is] = [old.shapes[id], page.shapes[id]];
    if (was === is) continue;
    const bounds = boundsOf(page, is);
    if (isInside(bounds) && (!page.autoBase || isInside(boundsOf(old, was)))) continue;
    if (!isEqual(boundsOf(old, was), bounds)) return true;
  }
  return false;
}

/**
 * Pages that size themselves cover what an edit put on them; gives how far everything moved for that. No page grows for the
 * given shapes.
 */
export function fitPages(
  base: Doc,
  doc: Doc,
  fleeing: ReadonlySet<string> = new Set(),
): { doc: Doc; shifts: ReadonlyMap<string, Point> } {
  const shifts = new Map<string, Point>();
  let sized = doc;
  const grown: number[] = [];
  for (const { old, page, at } of touched(base, doc)) {
    const box =
      old && page.fitted && old.fitted === page.fitted && !page.autoSize
        ? fittedBox(base, old, doc, page)
        : mayNeedSize(base, doc, old, page)
          ? autoSizeBox(doc, page, fleeing)
          : null;
    if (!box) continue;
    grown.push(at);
    sized = editFew(sized, draft => {
      const by = setPageBox(draft.pages[at]!, box);
      if (by.x || by.y) shifts.set(page.id, by);
    });
  }
  if (sized === doc) return { doc, shifts };
  const fitted = recalcAfterEdit(doc, sized);
  const more = grown.flatMap(at => runningAhead(fitted, sized.pages[at]!, fitted.pages[at]!));
  return more.some(id => !fleeing.has(id))
    ? fitPages(base, doc, new Set([...fleeing, ...more]))
    : { doc: fitted, shifts };
}

/** The shapes that a page still doesn't cover since it grew: their formulas count from the edge that went away. */
function runningAhead(doc: Doc, sized: Page, fitted: Page): string[] {
  if (!autoSizeBox(doc, fitted)) return [];
  return fitted.root.filter(id => {
    const [was, is] = [sized.shapes[id], fitted.shapes[id]!];
    return was !== undefined && was !== is && !isEqual(keptBounds(sized, was), keptBounds(fitted, is));
  });
}
