import { pointsBounds } from '../../core/geometry/rect.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc, newPage } from '../../core/model/create.ts';
import { cornerPoints, shapeBounds } from '../../core/model/frame.ts';
import { descendants } from '../../core/model/tree.ts';
import { withContents } from '../../core/pages/contents.ts';
import { liftOntoPage } from '../../core/pages/copy.ts';
import { soundDoc } from '../../core/records/sound.ts';
import { connectorsOf } from '../../core/routing/glued-lines.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Asset, Comment, DataGraphic, Doc, Layer, Master, Page, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy, update } from '../../core/update.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { copyHooks } from './copy-hooks.ts';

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
  /** The hidden layers of the page, which keep some of the shapes out of sight. */
  layers: Layer[];
  /** What was said about the shapes. */
  comments: Comment[];
  /** They were cut, and take their comments into another drawing. */
  isCut?: boolean;
  /** Page inches. */
  bounds: Rect;
  /** That of the page, if it is a plan. */
  scale?: Page['scale'];
}

/** Shapes of a page, in a box of page inches, with all that they need elsewhere. */
function payloadOf(doc: Doc, page: Page, ids: string[], bounds: Rect): ClipboardPayload {
  const payload: ClipboardPayload = {
    app: 'orvandel',
    v: 1,
    docId: doc.id,
    pageId: page.id,
    shapes: {},
    root: withContents(page, ids),
    chosen: ids.length,
    masters: {},
    assets: {},
    dataGraphics: {},
    layers: page.layers.filter(layer => !layer.visible),
    comments: [],
    bounds,
    ...(page.scale && { scale: page.scale }),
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

/** A page that holds the copied shapes where they were, and shows those that showed. */
export function clipboardPage({ shapes, root, layers, bounds }: ClipboardPayload): Page {
  const page = newPage(store.doc, 'Clipboard', { w: bounds.x + bounds.w + 1, h: bounds.y + bounds.h + 1 });
  page.shapes = deepCopy(shapes);
  page.root = root.filter(id => !shapes[id]?.parent);
  page.layers = deepCopy(layers);
  return page;
}

/** A document to draw the copied shapes from: the present one with nothing on its pages but them. */
export function clipboardDoc(payload: ClipboardPayload): Doc {
  const { doc } = store;
  return {
    ...doc,
    masters: { ...doc.masters, ...payload.masters },
    assets: { ...doc.assets, ...payload.assets },
    dataGraphics: { ...doc.dataGraphics, ...payload.dataGraphics },
    pages: [clipboardPage(payload)],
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
  const { docId, pageId, shapes, root, chosen, masters, assets, dataGraphics, layers, comments, isCut, bounds, scale } =
    found as unknown as ClipboardPayload;
  const doc = newDoc();
  const page = doc.pages[0]!;
  page.shapes = Object.fromEntries(Object.entries(shapes).filter(([id, shape]) => isShape(shape) && shape.id === id));
  const tops = Array.isArray(root) ? root : Object.keys(page.shapes);
  page.root = tops.filter(id => Object.hasOwn(page.shapes, id) && !page.shapes[page.shapes[id]!.parent ?? '']);
  page.layers = Array.isArray(layers) ? layers : [];
  page.comments = Array.isArray(comments) ? comments : [];
  if (isRecord(scale)) page.scale = scale;
  doc.masters = isRecord(masters) ? masters : {};
  doc.assets = isRecord(assets) ? assets : {};
  doc.dataGraphics = isRecord(dataGraphics) ? dataGraphics : {};
  const sound = soundDoc(doc);
  const [{ shapes: kept, root: order, layers: hidden, comments: said, scale: drawn }] = sound.pages as [Page];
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
    layers: hidden,
    comments: said,
    ...(isCut === true && { isCut }),
    bounds: isRect(bounds) ? bounds : boundsOf(sound.pages[0]!),
    ...(drawn && { scale: drawn }),
  };
}

const isRect = (value: unknown): value is Rect =>
  isRecord(value) && ['x', 'y', 'w', 'h'].every(key => Number.isFinite(value[key]));

const boundsOf = (page: Page): Rect => pointsBounds(page.root.flatMap(id => cornerPoints(page, page.shapes[id]!)));
