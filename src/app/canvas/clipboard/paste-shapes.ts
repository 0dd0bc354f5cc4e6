import { centerOf, pointInRect, pointsBounds, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { copyChosen } from '../../core/pages/copy.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { copyStep } from '../../core/view/units.ts';
import { freePlace, onPaper, viewCenter, visibleRect } from '../../ui/view-area.ts';
import { addAsParts } from './copied-parts.ts';
import { chosenContainer, placeIn, putInto } from './into-container.ts';
import { keepLayers, lostOutside, pageFor, shownOnly } from './into-drawing.ts';
import { onScaleOf } from './paste-scale.ts';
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

function offset(payload: ClipboardPayload, { at, inPlace }: PastePlace): Point {
  const { bounds, docId, pageId } = payload;
  const centred = ({ x, y }: Point): Point => ({ x: x - bounds.x - bounds.w / 2, y: y - bounds.y - bounds.h / 2 });
  if (at) return centred(at);
  if (inPlace) return { x: 0, y: 0 };
  const isThere = isInSight(bounds);
  const { x, y } = isThere ? { x: 0, y: 0 } : centred(placeInView(bounds));
  // The first one on another page is where its original is there; all others would hide the one before.
  const isBesideOriginal = isThere && pageId === store.pageId && docId === store.doc.id;
  const key = [store.doc.id, store.pageId, x.toFixed(3), y.toFixed(3)].join(' ');
  const { times, aside } = pastes.get(key) ?? {
    times: isBesideOriginal ? 1 : 0,
    aside: isBesideOriginal || !hidesOthers(payload, { x, y }) ? { x: 0, y: 0 } : wayAside(bounds, { x, y }),
  };
  pastes.set(key, { times: times + 1, aside });
  const step = copyStep(store.docPage) * times;
  return { x: x + aside.x + step, y: y + aside.y + step };
}

/** As much of a shape may lie under others that nobody has put there. */
const COVERED = 0.3;

/** Whether copied shapes would hide others at a distance from where they were. What they lie on, such as a room, is none. */
function hidesOthers(payload: ClipboardPayload, by: Point): boolean {
  const boxesOf = (page: Page, isMeant: (shape: Shape) => boolean) =>
    page.root.flatMap(id => {
      const shape = page.shapes[id];
      if (!shape || shape.kind === 'line' || shape.cont || isScenery(shape) || !takesPart(page, shape)) return [];
      return isMeant(shape) ? keptBounds(page, shape) : [];
    });
  const copied = boxesOf(clipboardPage(payload), () => true).map(box => ({ ...box, x: box.x + by.x, y: box.y + by.y }));
  const around = pointsBounds(
    copied.flatMap(({ x, y, w, h }) => [
      { x, y },
      { x: x + w, y: y + h },
    ]),
  );
  const there = boxesOf(store.docPage, shape => rectsIntersect(around, keptBounds(store.docPage, shape)));
  return there.some(other => copied.some(box => overlapOf(box, other) > COVERED * other.w * other.h));
}

function overlapOf(a: Rect, b: Rect): number {
  const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return w > 0 && h > 0 ? w * h : 0;
}

/** The way from there to where a box hides nothing. */
function wayAside({ x, y, w, h }: Rect, by: Point): Point {
  const free = freePlace({ w, h });
  return { x: free.x - w / 2 - x - by.x, y: free.y - h / 2 - y - by.y };
}

function leftBehind(count: number, isCut = false): string {
  const what = count === 1 ? 'A hidden shape' : `${count} hidden shapes`;
  // What was cut isn't there any more.
  return isCut
    ? `${what} didn't come along. Undo in the other drawing brings back what you cut.`
    : `${what} stayed behind in the other drawing.`;
}

const listed = (names: readonly string[]): string =>
  names.length > 2 ? `${names.length} shapes` : names.map(name => `"${name}"`).join(' and ');

/** Puts copied shapes on the current page and selects them, or what they are there. */
export async function pasteShapes(copied: ClipboardPayload, place: PastePlace = {}): Promise<void> {
  if (addAsParts(copied)) return;
  const isFromHere = copied.docId === store.doc.id;
  const { payload: shown, left } = isFromHere ? { payload: copied, left: 0 } : shownOnly(copied);
  const onScale = await onScaleOf(store.docPage, shown);
  if (!onScale) return;
  const { payload, changes, note } = onScale;
  const container = place.at || place.inPlace ? undefined : chosenContainer(payload);
  const { x, y } = offset(payload, container ? { at: placeIn(container, payload.bounds) } : place);
  const isSamePage = isFromHere && payload.pageId === store.pageId;
  store.exec('Paste', (doc, page) => {
    if (changes) Object.assign(page, changes);
    const source = pageFor(doc, payload);
    if (isFromHere) source.id = payload.pageId;
    keepLayers(page, source);
    const newIds = new Map<string, string>();
    const pasted = copyChosen(doc, source, page, payload.root.slice(0, payload.chosen), x, y, newIds);
    bringComments(page, payload, newIds);
    if (container) putInto(page, container.id, pasted);
    return pasted;
  });
  const notes = [
    note,
    left > 0 && leftBehind(left, copied.isCut),
    !isSamePage &&
      payload.follows &&
      `What you pasted no longer follows ${listed(payload.follows)}, which isn't on this page.`,
    ...(isFromHere ? [] : lostOutside(store.doc, payload)),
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
