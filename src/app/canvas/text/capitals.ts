/*
 * Cuts the selected text out into text nodes of its own and wraps each in a span that sets or
 * clears the capitals, then selects them again and records the change.
 */
import { currentEdit, textChanged } from './editor-state.ts';

const LOOKS = {
  allCaps: { textTransform: 'uppercase', fontVariant: 'normal' },
  smallCaps: { textTransform: 'none', fontVariant: 'small-caps' },
} as const;

const PLAIN = { textTransform: 'none', fontVariant: 'normal' };

/** Gives the selected text capitals, or takes them when all of it has them; the web engine has no command for this. */
export function toggleCaps(kind: keyof typeof LOOKS): void {
  const edit = currentEdit();
  const selection = getSelection();
  if (!edit || !selection?.rangeCount || selection.isCollapsed) return;
  const texts = textsIn(selection.getRangeAt(0));
  const [first, last] = [texts[0], texts.at(-1)];
  if (!first || !last) return;
  const look = LOOKS[kind];
  // One text without this look is enough to give it to all.
  const isOn = texts.every(text => {
    const { textTransform, fontVariant } = getComputedStyle(text.parentElement!);
    return textTransform === look.textTransform && fontVariant === look.fontVariant;
  });
  for (const text of texts) {
    const element = document.createElement('span');
    // Written out even when off, since an outer span may still pass its capitals down.
    Object.assign(element.style, isOn ? PLAIN : look);
    text.replaceWith(element);
    element.append(text);
  }
  // Moving the texts into spans displaced the selection's ends.
  selection.setBaseAndExtent(first, 0, last, last.length);
  textChanged(edit);
}

/** The texts within a range, which are cut off at its ends. */
function textsIn(selected: Range): Text[] {
  const range = selected.cloneRange();
  const { endContainer, endOffset, startContainer, startOffset } = range;
  // The end goes first, as cutting the start would shift its offset: for 2 to 4 of "abcdef",
  // "abcd" remains, then "cd".
  if (endContainer instanceof Text) endContainer.splitText(endOffset);
  if (startContainer instanceof Text) range.setStart(startContainer.splitText(startOffset), 0);
  const { commonAncestorContainer: root } = range;
  // A walker never returns its own root.
  if (root instanceof Text) return [root];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const found: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (text.length > 0 && range.comparePoint(text, 0) === 0 && range.comparePoint(text, text.length) === 0) {
      found.push(text);
    }
  }
  return found;
}
