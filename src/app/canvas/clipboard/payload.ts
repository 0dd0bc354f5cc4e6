import { withFields } from '../../core/fields.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc, newPage } from '../../core/model/create.ts';
import { emptyPage } from '../../core/model/empty-page.ts';
import { cornerPoints, shapeBounds } from '../../core/model/frame.ts';
import { connectorsOf } from '../../core/model/glued-lines.ts';
import { descendants } from '../../core/model/tree.ts';
import { followedNames } from '../../core/pages/called-names.ts';
import { withContents, withHidden } from '../../core/pages/contents.ts';
import { liftOntoPage } from '../../core/pages/copy.ts';
import { soundDoc } from '../../core/records/sound.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type {
  Asset,
  Comment,
  DataGraphic,
  Doc,
  Master,
  Page,
  Rect,
  Shape,
  StyleSheet,
} from '../../core/types/index.ts';
import { deepCopy, update } from '../../core/update.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { alongHooks, copyHooks } from './copy-hooks.ts';

/** What a page says about all that is on it. */
const AROUND = ['name', 'units', 'scale', 'layout', 'theme', 'layers'] as const;

/** Copied shapes, as they lie on the clipboard. */
export interface ClipboardPayload {
  app: 'orvandel';
  v: 1;
  /** Where they were copied from. */
  docId: string;
  pageId: string;
  /** The copied shapes and all below them, by id. */
  shapes: Record<string, Shape>;
  /** The copied shapes in the order of the selection, and what their containers hold. */
  root: string[];
  /** So many of these were selected; the others only go along. */
  chosen: number;
  masters: Record<string, Master>;
  assets: Record<string, Asset>;
  dataGraphics: Record<string, DataGraphic>;
  /** The style sheets of their drawing, if the shapes use some. */
  styles: StyleSheet[];
  /** What was said about the shapes. */
  comments: Comment[];
  /** The names of shapes that formulas of these read and that weren't copied with them. */
  follows?: string[];
  /** They were cut, and take their comments into another drawing. */
  isCut?: boolean;
  /** Page inches. */
  bounds: Rect;
  /** The page that they were on, without what was there. */
  page: Pick<Page, (typeof AROUND)[number]>;
}

const aroundOf = (page: Page, theme = page.theme): ClipboardPayload['page'] =>
  withFields({} as Page, { ...Object.fromEntries(AROUND.map(key => [key, page[key]])), theme });

/** Where copied shapes will lie isn't known yet. */
const NOWHERE = emptyPage();

/** Shapes of a page, in a box of page inches, with all that they need elsewhere. */
function payloadOf(doc: Doc, page: Page, ids: string[], bounds: Rect): ClipboardPayload {
  const along = alongHooks.flatMap(hook => hook(page, ids)).filter(id => !ids.includes(id));
  const payload: ClipboardPayload = {
    app: 'orvandel',
    v: 1,
    docId: doc.id,
    pageId: page.id,
    shapes: {},
    root: withContents(page, withHidden(page, [...ids, ...along], NOWHERE)),
    chosen: ids.length + along.length,
    masters: {},
    assets: {},
    dataGraphics: {},
    styles: [],
    comments: [],
    bounds,
    page: aroundOf(page, page.theme ?? doc.theme),
  };
  for (const top of payload.root) {
    for (const id of [top, ...descendants(page, top)]) {
      const shape = page.shapes[id];
      if (!shape || payload.shapes[id]) continue;
      payload.shapes[id] = shape;
      const master = masterOf(doc, shape);
      if (master) payload.masters[shape.master!] ??= packMaster(doc, master);
      const asset = shape.image && doc.assets[shape.image.asset];
      if (asset) payload.assets[shape.image!.asset] = asset;
      const graphic = shape.dg && doc.dataGraphics[shape.dg];
      if (graphic) payload.dataGraphics[graphic.id] = graphic;
    }
  }
  if (Object.values(payload.shapes).some(({ styleRefs }) => styleRefs)) payload.styles = doc.styles ?? [];
  const follows = followedNames(page, Object.keys(payload.shapes), id => !payload.shapes[id]);
  if (follows.size > 0) payload.follows = [...follows];
  payload.comments = page.comments.filter(({ shape }) => shape && payload.shapes[shape]);
  return payload;
}

/** The connectors that lead from one of some shapes to another one. */
function linesAmong(page: Page, ids: readonly string[]): string[] {
  const among = new Set(withContents(page, ids).flatMap(id => [id, ...descendants(page, id)]));
  return connectorsOf(page, among).filter(id => {
    const { begin, end } = page.shapes[id]!.conn!;
    return !among.has(id) && among.has(begin?.shape ?? '') && among.has(end?.shape ?? '');
  });
}

/**
 * The selected shapes with all that they need elsewhere; nothing when none are selected. Those that are cut take the connectors
 * between them along, which can't stay.
 */
export function selectionPayload({ isCut = false } = {}): ClipboardPayload | undefined {
  const { doc, docPage: page, selShapes } = store;
  const bounds = store.selectionBounds();
  if (!bounds) return undefined;
  const ids = selShapes.map(({ id }) => id);
  const payload = payloadOf(doc, page, isCut ? [...ids, ...linesAmong(page, ids)] : ids, bounds);
  if (isCut) payload.isCut = true;
  for (const { id, parent } of selShapes) {
    if (parent && !payload.shapes[parent]) payload.shapes[id] = withoutGroup(page, payload.shapes[id]!);
  }
  return payload;
}

/** The shape that a master makes, as if it had been copied from the middle of the view. */
export function masterPayload(master: Master): ClipboardPayload {
  const { x, y } = viewCenter();
  const at = store.doc.pages.findIndex(({ id }) => id === store.pageId);
  let id = '';
  const doc = update(store.doc, draft => {
    id = placeMaster(draft, draft.pages[at]!, master, x, y).id;
  });
  const page = doc.pages[at]!;
  return payloadOf(doc, page, [id], shapeBounds(page, page.shapes[id]!));
}

/** A member of a group that is copied without it looks as it did within the group. */
function withoutGroup(page: Page, member: Shape): Shape {
  const copy = deepCopy(member);
  delete copy.parent;
  liftOntoPage(copy, page, member);
  for (const hook of copyHooks) hook(page, member, copy);
  return copy;
}

/** A page that holds the copied shapes where they were, and on which they look and read as there. */
export function clipboardPage({ shapes, root, page: around, bounds }: ClipboardPayload): Page {
  const size = { w: bounds.x + bounds.w + 1, h: bounds.y + bounds.h + 1 };
  const page = newPage(store.doc, around.name, { ...deepCopy(around), ...size });
  page.shapes = deepCopy(shapes);
  page.root = root.filter(id => !shapes[id]?.parent);
  return page;
}

/** That page, in a document to read and draw the copied shapes from: the present one with them in place of their page. */
export function clipboardDoc(payload: ClipboardPayload): { doc: Doc; page: Page } {
  const { doc } = store;
  const { docId, pageId } = payload;
  const page = clipboardPage(payload);
  const isFromHere = docId === doc.id && doc.pages.some(({ id }) => id === pageId);
  if (isFromHere) page.id = pageId;
  return {
    doc: {
      ...doc,
      masters: { ...doc.masters, ...payload.masters },
      assets: { ...doc.assets, ...payload.assets },
      dataGraphics: { ...doc.dataGraphics, ...payload.dataGraphics },
      styles: payload.styles,
      pages: isFromHere ? doc.pages.map(other => (other.id === pageId ? page : other)) : [page],
    },
    page,
  };
}

const isShape = (value: unknown): value is Shape =>
  isRect(value) && 'kind' in value && typeof value.kind === 'string' && 'id' in value;

/**
 * Reads what lies on the clipboard as copied shapes. Any program can have put it there: what is no sound drawing is
 * left out, and what is none of ours is nothing.
 */
export function parsePayload(text: string | null): ClipboardPayload | null {
  if (!text) return null;
  let found: unknown;
  try {
    found = JSON.parse(text, (key, value) => (key === '__proto__' ? undefined : value));
  } catch {
    return null;
  }
  if (!isRecord(found) || found.app !== 'orvandel' || !isRecord(found.shapes)) return null;
  const {
    docId,
    pageId,
    shapes,
    root,
    chosen,
    masters,
    assets,
    dataGraphics,
    styles,
    comments,
    follows,
    isCut,
    bounds,
  } = found as unknown as ClipboardPayload;
  const doc = newDoc();
  const page = doc.pages[0]!;
  if (isRecord(found.page))
    for (const key of AROUND) if (key in found.page) Object.assign(page, { [key]: found.page[key] });
  page.shapes = Object.fromEntries(Object.entries(shapes).filter(([id, shape]) => isShape(shape) && shape.id === id));
  const tops = Array.isArray(root) ? root : Object.keys(page.shapes);
  page.root = tops.filter(id => Object.hasOwn(page.shapes, id) && !page.shapes[page.shapes[id]!.parent ?? '']);
  page.comments = Array.isArray(comments) ? comments : [];
  doc.masters = isRecord(masters) ? masters : {};
  doc.assets = isRecord(assets) ? assets : {};
  doc.dataGraphics = isRecord(dataGraphics) ? dataGraphics : {};
  doc.styles = Array.isArray(styles) ? styles : [];
  const sound = soundDoc(doc);
  const [around] = sound.pages as [Page];
  const { shapes: kept, root: order, comments: said } = around;
  if (order.length === 0) return null;
  return {
    app: 'orvandel',
    v: 1,
    docId: String(docId),
    pageId: String(pageId),
    shapes: kept,
    root: order,
    chosen: Number.isInteger(chosen) && chosen > 0 ? chosen : order.length,
    masters: sound.masters,
    assets: sound.assets,
    dataGraphics: sound.dataGraphics,
    styles: sound.styles ?? [],
    comments: said,
    ...(Array.isArray(follows) && { follows: follows.map(String) }),
    ...(isCut === true && { isCut }),
    bounds: isRect(bounds) ? bounds : boundsOf(around),
    page: aroundOf(around),
  };
}

const isRect = (value: unknown): value is Rect =>
  isRecord(value) && ['x', 'y', 'w', 'h'].every(key => Number.isFinite(value[key]));

const boundsOf = (page: Page): Rect => pointsBounds(page.root.flatMap(id => cornerPoints(page, page.shapes[id]!)));
