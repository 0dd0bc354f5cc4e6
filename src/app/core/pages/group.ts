import { invertMatrix } from '../geometry/matrix.ts';
import { pointInRect, pointsBounds } from '../geometry/rect.ts';
import { cornerPoints, localMatrix, worldMatrix } from '../model/frame.ts';
import { hasText } from '../model/rich-text.ts';
import { nextShapeId } from '../model/shape-id.ts';
import { endReferences } from '../registries/references.ts';
import { layered } from '../style/layered.ts';
import { masterOf, styleAtWidth } from '../style/master.ts';
import type { DataField, Doc, Page, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { containersUnder, setContainer } from './containers.ts';
import { fitFrame, memberCorners, moveInFrame } from './group-frame.ts';
import { liesInOneOf } from './move.ts';
import { reframe } from './reframe.ts';
import { type Stance, stanceInto, stanceOutOf } from './stance.ts';

/** Puts top-level shapes of a draft page into a new group; gives its id, or null for fewer than two shapes. */
export function groupShapes(doc: Doc, page: Page, ids: readonly string[]): string | null {
  const wanted = new Set(ids.filter(id => page.shapes[id] && page.shapes[id].parent === undefined));
  const members = page.root.filter(id => wanted.has(id));
  if (members.length < 2) return null;
  const box = pointsBounds(members.flatMap(id => cornerPoints(page, page.shapes[id]!)));
  const id = nextShapeId(doc);
  for (const member of members) {
    const shape = page.shapes[member]!;
    moveInFrame(shape, -box.x, -box.y);
    shape.parent = id;
  }
  const front = page.root.lastIndexOf(members.at(-1)!);
  const root = page.root.filter(other => !wanted.has(other));
  root.splice(front - members.length + 1, 0, id);
  page.root = root;
  page.shapes[id] = {
    id,
    kind: 'group',
    name: `Group.${id.slice(1)}`,
    x: box.x + box.w / 2,
    y: box.y + box.h / 2,
    w: Math.max(box.w, 0.01),
    h: Math.max(box.h, 0.01),
    children: members,
  };
  takeIntoContainer(page, id, members);
  return id;
}

/** A new group takes the place of its members in the container that held them. */
function takeIntoContainer(page: Page, group: string, members: readonly string[]): void {
  const outermost = members.filter(id => !isHeldWithin(page, id, group) && page.shapes[id]!.kind !== 'line');
  const homes = new Set(outermost.map(id => page.shapes[id]!.memberOf));
  for (const id of outermost) leaveContainer(page, id);
  const [home] = homes;
  if (homes.size !== 1 || home === undefined) return;
  setContainer(page, group, home);
  if (isHeldByOwnMember(page, group)) leaveContainer(page, group);
}

/** Whether the container of a shape lies in a group. */
function isHeldWithin(page: Page, id: string, group: string): boolean {
  const container = page.shapes[page.shapes[id]?.memberOf ?? ''];
  return container !== undefined && liesInOneOf(page, container, new Set([group]));
}

/** Whether a container that holds a group, directly or through others, has come to lie in it. */
function isHeldByOwnMember(page: Page, group: string): boolean {
  const within = new Set([group]);
  let up = page.shapes[page.shapes[group]!.memberOf ?? ''];
  for (; up; up = page.shapes[up.memberOf ?? '']) if (liesInOneOf(page, up, within)) return true;
  return false;
}

function leaveContainer(page: Page, id: string): void {
  if (page.shapes[id]!.memberOf !== undefined) setContainer(page, id, undefined);
}

/** Moves top-level shapes of a draft page into a group, where they look as before; false when there was none to move. */
export function addToGroup(page: Page, groupId: string, ids: readonly string[]): boolean {
  const group = page.shapes[groupId];
  if (group?.kind !== 'group') return false;
  const root = new Set(page.root);
  const joining = [...new Set(ids)].filter(
    id => id !== groupId && root.has(id) && page.shapes[id] && page.shapes[id].parent === undefined,
  );
  // A group can't become a member of itself through one of its members.
  const own = new Set<string>();
  for (let up: string | undefined = groupId; up; up = page.shapes[up]?.parent) own.add(up);
  const members = joining.filter(id => !own.has(id));
  if (members.length === 0) return false;

  const intoBox = invertMatrix(worldMatrix(page, group));
  const frames: Shape[] = [];
  for (let up: Shape | undefined = group; up; up = up.parent ? page.shapes[up.parent] : undefined) frames.unshift(up);
  for (const id of members) {
    const shape = page.shapes[id]!;
    const stance = frames.reduce<Stance>((stance, frame) => stanceInto(frame, stance), plain(shape));
    reframe(shape, intoBox, stance);
    shape.parent = groupId;
  }
  for (const id of members) if (!isHeldWithin(page, id, groupId)) leaveContainer(page, id);
  for (const id of own) if (isHeldByOwnMember(page, id)) leaveContainer(page, id);
  const moved = new Set(members);
  page.root = page.root.filter(id => !moved.has(id));
  group.children = [...(group.children ?? []), ...members];
  growToMembers(page, group);
  return true;
}

/**
 * Makes a group's box hold its members, none of which moves on the page. One that draws a figure itself keeps its box: the
 * figure would be stretched.
 */
export function growToMembers(page: Page, group: Shape): void {
  if (group.image || (group.geom && group.geom.t !== 'none')) return;
  const own = { x: 0, y: 0, w: group.w, h: group.h };
  const corners = memberCorners(page, group);
  if (corners.every(corner => pointInRect(own, corner, 1e-9))) return;
  fitFrame(page, group, [{ x: 0, y: 0 }, { x: group.w, y: group.h }, ...corners]);
}

/**
 * The text of a group as a text box in its place, with all that is known of the group. It is no copy of the master any more,
 * which drew the members too; it only looks like one.
 */
function textOnly(doc: Doc | undefined, group: Shape): Shape {
  const { id, name, x, y, w, h, locX, locY, angle, flipX, flipY, parent, styleRefs, layers, text, beh } = group;
  const { data, user, cells, fx, links, tip, alt, dlink, dg, comments } = group;
  const master = doc && masterOf(doc, group);
  const frame = { id, kind: 'shape' as const, name, x, y, w, h, locX, locY, angle, flipX, flipY, parent };
  const style = layered(master && styleAtWidth(master, w), group.style);
  const look = { ...style, fill: { type: 'none' as const }, line: { ...style?.line, pattern: 0 } };
  const [l, t, r, b] = Array.isArray(master?.textRect) ? master.textRect : [0, 0, 1, 1];
  const textBlock =
    group.textBlock ?? (Array.isArray(master?.textRect) ? { x: l, y: t, w: r - l, h: b - t } : undefined);
  const box: Shape = {
    ...frame,
    ...{ styleRefs, quick: group.quick ?? master?.quick, layers, text, textBlock },
    ...{ data, user, cells, fx, links, tip, alt, dlink, dg, comments },
    geom: { t: 'preset', p: 'rect' },
    style: look,
    beh: { isTextBox: true, ...(beh?.upright && { upright: true }) },
  };
  return deepCopy(box);
}

/** What a group draws itself, as a shape in its place; nothing when only its members are seen. */
export function figureOnly(doc: Doc | undefined, group: Shape): Shape | undefined {
  const geom = group.geom ?? (doc && masterOf(doc, group)?.geom) ?? { t: 'none' };
  const isSeen = geom.t !== 'none' || group.image !== undefined;
  if (!isSeen || group.beh?.groupData === 'hide') return undefined;
  const { children: _, beh = {}, ...own } = group;
  const { groupData, groupOnly, selectGroupFirst, acceptDrop, snapMembers, groupTextEdit, ...kept } = beh;
  return deepCopy({
    ...own,
    kind: group.image && !group.image.box ? 'image' : 'shape',
    geom,
    ...(Object.keys(kept).length > 0 && { beh: kept }),
  });
}

/** The shape data that nothing would hold any more if a group were dissolved, without what its master says anyway. */
export function dataOnlyOnGroup(doc: Doc, group: Shape): DataField[] {
  if (group.kind !== 'group' || hasText(group) || figureOnly(doc, group)) return [];
  const given = new Map(masterOf(doc, group)?.data?.map(({ key, value }) => [key, value]));
  return (group.data ?? []).filter(({ key, value, hidden }) => !hidden && value !== '' && value !== given.get(key));
}

/** Gives what was said about a shape of a draft page to another one. */
function passComments(page: Page, from: string, to: string | undefined): void {
  const said = plain(page).comments.flatMap(({ shape }, i) => (shape === from ? [i] : []));
  if (to === undefined || said.length === 0) return;
  for (const i of said) page.comments[i]!.shape = to;
  page.shapes[to]!.comments = (page.shapes[to]!.comments ?? 0) + said.length;
}

/** Shapes that were grouped out of several containers belong to those that they lie in again. */
function takePlaces(page: Page, ids: readonly string[]): void {
  const now = plain(page);
  for (const [id, home] of containersUnder(now, ids)) {
    if (home !== undefined && now.shapes[id]!.memberOf === undefined) setContainer(page, id, home);
  }
}

/**
 * Dissolves groups of a draft page; gives the ids of their former members, which take their places, and of the shapes that
 * hold what was drawn or written on the groups themselves. `doc` is for figures that come from masters.
 */
export function ungroupShapes(page: Page, ids: readonly string[], doc?: Doc): string[] {
  const freed: string[] = [];
  const gone = new Set<string>();
  /** What takes the place of each group, and the groups that these lie in. The lists are written once, at the end. */
  const instead = new Map<string, string[]>();
  const homes = new Set<string | undefined>();
  const inPlace = (id: string): string[] =>
    instead.get(id)?.flatMap(member => (member === id ? id : inPlace(member))) ?? [id];
  for (const id of new Set(ids)) {
    const group = page.shapes[id];
    if (group?.kind !== 'group') continue;
    const M = localMatrix(group);
    const members = plain(group.children ?? [])
      .flatMap(inPlace)
      .filter(member => page.shapes[member]);
    for (const member of members) {
      const shape = page.shapes[member]!;
      reframe(shape, M, stanceOutOf(group, shape));
      if (group.parent === undefined) delete shape.parent;
      else shape.parent = group.parent;
    }
    instead.set(id, members);
    homes.add(group.parent);
    const container = group.memberOf;
    if (container !== undefined) {
      setContainer(page, id, undefined);
      for (const member of members) {
        const { kind, memberOf } = page.shapes[member]!;
        if (kind !== 'line' && memberOf === undefined) setContainer(page, member, container);
      }
    }
    const figure = figureOnly(doc, plain(group));
    if (figure || hasText(group)) {
      const isBehind = figure && group.beh?.groupData !== 'front';
      page.shapes[id] = figure ?? textOnly(doc, plain(group));
      instead.set(id, isBehind ? [id, ...members] : [...members, id]);
      if (container !== undefined) setContainer(page, id, container);
      freed.push(...instead.get(id)!);
      continue;
    }
    passComments(page, id, members[0]);
    delete page.shapes[id];
    gone.add(id);
    freed.push(...members);
  }
  for (const home of homes) {
    const group = home === undefined ? undefined : page.shapes[home];
    if (group?.children) group.children = plain(group.children).flatMap(inPlace);
    else if (home === undefined) page.root = plain(page.root).flatMap(inPlace);
  }
  if (gone.size > 0) endReferences(page, plain(page), gone);
  const left = [...new Set(freed)].filter(id => !gone.has(id));
  takePlaces(page, left);
  return left;
}
