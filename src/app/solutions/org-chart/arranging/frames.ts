import { unionRect } from '../../../core/geometry/rect.ts';
import { lyingOn } from '../../../core/layout/lying-on.ts';
import { idsOfKind } from '../../../core/model/found-on-page.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { takesPart } from '../../../core/model/layers.ts';
import { containerBox } from '../../../core/model/tree.ts';
import { setContainer } from '../../../core/pages/containers.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { settledHooks } from '../../../core/registries/hooks.ts';
import type { Page, Rect, Shape } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { allReports, directReports, isOrgShape, managerOf, reportOf } from '../positions.ts';

/** A container around people of a chart. */
export interface Frame {
  id: string;
  /** Those who stand in it, also in frames within. */
  people: ReadonlySet<string>;
  /** Those of them whose managers don't. */
  tops: readonly string[];
  /** Whether it holds whole teams, which can be given room of their own. */
  isWhole: boolean;
}

export interface Pad {
  l: number;
  t: number;
  r: number;
  b: number;
}

const containersOn = idsOfKind(
  ({ cont, parent, angle }) => cont?.kind === 'container' && parent === undefined && !angle,
);

const known = new WeakMap<Page['shapes'], readonly Frame[]>();

/** The frames around people that show on a plain page, those within others first. */
export function framesOn(page: Page): readonly Frame[] {
  const found = known.get(page.shapes) ?? findFrames(page);
  known.set(page.shapes, found);
  return found;
}

function findFrames(page: Page): Frame[] {
  const inside = (id: string, seen = new Set([id])): string[] =>
    page.shapes[id]!.cont!.members.flatMap(member => {
      const shape = page.shapes[member];
      if (!shape || seen.has(member)) return [];
      if (shape.cont?.kind === 'container') return inside(member, seen.add(member));
      return isOrgShape(shape) && takesPart(page, shape) ? member : [];
    });
  const frames = containersOn(page).flatMap(id => {
    const people = takesPart(page, page.shapes[id]!) ? new Set(inside(id)) : new Set<string>();
    if (people.size === 0) return [];
    const isShown = (report: string) => !page.shapes[report]!.hidden;
    const isWhole = [...people].every(one => directReports(page, one).every(id => people.has(id) || !isShown(id)));
    return [{ id, people, tops: [...people].filter(one => !people.has(managerOf(page, one) ?? '')), isWhole }];
  });
  const depth = (a: Frame, b: Frame) => Number(isWithin(page, b.id, a.id)) - Number(isWithin(page, a.id, b.id));
  return frames.sort((a, b) => a.people.size - b.people.size || depth(a, b));
}

function isWithin(page: Page, id: string, outer: string): boolean {
  const seen = new Set<string>();
  for (let up = page.shapes[id]?.memberOf; up && !seen.has(up); up = page.shapes[up]?.memberOf) {
    if (up === outer) return true;
    seen.add(up);
  }
  return false;
}

/** The air that a frame needs around what it holds, with its heading. */
export function padOf({ cont }: Shape): Pad {
  const { x, y, w, h } = containerBox(cont!, { x: 0, y: 0, w: 0, h: 0 });
  return { l: -x, t: -y, r: w + x, b: h + y };
}

/**
 * Lets the frames of a draft page hold the people of their teams: who comes to a manager in one stands in it, and who goes
 * leaves it, each with the reports. `was` is the page before they moved.
 */
export function moveBetweenFrames(page: Page, was: Page): void {
  const now = plain(page);
  const frames = new Map(framesOn(now).map(frame => [frame.id, frame]));
  if (frames.size === 0) return;
  const homeOf = (id: string) => frames.get(plain(page).shapes[id]?.memberOf ?? '');
  const takesReportsOf = (frame: Frame, manager: string) => {
    const had = directReports(was, manager).filter(id => now.shapes[id]);
    return had.length > 0 ? had.some(id => frame.people.has(id)) : isWholeBefore(frame);
  };
  const isWholeBefore = ({ people }: Frame) =>
    [...people].every(
      one => !was.shapes[one] || directReports(was, one).every(id => people.has(id) || !now.shapes[id]),
    );
  for (const id of Object.keys(now.shapes)) {
    const manager = isOrgShape(now.shapes[id]) ? managerOf(now, id) : undefined;
    const old = was.shapes[id] && managerOf(was, id);
    if (manager === undefined || (was.shapes[id] && old === manager)) continue;
    // Whose manager is gone stands where the team did.
    if (old !== undefined && !now.shapes[old]) continue;
    const there = homeOf(manager);
    const target = there && takesReportsOf(there, manager) ? there : undefined;
    const team = new Set([id, ...allReports(now, id)]);
    const goesAlong = (frame: Frame | undefined) =>
      frame !== undefined && frame !== target && [...frame.people].every(one => team.has(one));
    for (const member of team) {
      const home = homeOf(member);
      if (home === target || goesAlong(home)) continue;
      if (!now.shapes[member]!.hidden) setContainer(page, member, target?.id);
    }
    for (const frame of frames.values()) {
      const outer = frames.get(plain(page).shapes[frame.id]!.memberOf ?? '');
      if (goesAlong(frame) && outer !== target && !goesAlong(outer)) setContainer(page, frame.id, target?.id);
    }
  }
}

/**
 * Puts the frames of a draft page around their people again, who have moved since the page was as `before`. What else is in
 * them goes along.
 */
export function fitFrames(page: Page, before: Page, beside: ReadonlyMap<string, Rect>): void {
  for (const { id, tops } of framesOn(before)) {
    const was = before.shapes[id]!;
    const [top] = tops;
    const now = plain(page);
    const card = now.shapes[top!]!;
    const by = { x: card.x - before.shapes[top!]!.x, y: card.y - before.shapes[top!]!.y };
    const others = was.cont!.members.filter(member => isLoose(before, member));
    moveShapes(page, others, by.x, by.y);
    if (was.cont!.autoResize === 'none') {
      Object.assign(page.shapes[id]!, { x: was.x + by.x, y: was.y + by.y });
      continue;
    }
    const after = plain(page);
    const boxes = was.cont!.members.flatMap(member => {
      const shape = after.shapes[member];
      if (!shape || shape.hidden) return [];
      const own = shapeBounds(after, shape);
      const data = beside.get(member);
      return data ? [own, { ...data, x: own.x + data.x, y: own.y + data.y }] : [own];
    });
    const { x, y, w, h } = containerBox(was.cont!, boxes.reduce(unionRect));
    const { locX = 0.5, locY = 0.5 } = was;
    const next = { x: x + locX * w, y: y + locY * h, w, h };
    const isSame = (['x', 'y', 'w', 'h'] as const).every(key => Math.abs(after.shapes[id]![key] - next[key]) < 1e-6);
    if (!isSame) Object.assign(page.shapes[id]!, next);
  }
}

/** Whether a member of a frame is neither a person nor a frame of people, and doesn't go along with one already. */
function isLoose(page: Page, id: string): boolean {
  const shape = page.shapes[id];
  if (!shape || isOrgShape(shape) || shape.kind === 'line' || framesOn(page).some(frame => frame.id === id))
    return false;
  const { memberOf = '' } = shape;
  return !(page.shapes[memberOf]?.cont?.members ?? []).some(
    other => isOrgShape(page.shapes[other]) && lyingOn(page, other).includes(id),
  );
}

/** Reporting lines that lie behind the frames around people can't be seen: they come to lie in front of these. */
function withLinesInFront(page: Page): string[] {
  const frames = new Set(framesOn(page).map(({ id }) => id));
  const last = frames.size > 0 ? page.root.findLastIndex(id => frames.has(id)) : -1;
  const hidden = new Set(page.root.slice(0, Math.max(0, last)).filter(id => isReportLine(page, page.shapes[id]!)));
  if (hidden.size === 0) return page.root;
  const others = (ids: readonly string[]) => ids.filter(id => !hidden.has(id));
  return [...others(page.root.slice(0, last + 1)), ...hidden, ...page.root.slice(last + 1)];
}

const isReportLine = (page: Page, line: Shape): boolean =>
  Boolean(line.sol?.orgLine || line.sol?.orgDotted) || reportOf(page, line) !== undefined;

settledHooks.add((before, after) => {
  const untidy = after.pages.filter(page => {
    const was = before.pages.find(({ id }) => id === page.id);
    return (was?.shapes !== page.shapes || was.root !== page.root) && withLinesInFront(page) !== page.root;
  });
  if (untidy.length === 0) return after;
  const ids = untidy.map(({ id }) => id);
  return update(after, doc => {
    for (const page of doc.pages) if (ids.includes(page.id)) page.root = withLinesInFront(plain(page));
  });
}, 'last');
