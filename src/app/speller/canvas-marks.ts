import { shapeBounds } from '../core/model/frame.ts';
import { wordMarks } from '../core/registries/canvas.ts';
import { store } from '../core/store/store.ts';
import type { Point, Rect } from '../core/types/index.ts';
import { ppi, toPage, visibleRect } from '../core/view/viewport.ts';
import { checking, checkPara, onFound } from './checked-texts.ts';
import type { Hit } from './engine/scan-words.ts';
import { mistakesIn, skipsSpelling } from './skipped.ts';
import { spellingOn } from './spell-options.ts';

/** A marked word on the page. */
export interface CanvasMark extends Hit {
  shape: string;
  para: number;
}

/** How far around a word a press still means it, in parts of the font size. */
const REACH = 0.25;

/** Whether a point of the window lies on the word that a mark is drawn under. */
function isOnWord(mark: SVGGElement, { x, y }: Point): boolean {
  const matrix = mark.getScreenCTM();
  if (!matrix) return false;
  const p = new DOMPoint(x, y).matrixTransform(matrix.inverse());
  const box = mark.getBBox();
  const size = Number(mark.getAttribute('font-size'));
  const room = size * REACH;
  return (
    p.x >= box.x - room &&
    p.x <= box.x + box.width + room &&
    p.y >= box.y - size - room &&
    p.y <= box.y + box.height + room
  );
}

/** Whether another shape lies over a mark at a point. */
function isCovered(mark: Element, { x, y }: Point): boolean {
  const top = document.elementFromPoint(x, y)?.closest('[data-sid]');
  return Boolean(top && !top.contains(mark) && mark.compareDocumentPosition(top) & Node.DOCUMENT_POSITION_FOLLOWING);
}

/** The marked word of the page at a point of the window. */
export function canvasMarkAt(at: Point): CanvasMark | undefined {
  const marks = [...document.querySelectorAll<SVGGElement>('.canvas .marked-word')];
  const found = marks.findLast(mark => isOnWord(mark, at) && !isCovered(mark, at));
  const shape = found?.closest<SVGElement>('[data-sid]')?.dataset.sid;
  if (!found || !shape) return undefined;
  const para = Number(found.dataset.p);
  const words = store.docPage.shapes[shape]?.text?.paras[para];
  const hit = words && checkPara(words).hits?.find(({ c }) => c === Number(found.dataset.c));
  return hit && { ...hit, shape, para };
}

/** So much of the view a shape may fill to be seen as a whole beside a dialog. */
const MOST_SEEN = 0.5;

/** The part of the current page to look at for a word, in inches: its shape, or the word alone in a large one. */
export function wordBounds(id: string, para: number, c: number): Rect | null {
  const page = store.docPage;
  const shape = page.shapes[id];
  if (!shape) return null;
  const canvas = document.querySelector('.canvas');
  const mark = canvas?.querySelector(`[data-sid="${CSS.escape(id)}"] .marked-word[data-p="${para}"][data-c="${c}"]`);
  const [bounds, view] = [shapeBounds(page, shape), visibleRect()];
  if (!canvas || !mark || (bounds.w < MOST_SEEN * view.w && bounds.h < MOST_SEEN * view.h)) return bounds;
  const [box, { left, top }] = [mark.getBoundingClientRect(), canvas.getBoundingClientRect()];
  const above = Number(mark.getAttribute('font-size')) * ppi();
  const { x, y } = toPage({ x: box.left - left, y: box.top - top - above });
  return { x, y, w: box.width / ppi(), h: (box.height + above) / ppi() };
}

wordMarks.of = shape => {
  if (!spellingOn() || !shape.text || skipsSpelling(shape)) return undefined;
  // Without the dictionary everything is asked about all the same, so that it is checked as soon as there is one.
  const words = shape.text.paras.map((para, i) => mistakesIn(shape, i, checkPara(para).hits ?? []));
  return checking() && words.some(({ length }) => length > 0) ? words : undefined;
};

onFound(isNew => {
  if (!isNew) return;
  wordMarks.version++;
  store.emit();
});
