import type { CaretPlace } from '../../core/store/state.ts';

/** A place between characters or elements, as the numbers of the nodes on the way to it: it holds in any copy. */
export type Position = readonly number[];

export function positionOf(root: Node, node: Node, offset: number): Position {
  const steps = [offset];
  for (let at = node; at !== root; at = at.parentNode!)
    steps.unshift([...at.parentNode!.childNodes].indexOf(at as ChildNode));
  return steps;
}

/** The node and the offset that a range takes. */
export function placeAt(root: Node, position: Position): [Node, number] {
  let node = root;
  for (const step of position.slice(0, -1)) node = node.childNodes[step] ?? node;
  return [node, within(node, position.at(-1)!)];
}

const within = (node: Node, offset: number) =>
  Math.min(offset, node instanceof Text ? node.length : node.childNodes.length);

/** A place by the characters before it in its paragraph: it holds however the paragraph is put together. */
export function caretPlaceOf(editor: Element, node: Node, offset: number): CaretPlace {
  const para = [...editor.children].findIndex(block => block.contains(node));
  if (para < 0) return [node === editor ? offset : 0, 0];
  const before = document.createRange();
  before.setStart(editor.children[para]!, 0);
  before.setEnd(node, offset);
  return [para, before.toString().length];
}

/** The node and the offset of such a place. */
export function nodeAtCaret(editor: Element, [para, characters]: CaretPlace): [Node, number] {
  const block = editor.children[para];
  if (!block) {
    const last = editor.lastElementChild ?? editor;
    return [last, last.childNodes.length];
  }
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  let left = characters;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (left <= text.length) return [text, left];
    left -= text.length;
  }
  return [block, characters ? block.childNodes.length : 0];
}

/** The place behind the last character: within its paragraph, where input methods write. */
export function endOf(editor: Element): [Node, number] {
  let node: Node = editor;
  while (node.lastChild && node.lastChild.nodeName !== 'BR' && isOpen(node.lastChild)) node = node.lastChild;
  return [node, node instanceof Text ? node.length : node.lastChild?.nodeName === 'BR' ? 0 : node.childNodes.length];
}

const isOpen = (node: Node) => !(node instanceof HTMLElement && node.contentEditable === 'false');

/** Does something that puts texts into other elements, and selects them again. */
export function keepSelection(work: () => void): void {
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  work();
  if (!anchorNode || !focusNode) return;
  selection?.setBaseAndExtent(anchorNode, within(anchorNode, anchorOffset), focusNode, within(focusNode, focusOffset));
}
