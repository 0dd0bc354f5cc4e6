import type { RichText, TextPara } from '../../core/types/index.ts';
import { type ContentContext, paragraph, runNode } from './content.ts';

/** The paragraph that holds a node, as a block of the editor. */
function blockOf(editor: HTMLElement, node: Node): HTMLElement {
  let at: Node | null = node === editor ? editor.lastChild : node;
  while (at && at.parentNode !== editor) at = at.parentNode;
  if (at instanceof HTMLDivElement) return at;
  const block = document.createElement('div');
  editor.insertBefore(block, at);
  if (at) block.append(at);
  return block;
}

/** The line breaks of a block without text only give it a line. */
function openLine(block: HTMLElement): void {
  if (!block.textContent) for (const line of block.querySelectorAll('br')) line.remove();
}

/** Beside text in its block a line break would be a line too much. */
export function closeLine(block: Element): void {
  if (block.textContent) for (const line of block.querySelectorAll('br')) line.remove();
}

/** Takes away what a change left over in a block; one without text holds a line break, which gives it a line. */
function tidy(block: HTMLElement, caret?: Text): void {
  closeLine(block);
  for (const element of block.querySelectorAll('span:empty')) if (!caret || !element.contains(caret)) element.remove();
  if (!block.textContent && !block.querySelector('br')) {
    const line = document.createElement('br');
    if (caret && block.contains(caret)) caret.after(line);
    else block.append(line);
  }
}

/** Whether a range begins in one paragraph and ends in another. */
export function spansParagraphs(editor: HTMLElement, { startContainer, endContainer }: AbstractRange): boolean {
  const blocks = [...editor.children];
  return blocks.find(block => block.contains(startContainer)) !== blocks.find(block => block.contains(endContainer));
}

/** Whether a range holds all the text of one paragraph. */
export function coversParagraph(editor: HTMLElement, range: AbstractRange): boolean {
  const block = [...editor.children].find(child => child.contains(range.startContainer));
  if (range.collapsed || !block?.contains(range.endContainer)) return false;
  const selected = document.createRange();
  selected.setStart(range.startContainer, range.startOffset);
  selected.setEnd(range.endContainer, range.endOffset);
  return selected.toString() === block.textContent;
}

/** A boundary of a range within the paragraph that it belongs to. */
function inBlock(editor: HTMLElement, node: Node, offset: number, isEnd: boolean): [Node, number] {
  if (node !== editor) return [node, offset];
  const { childNodes } = editor;
  if (!isEnd && offset < childNodes.length) return [blockOf(editor, childNodes[offset]!), 0];
  const block = blockOf(editor, childNodes[Math.max(1, offset) - 1] ?? editor);
  return [block, block.childNodes.length];
}

/**
 * Deletes a range of the editor and leaves the caret there. Paragraphs whose ends meet become one with the format of the
 * first; their runs stay as they are, where the web engine would write them anew.
 */
export function deleteRange(editor: HTMLElement, range: AbstractRange): void {
  const [start, startOffset] = inBlock(editor, range.startContainer, range.startOffset, false);
  const [end, endOffset] = range.collapsed
    ? [start, startOffset]
    : inBlock(editor, range.endContainer, range.endOffset, true);
  const [first, last] = [blockOf(editor, start), blockOf(editor, end)];
  const live = document.createRange();
  live.setStart(start, startOffset);
  live.setEnd(end, endOffset);
  live.deleteContents();
  const caret = document.createTextNode('');
  live.setStart(start, startOffset);
  live.collapse(true);
  live.insertNode(caret);
  if (first !== last) {
    openLine(first);
    first.append(...last.childNodes);
    last.remove();
  }
  tidy(first, caret);
  getSelection()?.collapse(caret, 0);
}

/** A text within copies of the elements that are around another node up to its paragraph. */
function inFormatOf({ parentNode: around }: Node, text: Node): Node {
  if (!(around instanceof HTMLElement)) return text;
  if (around.dataset.tab !== undefined) return inFormatOf(around, text);
  const copy = around.cloneNode(false) as HTMLElement;
  copy.append(text);
  return inFormatOf(around, copy);
}

/** A paragraph without text in the format of another, or in its own. */
function emptyBlock(para: TextPara, like: HTMLElement, context: ContentContext): HTMLElement {
  const block = para.s ? paragraph({ runs: [], s: para.s }, context) : (like.cloneNode(false) as HTMLElement);
  block.replaceChildren();
  return block;
}

/** The end of the text that stands before a place between elements: what is typed there continues that text. */
function intoText(node: Node, offset: number): [Node, number] {
  const before = node.childNodes[offset - 1];
  if (before instanceof Text) return [before, before.length];
  const isOpen = before instanceof HTMLElement && before.tagName !== 'BR' && before.contentEditable !== 'false';
  return isOpen ? intoText(before, before.childNodes.length) : [node, offset];
}

/**
 * Puts a text in place of what is selected. Its first and last paragraphs join those around it. A plain text takes the
 * format of the place that it comes to.
 */
export function insertText(editor: HTMLElement, text: RichText, context: ContentContext, isPlain = false): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  if (isPlain && selection.isCollapsed) selection.collapse(...intoText(selection.focusNode!, selection.focusOffset));
  deleteRange(editor, selection.getRangeAt(0));
  const caret = document.createTextNode('');
  const behind = selection.getRangeAt(0);
  behind.insertNode(caret);
  let block = blockOf(editor, caret);
  openLine(block);
  behind.setStartBefore(caret);
  behind.setEnd(block, block.childNodes.length);
  // A paragraph without a format of its own takes that of the place, whatever the one before it brought along.
  const place = block;
  // The caret goes along, with copies of the elements around it.
  const rest = behind.extractContents();
  const blocks = [block];
  if (!block.textContent && !rest.textContent && text.paras[0]?.s) {
    blocks[0] = emptyBlock(text.paras[0], place, context);
    block.replaceWith(blocks[0]);
  }

  let end = caret;
  text.paras.forEach((para, i) => {
    if (i > 0) blocks.push(emptyBlock(para, place, context));
    block = blocks[i]!;
    if (i > 0) blocks[i - 1]!.after(block);
    end = document.createTextNode('');
    for (const run of para.runs) {
      const node = runNode(run, context);
      block.append(isPlain ? inFormatOf(caret, node) : node);
    }
    block.append(isPlain ? inFormatOf(caret, end) : end);
  });
  block.append(rest);
  for (const each of blocks) tidy(each, end);
  selection.collapse(end, 0);
}
