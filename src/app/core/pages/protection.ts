import { isEqual } from '../equal.ts';
import { withFields } from '../fields.ts';
import { editFew } from '../model/edit-few.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import type { Doc, Page, RichText, Shape } from '../types/index.ts';
import { FORMAT_PROTECTED, ON_LOCKED_LAYER, protectedParts, TEXT_PROTECTED } from './touch.ts';

export interface Allowed {
  doc: Doc;
  /** What the user is told when nothing else is left of the edit. */
  why?: string;
}

/**
 * What an edit by the user may change: protected parts of the drawing forbid it altogether; protected shapes, and those
 * on locked layers, stay as they were while the others change.
 */
export function allowedEdit(before: Doc, after: Doc): Allowed {
  const forbidden = forbiddenParts(before, after);
  if (forbidden) return { doc: before, why: protectedParts(forbidden) };
  let doc = after;
  let why: string | undefined;
  for (const old of before.pages) {
    const protectedIds = protectedOn(old);
    if (protectedIds.length === 0) continue;
    const at = doc.pages.findIndex(({ id }) => id === old.id);
    const page = doc.pages[at];
    if (!page || page.shapes === old.shapes) continue;
    const held: Shape[] = [];
    for (const id of protectedIds) {
      const was = old.shapes[id]!;
      const kept = page.shapes[id] === was ? undefined : keptShape(old, page, id);
      if (!kept) continue;
      if (!kept.shape) return { doc: before, why: kept.why };
      why ??= kept.why;
      held.push(isEqual(was, kept.shape) ? was : kept.shape);
    }
    if (held.length === 0) continue;
    doc = editFew(doc, draft => {
      for (const shape of held) putBack(draft.pages[at]!, old, shape);
    });
  }
  return { doc: why && showsNothing(before, doc) ? before : doc, why };
}

/** Whether an edit has left at most what protected shapes were to be made from: new masters and pictures. */
function showsNothing(before: Doc, after: Doc): boolean {
  const { masters, assets, nextId } = before;
  if (changesRecord(masters, after.masters) || changesRecord(assets, after.assets)) return false;
  return isEqual(before, { ...after, masters, assets, nextId });
}

// Protected parts of the drawing

/** The protected kind of things that an edit would change, if there is one. */
function forbiddenParts(before: Doc, after: Doc): string | undefined {
  const { protect } = before;
  if (!protect) return undefined;
  const pages = new Map(after.pages.map(page => [page.id, page]));
  const isChanged = (page: Page, fields: readonly (keyof Page)[]) => {
    const now = pages.get(page.id);
    return now ? fields.some(field => !isEqual(page[field], now[field])) : page.root.length > 0;
  };
  const drawn = before.pages.filter(page => !page.masterEdit);
  const hasOtherShapes = (page: Page) => {
    const shapes = pages.get(page.id)?.shapes ?? {};
    const ids = shapes === page.shapes ? [] : Object.keys({ ...page.shapes, ...shapes });
    return isChanged(page, ['root']) || ids.some(id => !isSameButComments(page.shapes[id], shapes[id]));
  };
  if (protect.shapes && drawn.some(hasOtherShapes)) return 'shapes';
  if (protect.backgrounds && drawn.some(page => page.bg && isChanged(page, BACKGROUND))) return 'backgrounds';
  if (protect.masters && (changesRecord(before.masters, after.masters) || beginsMaster(before, after))) {
    return 'master shapes';
  }
  if (!protect.styles) return undefined;
  const sheets = (doc: Doc) => Object.fromEntries((doc.styles ?? []).map(sheet => [sheet.id, sheet]));
  const hasOtherTheme = !isEqual(before.theme, after.theme) || drawn.some(page => isChanged(page, ['theme']));
  return hasOtherTheme || changesRecord(sheets(before), sheets(after)) ? 'styles' : undefined;
}

/** Whoever may not change a shape may still say something about it. */
const isSameButComments = (a: Shape | undefined, b: Shape | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && isEqual({ ...a, comments: 0 }, { ...b, comments: 0 }));

const BACKGROUND = ['shapes', 'root', 'w', 'h', 'bg', 'name', 'theme', 'fill'] as const;

/** Whether something that was there is another now, or gone; more may be there. */
const changesRecord = (before: Record<string, unknown>, after: Record<string, unknown>): boolean =>
  before !== after && Object.keys(before).some(id => !isEqual(before[id], after[id]));

/** Whether a page was opened on which a master of the drawing is edited. */
const beginsMaster = (before: Doc, after: Doc): boolean =>
  after.pages.some(
    ({ id, masterEdit, masterStencil }) => masterEdit && !masterStencil && before.pages.every(page => page.id !== id),
  );

// Protected shapes

const isProtected = ({ prot }: Shape) => Boolean(prot?.text || prot?.format);
const protectedAlone = idsOfKind(isProtected);
const kept = new WeakMap<Page, readonly string[]>();

/** The shapes of a plain page that have some protection; where layers are locked, groups before their members. */
function protectedOn(page: Page): readonly string[] {
  if (!page.layers.some(({ lock }) => lock)) return protectedAlone(page);
  const known = kept.get(page);
  if (known) return known;
  const found: string[] = [];
  const visit = (ids: readonly string[]) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape) continue;
      if (isProtected(shape) || isOnLockedLayer(page, shape)) found.push(id);
      if (shape.children) visit(shape.children);
    }
  };
  visit(page.root);
  kept.set(page, found);
  return found;
}

interface Kept {
  /** The record that the shape has to have after the edit; missing when the edit can't be at all. */
  shape?: Shape;
  why: string;
}

/** Nothing when the edit keeps to what it may do to a protected shape. */
function keptShape(old: Page, page: Page, id: string): Kept | undefined {
  const was = old.shapes[id]!;
  const now = page.shapes[id];
  if (isOnLockedLayer(old, was) && isOnLockedLayer({ layers: page.layers, shapes: old.shapes }, was)) {
    return keptOnLayer(old, page, was, now);
  }
  if (!now) return undefined;
  const { text, style, styleRefs, quick, prot } = was;
  if (prot?.format && !isEqual([style, styleRefs, quick], [now.style, now.styleRefs, now.quick])) {
    return { shape: withFields(now, { text, style, styleRefs, quick, prot }), why: FORMAT_PROTECTED };
  }
  if (isEqual(text, now.text)) return undefined;
  const isOtherText = !isEqual(wordsOf(text), wordsOf(now.text));
  if (isOtherText ? !prot?.text : !prot?.format) return undefined;
  return { shape: withFields(now, { text }), why: isOtherText ? TEXT_PROTECTED : FORMAT_PROTECTED };
}

const wordsOf = (text?: RichText) =>
  text?.paras.map(({ runs }) => {
    const fields = runs.flatMap(({ f }) => f ?? []);
    return [runs.map(({ t, f }) => (f ? '' : t)).join(''), ...fields];
  }) ?? [['']];

/** A shape on a locked layer lets go of shapes and layers that are no more, and changes in nothing else. */
function keptOnLayer(old: Page, page: Page, was: Shape, now: Shape | undefined): Kept | undefined {
  const group = was.parent ? old.shapes[was.parent] : undefined;
  // A member goes where its group goes, unless the group is locked with it.
  if (group && !isOnLockedLayer(old, group) && page.shapes[group.id] !== group) return undefined;
  if (now && (now.parent !== was.parent || !isSameGroup(page, was, now) || !holdsTheSame(old, page, was, now))) {
    return { why: ON_LOCKED_LAYER };
  }
  const layers = was.layers?.filter(id => page.layers.some(layer => layer.id === id));
  const shape = withFields(was, {
    layers: layers?.length ? layers : undefined,
    memberOf: now ? now.memberOf : was.memberOf,
    cont: was.cont && { ...was.cont, members: now?.cont?.members ?? was.cont.members },
    comments: now ? now.comments : was.comments,
  });
  return isEqual(shape, now) ? undefined : { shape, why: ON_LOCKED_LAYER };
}

/** Whether a container holds what it held, deleted shapes aside; members may have been grouped or ungrouped. */
function holdsTheSame(old: Page, page: Page, { cont }: Shape, now: Shape): boolean {
  const [before, after] = [cont?.members ?? [], now.cont?.members ?? []];
  if (before === after) return true;
  const isAmong = (members: readonly string[], id: string) => {
    const kin = [id, old.shapes[id]?.parent, page.shapes[id]?.parent, ...(page.shapes[id]?.children ?? [])];
    return kin.some(other => other !== undefined && members.includes(other));
  };
  return before.every(id => !page.shapes[id] || isAmong(after, id)) && after.every(id => isAmong(before, id));
}

/** Whether a group holds what it held; what was deleted from it is put back. */
const isSameGroup = (page: Page, { children = [] }: Shape, now: Shape): boolean =>
  isEqual(
    children.filter(id => page.shapes[id]),
    now.children ?? [],
  );

/** Gives a shape of a draft page its record back, and when it had been deleted its place and comments too. */
function putBack(page: Page, old: Page, shape: Shape): void {
  const { id, parent } = shape;
  const isThere = Object.hasOwn(page.shapes, id);
  page.shapes[id] = shape;
  if (isThere) return;
  const comments = old.comments.filter(comment => comment.shape === id);
  if (comments.length) page.comments.push(...comments);
  const siblings = parent ? page.shapes[parent]?.children : page.root;
  if (!siblings || siblings.includes(id)) return;
  const order = (parent ? old.shapes[parent]?.children : old.root) ?? [];
  const below = order.slice(0, order.indexOf(id)).findLast(other => siblings.includes(other));
  siblings.splice(below === undefined ? 0 : siblings.indexOf(below) + 1, 0, id);
}
