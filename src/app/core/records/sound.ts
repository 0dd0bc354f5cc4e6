import { newId } from '../../lib/ids.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { docRecord } from './doc.ts';

/**
 * Makes a document whole that was taken in from outside: nothing of a wrong kind, no cycles, no ids in its trees that
 * name no shape, and each page with an id of its own. Gives the document itself when nothing is wrong with it. The places
 * of what had to be left out are added to `lost`.
 */
export function soundDoc(given: Doc, lost: string[] = []): Doc {
  const doc = docRecord(given, lost) ?? given;
  return update(doc, draft => {
    const ids = new Set<string>();
    doc.pages.forEach((page, i) => {
      // What is done to one page would be done to the other.
      const target = draft.pages[i]!;
      if (ids.has(page.id)) target.id = newId('pg');
      ids.add(page.id);
      const shapeOf = (id: string) => target.shapes[id]!;
      const { root, children, parents } = treeOf(page);
      if (root) target.root = root;
      for (const [id, ids] of children) shapeOf(id).children = ids;
      for (const [id, parent] of parents) {
        if (parent) shapeOf(id).parent = parent;
        else delete shapeOf(id).parent;
      }
      for (const [id, members] of soundMembers(page)) shapeOf(id).cont!.members = members;
      for (const id of closingLinks(page, shape => shape.memberOf)) delete shapeOf(id).memberOf;
    });
  });
}

interface TreeRepairs {
  root?: string[];
  children: Map<string, string[]>;
  parents: Map<string, string | undefined>;
}

/** What has to change so that every shape stands at most once in the tree and knows the group that lists it. */
function treeOf(page: Page): TreeRepairs {
  const repairs: TreeRepairs = { children: new Map(), parents: new Map() };
  const owners = new Map<string, string | undefined>();
  const settle = (ids: readonly string[], owner?: string): string[] => {
    const kept = ids.filter(id => {
      if (!Object.hasOwn(page.shapes, id) || owners.has(id)) return false;
      owners.set(id, owner);
      return true;
    });
    for (const id of kept) {
      const { children } = page.shapes[id]!;
      if (!children) continue;
      const below = settle(children, id);
      if (below.length !== children.length) repairs.children.set(id, below);
    }
    return kept;
  };

  // A page that has lost its order shows all the same what is on it.
  const isLost = page.root.length === 0;
  const tops = isLost
    ? Object.keys(page.shapes).filter(id => !Object.hasOwn(page.shapes, page.shapes[id]!.parent ?? ''))
    : page.root;
  const root = settle(tops);
  if (root.length !== page.root.length) repairs.root = root;
  for (const [id, owner] of owners) if (page.shapes[id]!.parent !== owner) repairs.parents.set(id, owner);

  // Shapes outside the tree are drawn nowhere, but may still be asked where they lie.
  const outside = Object.keys(page.shapes).filter(id => !owners.has(id));
  if (outside.length) {
    const listed = new Set(outside.flatMap(id => page.shapes[id]!.children ?? []));
    settle(outside.filter(id => !listed.has(id)));
    for (const id of outside) if (!owners.has(id)) settle([id]);
    for (const id of closingLinks(page, ({ id, parent }) => (repairs.parents.has(id) ? undefined : parent))) {
      repairs.parents.set(id, undefined);
    }
  }
  return repairs;
}

/** Ids of the shapes whose link leads back to themselves, one for each cycle. */
function closingLinks(page: Page, link: (shape: Shape) => string | undefined): string[] {
  const closing: string[] = [];
  const done = new Set<string>();
  for (const start of Object.keys(page.shapes)) {
    if (!link(page.shapes[start]!)) continue;
    const path = new Set<string>();
    let last = start;
    let id: string | undefined = start;
    while (id && !done.has(id) && Object.hasOwn(page.shapes, id)) {
      if (path.has(id)) {
        closing.push(last);
        break;
      }
      path.add(id);
      last = id;
      id = link(page.shapes[id]!);
    }
    for (const passed of path) done.add(passed);
  }
  return closing;
}

/** The containers whose lists of members have to change. */
function soundMembers(page: Page): Map<string, string[]> {
  const repairs = new Map<string, string[]>();
  const open = new Set<string>();
  const done = new Set<string>();
  const visit = (id: string) => {
    const members = page.shapes[id]!.cont?.members;
    if (!members || done.has(id)) return;
    done.add(id);
    open.add(id);
    const kept = [...new Set(members)].filter(member => {
      if (!Object.hasOwn(page.shapes, member) || open.has(member)) return false;
      visit(member);
      return true;
    });
    open.delete(id);
    if (kept.length !== members.length) repairs.set(id, kept);
  };
  for (const id of Object.keys(page.shapes)) visit(id);
  return repairs;
}
