import { FIELD_MARK } from '../core/model/rich-text.ts';
import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import type { Point, Shape } from '../core/types/index.ts';
import { checking, checkText, onFound } from './checked-texts.ts';
import type { Hit } from './engine/scan-words.ts';
import './editor-marks.css';
import { mistakesIn, skipsSpelling } from './skipped.ts';
import { spellingOn } from './spell-options.ts';

/** A marked word in the text that is being edited. */
export interface EditorMark extends Hit {
  range: Range;
  /** The paragraph. */
  block: Element;
}

const HIGHLIGHT = 'spelling';

let marks: readonly EditorMark[] = [];
/** The user is typing: the word at the caret isn't finished. */
let isTyping = false;
let isScheduled = false;

/** A paragraph of the editor as it is checked, and where in the page its characters stand. */
function readBlock(block: Element): { text: string; at: (place: number) => [Node, number] | undefined } {
  const pieces: { node: Node; start: number }[] = [];
  let text = '';
  const nodes = document.createTreeWalker(block, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    if (node.nodeName === 'BR') text += ' ';
    if (!(node instanceof Text)) continue;
    pieces.push({ node, start: text.length });
    const isField = node.parentElement?.closest('.fld');
    text += isField ? FIELD_MARK.repeat(node.length) : node.data.replaceAll('\u00a0', ' ');
  }
  const at = (place: number): [Node, number] | undefined => {
    const piece = pieces.findLast(({ start }) => start <= place);
    return piece && [piece.node, place - piece.start];
  };
  return { text, at };
}

function marksOf(block: Element, para: number, shape: Shape | undefined): readonly EditorMark[] {
  const { text, at } = readBlock(block);
  const { hits, isCurrent } = checkText(text);
  // Until the answer is there the old marks go along with their words.
  if (!hits || !isCurrent) return marks.filter(mark => mark.block === block);
  return (shape ? mistakesIn(shape, para, hits) : hits).flatMap(hit => {
    const [start, last] = [at(hit.c), at(hit.c + hit.word.length - 1)];
    if (!start || !last) return [];
    const range = document.createRange();
    range.setStart(...start);
    range.setEnd(last[0], last[1] + 1);
    return [{ ...hit, range, block }];
  });
}

/** Whether the caret stands at the end of a word that is being typed; letters behind the mark are newer than it is. */
function isUnfinished({ range }: EditorMark): boolean {
  const selection = getSelection();
  const { endContainer: text, endOffset } = range;
  if (!isTyping || !selection?.isCollapsed || selection.focusNode !== text || !(text instanceof Text)) return false;
  return (
    selection.focusOffset >= endOffset && /^[\p{L}\p{M}\d'’]*$/u.test(text.data.slice(endOffset, selection.focusOffset))
  );
}

function paint(): void {
  isScheduled = false;
  const editor = slots.textEditor?.();
  const shape = store.docPage.shapes[store.editing?.id ?? ''];
  const isOn = editor && spellingOn() && !(shape && skipsSpelling(shape));
  marks = isOn ? [...editor.children].flatMap((block, i) => marksOf(block, i, shape)) : [];
  const shown = checking() ? marks.filter(mark => !isUnfinished(mark)) : [];
  if (shown.length > 0) CSS.highlights.set(HIGHLIGHT, new Highlight(...shown.map(({ range }) => range)));
  else CSS.highlights.delete(HIGHLIGHT);
}

/** Marks the words of the edited text anew with the next picture. */
export function scheduleEditorMarks(): void {
  if (!isScheduled) requestAnimationFrame(paint);
  isScheduled = true;
}

/** The marked word of the edited text at a point of the window. */
export const editorMarkAt = ({ x, y }: Point): EditorMark | undefined =>
  marks.find(({ range }) =>
    [...range.getClientRects()].some(
      box => x >= box.left - 1 && x <= box.right + 1 && y >= box.top - 1 && y <= box.bottom + 2,
    ),
  );

const CARET_KEYS = /^(?:Arrow|Home|End|Page)/;

/** Follows what is typed. */
export function watchEditor(): void {
  const isInEditor = ({ target }: Event) => target instanceof Node && Boolean(slots.textEditor?.()?.contains(target));
  const rest = () => {
    isTyping = false;
  };
  addEventListener('input', event => {
    if (!isInEditor(event)) return;
    isTyping = true;
    scheduleEditorMarks();
  });
  addEventListener('pointerdown', rest, true);
  addEventListener('focusout', rest);
  addEventListener('keydown', ({ key }) => CARET_KEYS.test(key) && rest(), true);
  document.addEventListener('selectionchange', () => {
    if (marks.length > 0 || slots.textEditor?.()) scheduleEditorMarks();
  });
  onFound(() => {
    if (slots.textEditor?.()) scheduleEditorMarks();
  });
}
