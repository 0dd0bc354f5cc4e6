import { centerOf, pointInRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { scaleRealThings } from '../../core/masters/real-lengths.ts';
import { firstState, keepMaster, keepNeeds, type Needs } from '../../core/model/keep-master.ts';
import { isOnShownLayer } from '../../core/model/layers.ts';
import { pageScaleFactor, scalePageLengths } from '../../core/model/page-scale.ts';
import { copyChosen } from '../../core/pages/copy.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Layer, Page, Point, Rect } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { copyStep } from '../../core/view/units.ts';
import { onPaper, viewCenter, visibleRect } from '../../ui/view-area.ts';
import { type ClipboardPayload, clipboardPage } from './payload.ts';
import { pastes } from './system-clipboard.ts';

export interface PastePlace {
  /** The page point for the middle of what is pasted. */
  at?: Point;
  /** Exactly where the shapes were copied. */
  inPlace?: boolean;
}

/** What is larger than the view can't be seen whole anywhere: it keeps its place where some of it shows there. */
function isInSight(bounds: Rect): boolean {
  const seen = visibleRect();
  const isLarger = bounds.w > seen.w || bounds.h > seen.h;
  return isLarger ? rectsIntersect(bounds, seen) : rectInside(bounds, seen, 0.01);
}

/** The middle of the view, or as near to it as the shapes lie on the page that is there; longer ones begin at its edge. */
function placeInView({ w, h }: Rect): Point {
  const page = store.docPage;
  const { x, y } = viewCenter();
  if (!pointInRect({ x: 0, y: 0, w: page.w, h: page.h }, { x, y })) return { x, y };
  const within = { x: w > page.w ? 0 : x - w / 2, y: h > page.h ? 0 : y - h / 2, w, h };
  return centerOf(onPaper(within, page));
}

function offset({ bounds, docId, pageId }: ClipboardPayload, { at, inPlace }: PastePlace): Point {
  const centred = ({ x, y }: Point): Point => ({ x: x - bounds.x - bounds.w / 2, y: y - bounds.y - bounds.h / 2 });
  if (at) return centred(at);
  if (inPlace) return { x: 0, y: 0 };
  const isThere = isInSight(bounds);
  const { x, y } = isThere ? { x: 0, y: 0 } : centred(placeInView(bounds));
  // The first one on another page is where its original is there; all others would hide the one before.
  const isBesideOriginal = isThere && pageId === store.pageId && docId === store.doc.id;
  const key = [store.doc.id, store.pageId, x.toFixed(3), y.toFixed(3)].join(' ');
  const times = pastes.get(key) ?? (isBesideOriginal ? 1 : 0);
  pastes.set(key, times + 1);
  const step = copyStep(store.docPage) * times;
  return { x: x + step, y: y + step };
}

/** Real things have their real size on every plan, and what was copied with them stays with them. */
function atScaleOf(page: Page, payload: ClipboardPayload): ClipboardPayload {
  const by = pageScaleFactor(page) / pageScaleFactor(payload);
  const isReal = Object.values(payload.masters).some(({ scale }) => scale !== undefined);
  if (!payload.scale || !page.scale || !isReal || Math.abs(by - 1) < 1e-6) return payload;
  const { shapes } = scalePageLengths(clipboardPage(payload), by, true);
  for (const shape of Object.values(shapes)) scaleRealThings(shape, by);
  const { x, y, w, h } = payload.bounds;
  return { ...payload, shapes, bounds: { x: x * by, y: y * by, w: w * by, h: h * by } };
}

/** Puts copied shapes on the current page and selects them. */
export function pasteShapes(copied: ClipboardPayload, place: PastePlace = {}): void {
  const payload = atScaleOf(store.docPage, copied);
  const { x, y } = offset(payload, place);
  store.exec('Paste', (doc, page) => {
    const { masters, pictures } = keepCopied(doc, payload);
    for (const [id, graphic] of Object.entries(payload.dataGraphics)) {
      if (!Object.hasOwn(doc.dataGraphics, id)) doc.dataGraphics[id] = deepCopy(graphic);
    }
    const source = clipboardPage(payload);
    for (const shape of Object.values(source.shapes)) {
      if (shape.master) shape.master = masters.get(shape.master) ?? shape.master;
      if (shape.image) shape.image.asset = pictures.get(shape.image.asset) ?? shape.image.asset;
    }
    if (payload.docId === doc.id && payload.pageId === page.id) source.id = page.id;
    const from = payload.docId === doc.id ? store.doc.pages.find(({ id }) => id === payload.pageId) : undefined;
    keepLayers(page, source, from?.layers ?? []);
    const newIds = new Map<string, string>();
    const pasted = copyChosen(doc, source, page, payload.root.slice(0, payload.chosen), x, y, newIds);
    bringComments(page, payload, newIds);
    return pasted;
  });
}

/**
 * Gives a draft document what copied shapes need; gives the ids that it has there. Another drawing may know a
 * master as it was before somebody changed it, and shapes look as where they were copied.
 */
function keepCopied(doc: Doc, { docId, masters, assets }: ClipboardPayload): Needs {
  const isHere = (id: string) => docId === doc.id && Object.hasOwn(doc.masters, id);
  const brought = Object.entries(masters).filter(([id]) => !isHere(id));
  const { pictures } = keepNeeds(doc, { assets });
  const kept = brought.map(([id, master]) => [id, keepMaster(doc, { ...master, id: firstState(id), assets })] as const);
  return { masters: new Map(kept), pictures };
}

/** Comments go along with shapes that were cut, once; a copy of what is still there has none. */
function bringComments(page: Page, payload: ClipboardPayload, newIds: ReadonlyMap<string, string>): void {
  const { doc } = store;
  const { comments, isCut } = payload;
  const isFromHere = payload.docId === doc.id;
  if (!isFromHere && !isCut) return;
  for (const comment of comments) {
    const { id, shape = '' } = comment;
    const copy = page.shapes[newIds.get(shape) ?? ''];
    const isThere = doc.pages.some(
      ({ shapes, comments }) => (isFromHere && shapes[shape]) || comments.some(other => other.id === id),
    );
    // Cut before personal information was removed.
    const names = doc.props.noPersonal && [comment, ...comment.replies].some(({ author }) => author !== 'Author');
    if (!copy || isThere || names) continue;
    page.comments.push({ ...deepCopy(comment), shape: copy.id });
    copy.comments = (copy.comments ?? 0) + 1;
  }
}

/**
 * Copied shapes stay on the layers that the page has, or that are called there as they were where the shapes come from;
 * hidden ones bring theirs along, or they would show.
 */
function keepLayers(page: Page, source: Page, from: readonly Layer[]): void {
  const here = plain(page.layers);
  const known = new Set(here.map(({ id }) => id));
  const layerHere = (id: string): string | undefined => {
    const name = from.find(layer => layer.id === id)?.name;
    return known.has(id) ? id : here.find(layer => layer.name === name)?.id;
  };
  for (const shape of Object.values(source.shapes)) {
    const isHidden = !isOnShownLayer(source, { layers: shape.layers });
    const kept = isHidden ? shape.layers! : [...new Set(shape.layers?.flatMap(id => layerHere(id) ?? []))];
    for (const id of kept) {
      if (known.has(id)) continue;
      known.add(id);
      page.layers.push(source.layers.find(layer => layer.id === id)!);
    }
    if (kept.length > 0) shape.layers = kept;
    else delete shape.layers;
  }
}
