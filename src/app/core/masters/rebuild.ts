import { isEqual } from '../equal.ts';
import { emptyPage } from '../model/empty-page.ts';
import { nextShapeId } from '../model/shape-id.ts';
import { descendants } from '../model/tree.ts';
import { endReferences } from '../registries/references.ts';
import type { Doc, Master, Page, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { merged } from './merged.ts';
import { partsOf } from './parts.ts';
import { newInstance } from './place.ts';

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
const LINE: ReadonlySet<string> = new Set([...PLACED, 'kind', 'begin', 'end', 'route', 'conn', 'arc']);

/** The members of a placed shape by the parts of the master that they were made from. */
function membersByPart(page: Page, shape: Shape, parts: readonly string[]): Map<string, string> {
  const below = descendants(page, shape.id);
  const known = new Map(below.map(id => [page.shapes[id]?.part ?? '', id]));
  if (parts.some(part => known.has(part)) || below.length !== parts.length) return known;
  // Members of older drawings don't say it, but stand in the same order.
  return new Map(below.map((id, i) => [parts[i]!, id]));
}

/**
 * Makes a placed shape follow its master, which was changed: it gets all that the master gives now, but what was changed
 * on the shape itself, or on one of its members, stays. Members keep the ids that connectors, formulas and diagrams know,
 * and a shape as large as the old master becomes as large as the new one. A diagram that was changed itself, such as a
 * chart with more tasks, has parts of its own and keeps them.
 */
export function rebuildGroupInstance(
  doc: Doc,
  page: Page,
  shape: Shape,
  master: Master,
  old: Master | undefined = plain(doc).masters[master.id],
): void {
  const before = plain(page);
  const own = { ...plain(shape) };
  const { id, x, y } = own;
  const isDiagram = old !== undefined && !isEqual(own.sol, plain(old).sol);
  if (isDiagram && descendants(before, id).some(member => before.shapes[member]?.sol)) return;

  const oldParts = old ? partsOf(old) : [];
  const members = membersByPart(before, own, oldParts);
  /** The shapes that a master makes, under the ids of the members that there are. */
  const made = (from: Master, w: number, h: number, idOf: (part: string) => string): Page['shapes'] => {
    const scratch = emptyPage();
    const top = newInstance(doc, scratch, from, id, { x, y }, w, h, partsOf(from).map(idOf));
    scratch.shapes[id] = top;
    return scratch.shapes;
  };
  let gone = 0;
  const was = old ? made(old, own.w, own.h, part => members.get(part) ?? `gone${++gone}`) : {};
  const isLine = own.kind === 'line';
  const size = (side: 'w' | 'h') => (isLine || !old?.[side] ? own[side] : (own[side] * master[side]) / old[side]);
  const is = made(master, size('w'), size('h'), part => members.get(part) ?? nextShapeId(doc));

  const follow = (target: Shape, from: Shape | undefined, to: Shape, left: ReadonlySet<string>) => {
    const mine = plain(target);
    for (const key of new Set([...Object.keys(mine), ...Object.keys(to)]) as Set<keyof Shape>) {
      if (left.has(key)) continue;
      const value = merged(mine[key], from?.[key], to[key]);
      if (value === undefined) delete target[key];
      else if (!isEqual(value, mine[key])) Object.assign(target, { [key]: deepCopy(value) });
    }
  };
  follow(shape, was[id], is[id]!, isLine ? LINE : PLACED);
  if (!isLine) Object.assign(shape, { w: size('w'), h: size('h') });

  // A member that the user has deleted stays away.
  const isDeleted = new Set(oldParts.filter(part => !members.has(part)));
  const parts = partsOf(master);
  const order = descendants({ shapes: is } as Page, id);
  const away = new Set(order.filter((_, i) => isDeleted.has(parts[i]!)));
  for (const member of order) {
    if (away.has(member)) continue;
    const there = page.shapes[member];
    const children = is[member]!.children?.filter(child => !away.has(child));
    if (there) follow(there, was[member], is[member]!, new Set(['id', 'name', 'children', 'parent']));
    else page.shapes[member] = deepCopy(is[member]!);
    Object.assign(page.shapes[member]!, { parent: is[member]!.parent }, children && { children });
  }
  const added = (own.children ?? []).filter(child => !is[child] && !was[child]);
  const children = [...(is[id]!.children ?? []).filter(child => !away.has(child)), ...added];
  if (children.length > 0) shape.children = children;
  else delete shape.children;
  const lost = new Set([...members.values()].filter(member => !is[member] && was[member]));
  for (const member of lost) delete page.shapes[member];
  if (lost.size > 0) endReferences(page, plain(page), lost);
}
