import { centerOf, pointInRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { copyChosen } from '../../core/pages/copy.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { copyStep } from '../../core/view/units.ts';
import { onPaper, viewCenter, visibleRect } from '../../ui/view-area.ts';
import { keepLayers, pageFor, shownOnly } from './into-drawing.ts';
import { onScaleOf } from './paste-scale.ts';
import type { ClipboardPayload } from './payload.ts';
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

const listed = (names: readonly string[]): string =>
  names.length > 2 ? `${names.length} shapes` : names.map(name => `"${name}"`).join(' and ');

/** Puts copied shapes on the current page and selects them. */
export async function pasteShapes(copied: ClipboardPayload, place: PastePlace = {}): Promise<void> {
  const isFromHere = copied.docId === store.doc.id;
  const { payload: shown, left } = isFromHere ? { payload: copied, left: 0 } : shownOnly(copied);
  const onScale = await onScaleOf(store.docPage, shown);
  if (!onScale) return;
  const { payload, changes, note } = onScale;
  const { x, y } = offset(payload, place);
  const isSamePage = isFromHere && payload.pageId === store.pageId;
  store.exec('Paste', (doc, page) => {
    if (changes) Object.assign(page, changes);
    const source = pageFor(doc, payload);
    if (isFromHere) source.id = payload.pageId;
    keepLayers(page, source);
    const newIds = new Map<string, string>();
    const pasted = copyChosen(doc, source, page, payload.root.slice(0, payload.chosen), x, y, newIds);
    bringComments(page, payload, newIds);
    return pasted;
  });
  const notes = [
    note,
    left > 0 && `${left === 1 ? 'A hidden shape' : `${left} hidden shapes`} stayed behind in the other drawing.`,
    !isSamePage &&
      payload.follows &&
      `What you pasted no longer follows ${listed(payload.follows)}, which isn't on this page.`,
  ].filter(Boolean);
  if (notes.length > 0) store.showToast(notes.join(' '));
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
