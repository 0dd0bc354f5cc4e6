import { connectorsOf } from '../model/glued-lines.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { descendants } from '../model/tree.ts';
import { dependentRules, heirRules } from '../registries/rules.ts';
import { masterOf } from '../style/master.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { releaseConnectors } from './release-lines.ts';

interface DeleteOptions {
  connectors?: boolean;
  heal?: boolean;
  ofItself?: boolean;
  /** For groups whose figures come from masters. */
  doc?: Doc;
}

/**
 * Deletes shapes of a draft page and heals or removes the connectors glued to them. What is protected from the user stays,
 * unless the drawing deletes a part `ofItself`.
 */
export function deleteShapes(
  page: Page,
  ids: readonly string[],
  { connectors = true, heal = true, ofItself = false, doc }: DeleteOptions = {},
): void {
  const now = plain(page);
  const doomed = new Set<string>();
  const doom = (id: string) => {
    const shape = now.shapes[id];
    if (!shape || doomed.has(id) || (!ofItself && (shape.prot?.delete || isOnLockedLayer(now, shape)))) return;
    for (const one of [id, ...descendants(now, id)]) doomed.add(one);
    for (const rule of dependentRules) for (const dependent of rule(now, shape)) doom(dependent);
  };
  for (const id of ids) doom(id);
  if (doomed.size === 0) return;
  passOn(page, now, doomed);
  const shapes = Object.values(plain(page).shapes);
  if (connectors) releaseConnectors(page, plain(page), doomed, heal);
  addEmptiedGroups(doc, shapes, doomed);

  for (const { id, children, memberOf, cont } of shapes) {
    if (doomed.has(id)) {
      delete page.shapes[id];
      continue;
    }
    if (children?.some(child => doomed.has(child))) {
      page.shapes[id]!.children = children.filter(child => !doomed.has(child));
    }
    const holder = memberOf && holderLeft(now, memberOf, doomed);
    if (holder !== memberOf) {
      if (holder) page.shapes[id]!.memberOf = holder;
      else delete page.shapes[id]!.memberOf;
    }
    if (cont?.members.some(member => doomed.has(member))) {
      const left = holdsAll(now.shapes[id]!)
        ? cont.members.flatMap(member => membersLeft(now, member, doomed))
        : cont.members.filter(member => !doomed.has(member));
      page.shapes[id]!.cont!.members = left;
    }
  }
  if (now.root.some(id => doomed.has(id))) page.root = now.root.filter(id => !doomed.has(id));
  const isOrphan = (comment: Page['comments'][number]) => comment.shape !== undefined && doomed.has(comment.shape);
  if (now.comments.some(isOrphan)) page.comments = now.comments.filter(comment => !isOrphan(comment));
}

/** Charts and lists hold their parts, and nothing that was in one of these. */
const holdsAll = ({ cont }: Shape) => cont?.kind === 'container' || cont?.kind === 'swimlane';

/** The next container outwards that stays, for what was in one that is deleted. */
function holderLeft(page: Page, container: string, doomed: ReadonlySet<string>): string | undefined {
  if (!doomed.has(container)) return container;
  const outer = page.shapes[page.shapes[container]?.memberOf ?? ''];
  return outer && holdsAll(outer) ? holderLeft(page, outer.id, doomed) : undefined;
}

/** A member of a container; when it is a deleted container itself, what that held. */
function membersLeft(page: Page, member: string, doomed: ReadonlySet<string>): string[] {
  if (!doomed.has(member)) return [member];
  return (page.shapes[member]?.cont?.members ?? []).flatMap(inner => membersLeft(page, inner, doomed));
}

/** Glues the lines at deleted shapes to what takes their place. */
function passOn(page: Page, now: Page, doomed: ReadonlySet<string>): void {
  const heirs = [...doomed].filter(id => heirRules.some(rule => rule(now, now.shapes[id]!, now.shapes[id]!)));
  if (heirs.length === 0) return;
  for (const line of connectorsOf(now, new Set(heirs))) {
    for (const end of ['begin', 'end'] as const) {
      const { conn, [end]: at } = now.shapes[line]!;
      const shape = now.shapes[conn![end]?.shape ?? ''];
      if (!at || !shape || !doomed.has(shape.id)) continue;
      const heir = heirRules.map(rule => rule(now, shape, at)).find(glue => glue && !doomed.has(glue.shape));
      if (heir) page.shapes[line]!.conn![end] = heir;
    }
  }
}

/** Whether a group draws nothing itself, so that without members it would stay behind unseen. */
export const isBareGroup = (doc: Doc | undefined, { kind, geom, image, ...shape }: Shape): boolean =>
  kind === 'group' && !geom && !image && ((doc && masterOf(doc, { kind, ...shape })?.geom.t) ?? 'none') === 'none';

function addEmptiedGroups(doc: Doc | undefined, shapes: readonly Shape[], doomed: Set<string>): void {
  const groups = shapes.filter(shape => isBareGroup(doc, shape));
  for (let size = -1; size !== doomed.size; ) {
    size = doomed.size;
    for (const { id, children } of groups) if (!children?.some(child => !doomed.has(child))) doomed.add(id);
  }
}
