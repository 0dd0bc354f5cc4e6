import { noteCopiedLine } from '../model/copied.ts';
import { parentMatrix } from '../model/frame.ts';
import { keepMaster } from '../model/keep-master.ts';
import { mapLinePoints, shift } from '../model/line-points.ts';
import { nextShapeId } from '../model/shape-id.ts';
import { uniqueShapeName } from '../model/shape-name.ts';
import { shapeByName, shapeByNumber } from '../model/sheet.ts';
import { renameShapes } from '../registries/references.ts';
import { masterOf } from '../style/geometry.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { deepCopy, isDraft, original, plain } from '../update.ts';
import { calledNames } from './called-names.ts';
import { withContents, withHidden } from './contents.ts';
import { redirectFormulas } from './copied-formulas.ts';
import { noteCopiedContainer } from './fit-container.ts';
import { reframe } from './reframe.ts';
import { frameStance, stanceOutOf } from './stance.ts';

/**
 * Copies shapes onto a draft page, and what their containers hold; gives the ids of the new top-level copies. What a copy
 * refers to becomes the copy of it; a reference to a shape that was not copied ends. `newIds` learns the ids of all copies.
 */
export function copyShapes(
  doc: Doc,
  source: Page,
  target: Page,
  ids: readonly string[],
  dx = 0,
  dy = 0,
  newIds?: Map<string, string>,
): string[] {
  const tops = copyRecords(doc, source, target, withContents(source, ids), newIds);
  for (const id of tops) {
    const copy = target.shapes[id]!;
    copy.x += dx;
    copy.y += dy;
    if (copy.kind === 'line') mapLinePoints(copy, shift(dx, dy));
  }
  if (tops.length > 0) target.root.push(...tops);
  return tops;
}

/**
 * The same with what is hidden on their behalf, but gives only the copies of the given shapes, for the user to go on with; the
 * others come after these.
 */
export const copyChosen = (
  doc: Doc,
  source: Page,
  target: Page,
  ids: readonly string[],
  dx: number,
  dy: number,
  newIds?: Map<string, string>,
): string[] => copyShapes(doc, source, target, withHidden(source, ids, target), dx, dy, newIds).slice(0, ids.length);

/** As `copyShapes` without giving the copies a place in the page's order. `newIds` may name the ids that some of them get. */
export function copyRecords(
  doc: Doc,
  source: Page,
  target: Page,
  ids: readonly string[],
  newIds: Map<string, string> = new Map(),
): string[] {
  const copied: string[] = [];
  const seen = new Set<string>();
  const give = (id: string) => {
    const shape = source.shapes[id];
    if (!shape || seen.has(id)) return;
    seen.add(id);
    copied.push(id);
    if (!newIds.has(id)) newIds.set(id, nextShapeId(doc));
    shape.children?.forEach(give);
  };
  ids.forEach(give);

  // A copy beside its original may go on naming what was not copied with it.
  const here = source.id && source.id === target.id ? original(target) : undefined;
  const from = plain(source);
  const pages = plain(doc.pages);
  const home = pages.some(({ id }) => id === target.id) ? pages.find(({ id }) => id === source.id) : undefined;
  // Within a drawing a number names one shape, on whatever page it is.
  const isHere = (sheet: string) =>
    (here && shapeByName(here, sheet)) !== undefined || (home && shapeByNumber(original(target), sheet)) !== undefined;
  const called = isDraft(target) ? calledNames(original(target)) : undefined;
  const tops: string[] = [];
  for (const oldId of copied) {
    const old = source.shapes[oldId]!;
    const copy = deepCopy(old);
    copy.id = newIds.get(oldId)!;
    renameReferences(copy, newIds, here);
    redirectFormulas(copy, source, newIds, isHere, home);
    // Formulas go on reading the shape that they call so.
    if (called?.has(copy.name.toLowerCase())) copy.name = uniqueShapeName(target, copy.name, copy.id);
    if (copy.parent === undefined) {
      if (old.parent !== undefined) liftOntoPage(copy, source, old);
      tops.push(copy.id);
    }
    // In another drawing there may be no such table and no such data graphic.
    if (copy.dlink && !doc.recordsets.some(({ id }) => id === copy.dlink!.rs)) delete copy.dlink;
    if (copy.dg && !Object.hasOwn(doc.dataGraphics, copy.dg)) delete copy.dg;
    const master = copy.master && !Object.hasOwn(doc.masters, copy.master) && masterOf(doc, copy);
    if (master) keepMaster(doc, master);
    target.shapes[copy.id] = copy;
    if (copy.kind === 'line') noteCopiedLine(copy, from, from.shapes[oldId]!);
    if (copy.cont) noteCopiedContainer(copy, from, from.shapes[oldId]!);
  }
  return tops;
}

function renameReferences(copy: Shape, newIds: ReadonlyMap<string, string>, here: Page | undefined): void {
  const parent = copy.parent && newIds.get(copy.parent);
  if (parent) copy.parent = parent;
  else delete copy.parent;
  if (copy.children) copy.children = copy.children.flatMap(id => newIds.get(id) ?? []);
  renameShapes(copy, (id, { stays }) => newIds.get(id) ?? (stays && here?.shapes[id] ? id : undefined));
  delete copy.gg;
  delete copy.comments;
}

/** A member copied without its group looks on the page as it looked within the group. */
export function liftOntoPage(copy: Shape, source: Page, member: Shape): void {
  reframe(copy, parentMatrix(source, member), stanceOutOf(frameStance(source, member), member));
}
