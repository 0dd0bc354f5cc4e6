import { applyChange } from '../cells/cell.ts';
import { followPoints } from '../cells/connection-point.ts';
import { heldEnds, passOn } from '../cells/new-outline.ts';
import { applyFormulas } from '../cells/recalc.ts';
import { followCells } from '../cells/rename-cells.ts';
import { cutRow, sameName } from '../cells/rows.ts';
import { isEqual } from '../equal.ts';
import { apply } from '../geometry/matrix.ts';
import { emptyPage } from '../model/empty-page.ts';
import { localMatrix } from '../model/frame.ts';
import { isSameMaster } from '../model/keep-master.ts';
import { nextShapeId } from '../model/shape-id.ts';
import { stretched } from '../model/stretched.ts';
import { descendants } from '../model/tree.ts';
import { endReferences } from '../registries/references.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { ConnPoint, Doc, Master, Page, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { followMaster, withMasters } from './follow-master.ts';
import { handOn } from './hand-on.ts';
import { isSame, newNames, withoutOldNames } from './merged.ts';
import { partOf, partsOf, partsSince } from './parts.ts';
import { newInstance } from './place.ts';
import { sizeOnPage } from './size-on-page.ts';

/** What says where a shape stands and not what it is like. */
const PLACED: ReadonlySet<string> = new Set([
  'id',
  'name',
  'x',
  'y',
  'w',
  'h',
  'parent',
  'children',
  'master',
  'layers',
]);
/** Where a member stands in its group, and how large it is. */
const PLACE = ['x', 'y', 'w', 'h'] as const;
const NAMED: ReadonlySet<string> = new Set(['id', 'name', 'children', 'parent']);
const MEMBER: ReadonlySet<string> = new Set([...NAMED, ...PLACE]);
const LINE: ReadonlySet<string> = new Set([...PLACED, 'kind', 'begin', 'end', 'route', 'conn', 'arc']);

/** The members of a placed shape by the parts of the master that they were made from. */
function membersByPart(page: Page, shape: Shape, parts: readonly string[]): Map<string, string> {
  const below = descendants(page, shape.id);
  const members = new Map(below.map(id => [partOf(page, shape.id, id), id]));
  if (below.length !== parts.length) return members;
  // Members of older drawings don't say it, or are called as in a group that holds them, but stand in the same order.
  const isKnown = parts.some(part => members.has(part));
  const found = new Set(parts.map(part => members.get(part)));
  for (const [i, part] of parts.entries()) {
    const id = below[i]!;
    if (!members.has(part) && !found.has(id) && (!isKnown || page.shapes[id]!.part)) members.set(part, id);
  }
  return members;
}

type Size = Pick<Shape, 'w' | 'h'>;

/** A member that was made in a group of one size as it is in one of another size. */
function within(member: Shape, made: Size | undefined, group: Size | undefined): Shape {
  if (!made || !group || (isSame(made.w, group.w) && isSame(made.h, group.h))) return member;
  return { ...member, ...stretched(member, group.w / (made.w || 1), group.h / (made.h || 1)) };
}

/** The side of a member that somebody has sized stays; else it goes along with the master. */
const sideOf = (mine: number, was: number, is: number): number =>
  Math.abs(mine - was) > CHOSEN ? mine : was > 0 ? (is * mine) / was : is;

/** Inches by which sizes differ that somebody has chosen, and not rounding. */
const CHOSEN = 0.005;

/** The place and size of a member in a group that became another one: what the user has moved or sized stays so. */
function movedAlong(mine: Shape, was: Shape | undefined, is: Shape): Pick<Shape, (typeof PLACE)[number]> {
  const { x, y, w, h } = was ?? mine;
  if (mine.beh?.textAutoHeight) {
    // Its text says how high it is, from its top downwards.
    const top = is.y - is.h / 2 + (mine.y - mine.h / 2) - (y - h / 2);
    return { x: is.x + mine.x - x, y: top + mine.h / 2, w: sideOf(mine.w, w, is.w), h: mine.h };
  }
  return {
    x: is.x + mine.x - x,
    y: is.y + mine.y - y,
    w: sideOf(mine.w, w, is.w),
    h: sideOf(mine.h, h, is.h),
  };
}

/** The connection points of some shapes as they were with the old master, of those that something is glued to. */
function pointsWith(
  doc: Doc,
  page: Page,
  old: Master | undefined,
  shapes: readonly Shape[],
): Map<string, readonly ConnPoint[]> {
  const held = new Set([...heldEnds(page, new Set(shapes.map(({ id }) => id)))].map(({ shape }) => shape));
  if (held.size === 0) return new Map();
  const [{ master = '' }] = shapes as [Shape];
  const before = old ? withMasters(doc, { [master]: plain(old) }) : withMasters(doc);
  const found = shapes.filter(({ id }) => held.has(id));
  return new Map(found.map(shape => [shape.id, shapeGeometry(before, { ...shape }).cxn]));
}

/** Formulas that read fields of a shape follow these to their new names. */
function followFields(doc: Doc, page: Page, shape: Shape, names: ReadonlyMap<string, string>): void {
  if (names.size === 0) return;
  const rename = (cell: string) => {
    const row = /^prop\./i.test(cell) ? cutRow(cell.slice(5), '')[0] : undefined;
    const [, name] = [...names].find(([old]) => row !== undefined && sameName(old, row)) ?? [];
    return name && `Prop.${name}${cell.slice(5 + row!.length)}`;
  };
  followCells(doc, page, { t: 'shape', s: shape }, rename, () => false);
}

/** Where a shape of another size stands, so that what it showed before stays in its place when more was added beside it. */
function standing(
  own: Shape,
  was: Page['shapes'],
  next: Shape,
  is: Page['shapes'],
  heir: Shape | undefined,
): Pick<Shape, (typeof PLACE)[number]> {
  const { w, h } = next;
  const kept = heir ?? Object.values(is).find(({ id, parent }) => parent === own.id && was[id]?.parent === own.id);
  const old = heir ? { ...own, x: own.w / 2, y: own.h / 2 } : was[kept?.id ?? ''];
  if (!kept || !old || !isSame(kept.w, old.w) || !isSame(kept.h, old.h)) return { x: own.x, y: own.y, w, h };
  const [from, to] = [apply(localMatrix(own), old), apply(localMatrix(next), kept)];
  return { x: own.x + from.x - to.x, y: own.y + from.y - to.y, w, h };
}

/**
 * Makes a placed shape follow its master, which was changed: it gets all that the master gives now, but what was changed
 * on the shape itself, or on one of its members, stays. So do all values of its data: that one is the same as the master's
 * doesn't say that nobody has entered it. Members keep the ids that connectors, formulas and diagrams know, and a shape as
 * large as the old master becomes as large as the new one. A diagram that was changed itself, such as a
 * chart with more tasks, has parts of its own and keeps them.
 */
export function rebuildGroupInstance(doc: Doc, page: Page, { id }: Shape, master: Master, old?: Master): void {
  rebuildInstances(doc, page, [id], master, old);
}

/** The same for several shapes of one page, for which formulas are worked out together. */
export function rebuildInstances(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  master: Master,
  old: Master | undefined = plain(doc).masters[master.id],
): void {
  // A draft takes long to copy, and no shape changes what another one is made of.
  const before = plain(page);
  const made = ids.flatMap(id => (page.shapes[id] ? rebuild(doc, page, before, page.shapes[id], master, old) : []));
  applyFormulas(
    doc,
    page,
    made.filter(id => page.shapes[id]),
  );
}

/** Gives the ids of the shape and all that its master makes in it. */
function rebuild(doc: Doc, page: Page, before: Page, shape: Shape, master: Master, old: Master | undefined): string[] {
  const own = { ...plain(shape) };
  const { id, x, y } = own;
  const isDiagram = old !== undefined && !isEqual(own.sol, plain(old).sol);
  if (isDiagram && descendants(before, id).some(member => before.shapes[member]?.sol)) return [];

  const oldParts = old ? partsOf(old) : [];
  const members = membersByPart(before, own, oldParts);
  /** The shapes that a master makes, under the ids of the members that there are. */
  const made = (
    from: Master,
    parts: readonly string[],
    w: number,
    h: number,
    idOf: (part: string) => string,
  ): Page['shapes'] => {
    const scratch = emptyPage();
    const top = newInstance(doc, scratch, from, id, { x, y }, w, h, parts.map(idOf));
    scratch.shapes[id] = top;
    return scratch.shapes;
  };
  const inside = descendants(before, id).flatMap(member => before.shapes[member] ?? []);
  const sizes = new Map([own, ...inside].map(({ id, w, h }) => [id, { w, h }]));
  const points = pointsWith(doc, before, old, [own, ...inside]);
  let gone = 0;
  const was = old ? made(old, oldParts, own.w, own.h, part => members.get(part) ?? `gone${++gone}`) : {};
  const isLine = own.kind === 'line';
  /** The master was changed, and the shape doesn't get another one. */
  const isSameKind = old !== undefined && isSameMaster(old.id, master.id);
  const placed = old && sizeOnPage(old, before);
  const size = (side: 'w' | 'h') => {
    const byText = side === 'h' && own.beh?.textAutoHeight;
    const isChosen = isSameKind && !isSame(own[side], placed![side]);
    return isLine || byText || isChosen || !old?.[side] ? own[side] : (own[side] * master[side]) / old[side];
  };
  const parts = partsSince(old, master);
  const is = made(master, parts, size('w'), size('h'), part => members.get(part) ?? nextShapeId(doc));

  const follow = (target: Shape, from: Shape | undefined, to: Shape, left: ReadonlySet<string>) =>
    followMaster(doc, page, target, { old, from, to, left, isSameKind });
  // What the shape was, if that is a member now.
  const wasPart = oldParts.some(part => isSameMaster(part, master.id));
  const heir = wasPart ? undefined : Object.values(is).find(({ part }) => part && isSameMaster(part, master.id));
  if (heir && !isLine) handOn(doc, page, { before, own, was: was[id], old }, shape, heir, is[id]!);
  follow(shape, was[id], is[id]!, isLine ? LINE : PLACED);
  if (!isLine) Object.assign(shape, standing(own, was, { ...own, w: size('w'), h: size('h') }, is, heir));

  // A member that the user has deleted stays away.
  const isDeleted = new Set(oldParts.filter(part => !members.has(part)));
  const order = descendants({ shapes: is } as Page, id);
  const away = new Set(order.filter((_, i) => isDeleted.has(parts[i]!)));
  /** What a group holds then, with what the user has put into it. */
  const held = (group: string, had: readonly string[] = []) => [
    ...(is[group]!.children ?? []).filter(child => !away.has(child)),
    ...had.filter(child => !is[child] && !was[child]),
  ];
  for (const member of order) {
    if (away.has(member)) continue;
    const there = page.shapes[member];
    const up = is[member]!.parent!;
    const next = within(is[member]!, is[up], page.shapes[up]);
    const children = is[member]!.children && held(member, there && plain(there).children);
    if (there) {
      const isLine = there.kind === 'line';
      follow(there, was[member], is[member]!, isLine ? NAMED : MEMBER);
      const old = was[member] && within(was[member], was[up], sizes.get(up));
      if (!isLine) Object.assign(there, movedAlong(plain(there), old, next));
    } else page.shapes[member] = deepCopy(next);
    const { parent, part } = is[member]!;
    Object.assign(page.shapes[member]!, { parent }, part && { part }, children && { children });
  }
  const children = held(id, own.children);
  if (children.length > 0) shape.children = children;
  else delete shape.children;
  const lost = new Set([...members.values()].filter(member => !is[member] && was[member]));
  const now = points.size > 0 ? withMasters(doc) : doc;
  for (const [point, given] of points) {
    const target = point === id && heir && !isLine ? heir.id : point;
    if (page.shapes[target] && !lost.has(target)) followPoints(now, page, target, given);
  }
  // Lines and comments that were at a part stay at the shape, at points that it gets for them.
  if (lost.size > 0) passOn(doc, page, before, lost, [id]);
  for (const member of lost) delete page.shapes[member];
  if (lost.size > 0) endReferences(page, plain(page), lost);
  for (const renamed of [id, ...order]) {
    const there = page.shapes[renamed];
    if (!there) continue;
    followFields(doc, page, there, newNames(was[renamed]?.data ?? [], is[renamed]!.data ?? []));
    applyChange(there, { data: withoutOldNames(plain(there)).data });
  }
  return [id, ...order];
}
