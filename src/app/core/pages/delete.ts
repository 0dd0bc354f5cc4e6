import { isEqual } from '../equal.ts';
import { forgetBends } from '../model/bends.ts';
import { hasText } from '../model/rich-text.ts';
import { descendants } from '../model/tree.ts';
import { dependentRules, heirRules } from '../registries/rules.ts';
import { connectorsOf, isRelation } from '../routing/glued-lines.ts';
import { masterOf } from '../style/master.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { isOnLockedLayer } from './touch.ts';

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
  if (connectors) releaseConnectors(page, shapes, doomed, heal);
  addEmptiedGroups(doc, shapes, doomed);

  for (const { id, children, memberOf, cont } of shapes) {
    if (doomed.has(id)) {
      delete page.shapes[id];
      continue;
    }
    if (children?.some(child => doomed.has(child))) {
      page.shapes[id]!.children = children.filter(child => !doomed.has(child));
    }
    if (memberOf && doomed.has(memberOf)) delete page.shapes[id]!.memberOf;
    if (cont?.members.some(member => doomed.has(member))) {
      page.shapes[id]!.cont!.members = cont.members.filter(member => !doomed.has(member));
    }
  }
  if (now.root.some(id => doomed.has(id))) page.root = now.root.filter(id => !doomed.has(id));
  const isOrphan = (comment: Page['comments'][number]) => comment.shape !== undefined && doomed.has(comment.shape);
  if (now.comments.some(isOrphan)) page.comments = now.comments.filter(comment => !isOrphan(comment));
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

/**
 * A shape between one connector that comes in and one that goes out leaves a single connector behind, whatever messages and
 * other relations it has; any other connector glued to a deleted shape joins the deleted ones.
 */
function releaseConnectors(page: Page, shapes: readonly Shape[], doomed: Set<string>, heal: boolean): void {
  const gluedTo = new Map<string, Set<string>>();
  for (const id of doomed) gluedTo.set(id, new Set());
  for (const { id, kind, conn } of shapes) {
    if (kind !== 'line' || !conn?.dynamic) continue;
    for (const glue of [conn.begin, conn.end]) if (glue) gluedTo.get(glue.shape)?.add(id);
  }
  for (const [id, lines] of gluedTo) {
    if (lines.size === 0 || page.shapes[id]?.kind === 'line') continue;
    const glued = [...lines].map(line => page.shapes[line]!).filter(line => !isRelation(line));
    const incoming = glued.filter(({ conn }) => conn!.end?.shape === id && conn!.begin?.shape !== id);
    const outgoing = glued.filter(({ conn }) => conn!.begin?.shape === id && conn!.end?.shape !== id);
    const into = incoming[0];
    const out = outgoing[0];
    if (
      !heal ||
      !into ||
      !out ||
      incoming.length > 1 ||
      outgoing.length > 1 ||
      doomed.has(into.id) ||
      doomed.has(out.id) ||
      isPointless(page, shapes, doomed, into, out.conn!.end?.shape)
    ) {
      for (const line of lines) doomed.add(line);
      continue;
    }
    const far = out.conn!.end;
    if (far) {
      into.conn!.end = deepCopy(far);
      gluedTo.get(far.shape)?.add(into.id);
    } else {
      delete into.conn!.end;
      if (out.end) into.end = deepCopy(out.end);
    }
    forgetBends(into);
    for (const line of lines) if (line !== into.id) doomed.add(line);
  }
}

/**
 * Whether one shouldn't lead on to a shape: it would lead back to where it comes from, or say what another connector says
 * already, in the same words or without any.
 */
function isPointless(
  page: Page,
  shapes: readonly Shape[],
  doomed: ReadonlySet<string>,
  line: Shape,
  to: string | undefined,
): boolean {
  const from = line.conn!.begin?.shape;
  if (from === undefined || to === undefined) return false;
  if (from === to) return true;
  const saysAsMuch = (other: Shape) => (hasText(line) ? isEqual(other.text, line.text) : !hasText(other));
  return shapes.some(({ id, kind }) => {
    if (kind !== 'line' || id === line.id || doomed.has(id)) return false;
    const other = page.shapes[id]!;
    const { begin, end } = other.conn ?? {};
    return begin?.shape === from && end?.shape === to && saysAsMuch(other) && !isRelation(other);
  });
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
