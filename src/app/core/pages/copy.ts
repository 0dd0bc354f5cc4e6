import { nextShapeId } from '../model/create.ts';
import { parentMatrix } from '../model/frame.ts';
import { masterOf } from '../style/geometry.ts';
import type { ConnEnd, Doc, Page, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { redirectFormulas } from './copied-formulas.ts';
import { mapLinePoints, shift } from './line-points.ts';
import { reframe } from './reframe.ts';
import { frameStance, stanceOutOf } from './stance.ts';

/**
 * Copies shapes onto a draft page; gives the ids of the new top-level copies. What a copy refers to becomes the copy of
 * it; a reference to a shape that was not copied ends.
 */
export function copyShapes(doc: Doc, source: Page, target: Page, ids: readonly string[], dx = 0, dy = 0): string[] {
  const newIds = new Map<string, string>();
  const give = (id: string) => {
    const shape = source.shapes[id];
    if (!shape || newIds.has(id)) return;
    newIds.set(id, nextShapeId(doc));
    shape.children?.forEach(give);
  };
  ids.forEach(give);

  const tops: string[] = [];
  for (const [oldId, id] of newIds) {
    const old = source.shapes[oldId]!;
    const copy = deepCopy(old);
    copy.id = id;
    renameReferences(copy, newIds, source.id === target.id);
    redirectFormulas(copy, source, newIds, source.id === target.id);
    if (copy.parent === undefined) {
      if (old.parent !== undefined) liftOntoPage(copy, source, old);
      copy.x += dx;
      copy.y += dy;
      if (copy.kind === 'line') mapLinePoints(copy, shift(dx, dy));
      tops.push(id);
    }
    if (copy.master && !doc.masters[copy.master]) {
      const master = masterOf(doc, copy);
      if (master) doc.masters[copy.master] = deepCopy(master);
    }
    target.shapes[id] = copy;
  }
  if (tops.length > 0) target.root.push(...tops);
  return tops;
}

function renameReferences(copy: Shape, newIds: ReadonlyMap<string, string>, isSamePage: boolean): void {
  const renameAll = (ids: readonly string[]) => ids.map(id => newIds.get(id)).filter(id => id !== undefined);
  const parent = copy.parent && newIds.get(copy.parent);
  if (parent) copy.parent = parent;
  else delete copy.parent;
  if (copy.children) copy.children = renameAll(copy.children);
  if (copy.cont) copy.cont.members = renameAll(copy.cont.members);
  const container = copy.memberOf && newIds.get(copy.memberOf);
  if (container) copy.memberOf = container;
  else delete copy.memberOf;

  renameEnds(copy.conn, newIds);
  renameEnds(copy.oneD, newIds);
  if (copy.glue2d) {
    const shape = newIds.get(copy.glue2d.shape);
    if (shape) copy.glue2d.shape = shape;
    else delete copy.glue2d;
  }
  delete copy.gg;
  delete copy.comments;
  if (copy.callout?.target) {
    const shape = newIds.get(copy.callout.target);
    if (shape) copy.callout.target = shape;
    else if (!isSamePage) delete copy.callout.target;
  }
  for (const control of copy.controls ?? []) {
    if (!control.glue) continue;
    const shape = newIds.get(control.glue.shape);
    if (shape) control.glue.shape = shape;
    else if (!isSamePage) delete control.glue;
  }
}

function renameEnds(ends: { begin?: ConnEnd; end?: ConnEnd } | undefined, newIds: ReadonlyMap<string, string>): void {
  for (const end of ['begin', 'end'] as const) {
    const glue = ends?.[end];
    if (!ends || !glue) continue;
    const shape = newIds.get(glue.shape);
    if (shape) glue.shape = shape;
    else delete ends[end];
  }
}

/** A member copied without its group looks on the page as it looked within the group. */
export function liftOntoPage(copy: Shape, source: Page, member: Shape): void {
  reframe(copy, parentMatrix(source, member), stanceOutOf(frameStance(source, member), member));
}
